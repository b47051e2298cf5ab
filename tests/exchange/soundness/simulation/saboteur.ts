import type { AppDriver } from '#launcher/testing/driver.ts';

export interface Fault {
  /** One operation fails; every operation fails until the request is over; or the engine is dropped. */
  kind: 'failure' | 'outage' | 'drop';
  /** Which of the request's host operations it strikes, counted from 1. */
  at: number;
}

interface Watch {
  calls: number;
  /** Set once the fault has struck. */
  strike?: { inTransaction: boolean };
}

const OPERATIONS = [
  'sqlExec',
  'sqlQuery',
  'hash',
  'uuid',
  'random',
  'dateParts',
  'formatDate',
  'url',
  'route',
] as const;

/** Runs one request while counting its host operations, and lets the fault strike if the request gets that far. */
export function sabotage<Answer>(app: AppDriver, fault: Fault | undefined, request: () => Answer) {
  const watch: Watch = { calls: 0 };

  function fails(): boolean {
    if (++watch.calls !== fault?.at) return watch.strike !== undefined && fault?.kind !== 'failure';
    watch.strike = { inTransaction: app.session.hasOpenTransaction() };
    // The store closes on the spot, and nothing that the script does afterwards gets out.
    if (fault.kind === 'drop') app.session.stop();
    return true;
  }

  const repairs = OPERATIONS.map((operation) => app.host.fail(operation, fails));
  let answer: Answer | undefined;
  try {
    answer = request();
  } catch (error) {
    if (!watch.strike) throw error;
  } finally {
    for (const repair of repairs) repair();
    app.host.forget();
  }
  return { ...watch, answer };
}
