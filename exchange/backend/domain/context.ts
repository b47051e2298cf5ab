import type { ExchangeEventBus } from '../system/event-bus.ts';
import type { DatabaseSync } from '../system/node-services/database.ts';

/** The first argument of every operation. Nothing is cached in it: each operation sees the database as it is. */
export interface ExchangeContext {
  readonly db: DatabaseSync;
  /** Without a bus nothing is published, and everything else behaves the same. */
  readonly eventBus?: ExchangeEventBus | undefined;
}

/** An input record as a request hands it over: any field may be missing or hold anything. */
export type Input<Field extends string> = { readonly [Name in Field]?: unknown };
