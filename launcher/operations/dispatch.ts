/*
 * Carries calls from a script to host functions as JSON text. The dispatcher looks up the
 * operation, parses its arguments, runs it and serialises the result, while anything thrown on the
 * way becomes an answer with a message and a code.
 */
import type { HostFailure, Operation, Operations } from '#runtime/protocol.ts';

export type HostCall = (operation: string, argumentsJson: string) => string;

export class OperationError extends Error {
  constructor(
    message: string,
    readonly code: string,
  ) {
    super(message);
  }
}

export function failureAnswer(error: unknown): string {
  const { message, code } =
    error instanceof Error ? (error as NodeJS.ErrnoException) : new OperationError(`${error}`, '');
  // Node's own codes, such as ENOENT, pass through; a missing or empty code becomes HOST_ERROR.
  return JSON.stringify({ __error: message, code: code || 'HOST_ERROR' } satisfies HostFailure);
}

/** The host's side of `NativeHost.call`: JSON text in, JSON text out, and a failure is an answer. */
export function dispatcher(operations: Partial<Operations>): HostCall {
  return (operation, argumentsJson) => {
    try {
      if (!Object.hasOwn(operations, operation)) {
        throw new OperationError(`Unknown operation ${operation}`, 'UNKNOWN_OPERATION');
      }
      const run = operations[operation as Operation] as (args: unknown) => unknown;
      // `JSON.stringify(undefined)` yields no text, so an operation without a result answers null.
      return JSON.stringify(run(JSON.parse(argumentsJson)) ?? null);
    } catch (error) {
      return failureAnswer(error);
    }
  };
}
