type Operation<Context> = (context: Context, ...args: never[]) => unknown;

/** A record of operations, each without its first argument. */
export type Bound<Operations> = {
  [Name in keyof Operations]: Operations[Name] extends (context: never, ...args: infer Args) => infer Result
    ? (...args: Args) => Result
    : never;
};

/** Turns functions of a context into the methods of a service. */
export function bindOperations<Context, Operations extends Record<string, Operation<Context>>>(
  context: Context,
  operations: Operations,
): Bound<Operations> {
  const bound = Object.entries(operations).map(([name, operation]) => [name, operation.bind(undefined, context)]);
  return Object.fromEntries(bound);
}
