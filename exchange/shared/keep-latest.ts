/**
 * Makes a function answer as before for as long as it is given the same argument. A weak table is no substitute: the
 * engine frees its values only when it next collects cycles, and dozens of reloads can pass before that.
 */
export function keepLatest<Argument, Result>(make: (argument: Argument) => Result): (argument: Argument) => Result {
  let latest: { argument: Argument; result: Result } | undefined;
  return (argument) => {
    if (!latest || latest.argument !== argument) latest = { argument, result: make(argument) };
    return latest.result;
  };
}
