let visit = 0;

/** Ends the visit of the page on show, and gives the number of the next one. */
export function beginVisit(): number {
  visit += 1;
  return visit;
}

/**
 * Never settles once the page that asked has been left. Nothing that waits for it runs then, so a late answer cannot
 * start a request, scroll or lead away from the page that the user has moved on to.
 */
export function duringVisit<Result>(work: Promise<Result>): Promise<Result> {
  const askedIn = visit;
  return work.finally(() => (visit === askedIn ? undefined : new Promise(() => {})));
}
