import type { Answer, Arguments, Callbacks, HostFailure, Operation } from './protocol.ts';

declare const NativeHost: { call(operation: string, argumentsJson: string): string };

/** The argument record may be left out when the operation has no required field. */
type CallArguments<Op extends Operation> =
  Record<string, never> extends Arguments<Op> ? [args?: Arguments<Op>] : [args: Arguments<Op>];

/** Either bridge function; what the shared services are given. */
export type Bridge = typeof workbenchHost;

export function isHostFailure(answer: unknown): answer is HostFailure {
  return typeof answer === 'object' && answer !== null && '__error' in answer && Boolean(answer.__error);
}

/** Runs one host operation. A failure is raised with the host's message and `code`. */
export function host<Op extends Operation>(operation: Op, ...args: CallArguments<Op>): Answer<Op> {
  return hostWithJson(operation, JSON.stringify(args[0] ?? {}));
}

/** `host` for a caller that already holds the argument as JSON text, as the display adapters do with their trees. */
export function hostWithJson<Op extends Operation>(operation: Op, argumentsJson: string): Answer<Op> {
  const answer: Answer<Op> | HostFailure = JSON.parse(NativeHost.call(operation, argumentsJson));
  if (isHostFailure(answer)) throw Object.assign(new Error(answer.__error), { code: answer.code });
  return answer;
}

/** The workbench's bridge function: a failure is an answer like any other, and an empty answer is null. */
export function workbenchHost<Op extends Operation>(
  operation: Op,
  ...[args]: CallArguments<Op>
): Answer<Op> | HostFailure | null {
  return JSON.parse(NativeHost.call(operation, JSON.stringify(args ?? {})) || 'null');
}

/** Installs the globals through which the host calls the script. */
export function defineCallbacks(callbacks: Partial<Callbacks>): void {
  Object.assign(globalThis, callbacks);
}

/** Installs globals that stand in for a browser's; each offers only the members that the apps use. */
export function defineGlobals(globals: object): void {
  for (const [name, value] of Object.entries(globals)) {
    // An engine may bring a read-only `navigator` or `crypto` of its own, which an assignment could not replace. A global
    // that the host has declared cannot be redefined, but it can be assigned.
    const property = { value, writable: true, enumerable: true, configurable: true };
    if (!Reflect.defineProperty(globalThis, name, property)) Reflect.set(globalThis, name, value);
  }
}
