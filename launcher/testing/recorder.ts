import type { Arguments, Operation } from '#runtime/protocol.ts';
import { failureAnswer, type HostCall, OperationError } from '../operations/dispatch.ts';

interface Fault {
  operation: Operation;
  applies(args: unknown): boolean;
}

/** These come by the thousand; a test that needs them names them with `keep`. */
const UNKEPT: readonly Operation[] = [
  'render',
  'sqlQuery',
  'hash',
  'url',
  'timer',
  'dateParts',
  'formatDate',
  'formatNumber',
];

/** Stands between a script and the host: notes the operations sent, and makes chosen ones fail. */
export class Recorder {
  private readonly unkept = new Set<string>(UNKEPT);
  private readonly faults = new Set<Fault>();
  private readonly rewrites = new Map<string, (argumentsJson: string) => string>();
  private calls: [operation: string, argumentsJson: string][] = [];

  around(call: HostCall): HostCall {
    return (operation, argumentsJson) => {
      if (!this.unkept.has(operation)) this.calls.push([operation, argumentsJson]);
      for (const fault of this.faults) {
        if (fault.operation === operation && fault.applies(JSON.parse(argumentsJson))) {
          return failureAnswer(new OperationError(`Injected ${operation} failure`, 'INJECTED'));
        }
      }
      return call(operation, this.rewrites.get(operation)?.(argumentsJson) ?? argumentsJson);
    };
  }

  keep(...operations: Operation[]): void {
    for (const operation of operations) this.unkept.delete(operation);
  }

  /** The arguments of each time that the operation was sent, oldest first. */
  sent<Op extends Operation>(operation: Op): Arguments<Op>[] {
    if (this.unkept.has(operation)) throw new Error(`Call keep('${operation}') before the operation is sent`);
    return this.calls.filter(([name]) => name === operation).map(([, json]) => JSON.parse(json));
  }

  forget(): void {
    this.calls = [];
  }

  /** Changes the operation's arguments on their way to the host. */
  tamper<Op extends Operation>(operation: Op, change: (args: Arguments<Op>) => Arguments<Op>): void {
    this.rewrites.set(operation, (json) => JSON.stringify(change(JSON.parse(json))));
  }

  /** Fails the operation, or only the calls that `applies` picks, until the returned function is called. */
  fail<Op extends Operation>(operation: Op, applies: (args: Arguments<Op>) => boolean = () => true): () => void {
    const fault: Fault = { operation, applies };
    this.faults.add(fault);
    return () => void this.faults.delete(fault);
  }
}
