import { vi } from 'vitest';
import { installTestHost } from '#launcher/testing/test-host.ts';
import { MEMORY_DATABASE, openDatabase } from '../db/open.ts';
import { queryNumber } from '../db/query.ts';
import type { ExchangeContext } from '../domain/context.ts';
import { DomainError } from '../domain/errors.ts';
import { createExchangeService } from '../exchange-service.ts';
import { type ExchangeEvent, ExchangeEventBus } from '../system/event-bus.ts';
import { FRIDAY_MORNING, setClock } from './clock.ts';

export const BUYER = 'BUYER';
export const SELLER = 'SELLER';
export const STOCK = 'JADE';

/**
 * An exchange without data, on a fresh host, real SQLite and a clock that stands still, wherever the test has set it.
 * `events` collects what the bus publishes.
 */
export function createEmptyExchange(path = MEMORY_DATABASE) {
  if (!vi.getMockedSystemTime()) setClock(FRIDAY_MORNING);
  const host = installTestHost();
  const db = openDatabase(path);
  const events: ExchangeEvent[] = [];
  const eventBus = new ExchangeEventBus().on('event', (event) => events.push(event));
  const exchange: ExchangeContext = { db, eventBus };
  const countRows = (table: string) => queryNumber(db, `SELECT COUNT(*) FROM ${table}`);
  return { host, db, exchange, service: createExchangeService(db, eventBus), events, countRows };
}

/**
 * Two accounts with 100,000.00 each and one instrument at 100.00 (band 10 %, fee 0.3 % and at least 1.00),
 * of which the seller holds 100 at a cost of 80.00.
 */
export function createTestExchange(path = MEMORY_DATABASE) {
  const fixture = createEmptyExchange(path);
  const { service } = fixture;
  service.createAccount({ fundAccount: BUYER, userName: '买家', balance: '100000.00' });
  service.createAccount({ fundAccount: SELLER, userName: '卖家', balance: '100000.00' });
  service.createInstrument({ stockCode: STOCK, name: '青玉璧', lastPrice: '100.00', otcPercent: 0.1 });
  service.setPosition({ fundAccount: SELLER, stockCode: STOCK, amount: 100, costPrice: '80.00' });
  fixture.events.length = 0;
  return fixture;
}

/** The refusal of an action. Success, or a failure that is no `DomainError`, fails the test. */
export function refusalOf(action: () => unknown): DomainError {
  try {
    action();
  } catch (error) {
    if (error instanceof DomainError) return error;
    throw error;
  }
  throw new Error('The action was not refused');
}
