import { expect } from 'vitest';
import { findPosition } from '../accounts/positions.ts';
import type { Side } from '../domain/sides.ts';
import type { DelistInput } from '../trading/fills.ts';
import type { SweepInput } from '../trading/sweeps.ts';
import type { Entrust } from '../trading/views.ts';
import { BUYER, createTestExchange, SELLER, STOCK } from './exchange-fixture.ts';

/** A third member, with 100,000.00 and 100 of the instrument. */
export const DEALER = 'DEALER';

/** The test exchange with a third member, and short words for trading on it. */
export function createTestMarket() {
  const fixture = createTestExchange();
  const { db, exchange, service } = fixture;
  service.createAccount({ fundAccount: DEALER, userName: '行家', balance: '100000.00' });
  service.setPosition({ fundAccount: DEALER, stockCode: STOCK, amount: 100, costPrice: '100.00' });

  const list = (otcProp: Side, fundAccount: string, amount: number, price: string) =>
    service.placeEntrust({ fundAccount, stockCode: STOCK, amount, price, otcProp });

  return {
    ...fixture,
    offer: (amount: number, price = '100.00', seller = SELLER) => list('SELL', seller, amount, price),
    bid: (amount: number, price = '100.00', buyer = BUYER) => list('BUY', buyer, amount, price),

    /** The buyer takes an offer, and the seller a bid, unless `input` says otherwise. */
    take(listing: Entrust, amount: number, input: DelistInput = {}) {
      const [fundAccount, entrustBs] = listing.side === 'SELL' ? [BUYER, '2'] : [SELLER, '1'];
      const entrustNo = listing.entrust_no;
      return service.delist({ fundAccount, stockCode: STOCK, entrustNo, amount, entrustBs, ...input });
    },

    /** The buyer sweeps the offers, unless `input` says otherwise. */
    sweep: (amount: number, input: SweepInput = {}) =>
      service.continuousDelist({ fundAccount: BUYER, stockCode: STOCK, amount, entrustBs: '2', ...input }),

    /** Overwrites the instrument; the price becomes the centre of its band. */
    relist: (lastPrice: string, terms: Parameters<typeof service.createInstrument>[0] = {}) =>
      service.createInstrument({ stockCode: STOCK, name: '青玉璧', lastPrice, otcPercent: 0.1, ...terms }),

    cash(fundAccount: string) {
      const { cash_available, cash_frozen } = service.account(fundAccount);
      return { available: cash_available, frozen: cash_frozen };
    },

    position: (fundAccount: string) => findPosition(exchange, fundAccount, STOCK),

    /** Every row of the database but the risk events, to show that a refusal wrote nothing else. */
    contents() {
      const sql =
        "SELECT name FROM sqlite_master WHERE type = 'table' AND name NOT IN ('risk_events', 'sqlite_sequence')";
      const tables = db.prepare(sql).all<{ name: string }>();
      return Object.fromEntries(tables.map(({ name }) => [name, db.prepare(`SELECT * FROM ${name}`).all()]));
    },

    expectSoundBooks() {
      expect(service.ledgerAudit().issues).toEqual([]);
      for (const fundAccount of [BUYER, SELLER, DEALER]) {
        expect(service.accountTradingSafety({ fundAccount }).freeze_coverage).toMatchObject({
          healthy: true,
          position_other_frozen: 0,
        });
      }
    },
  };
}

export type TestMarket = ReturnType<typeof createTestMarket>;
