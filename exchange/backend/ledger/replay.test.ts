/*
 * Checks that the fast replay reports the same as the one that hashes every entry, whatever was
 * done to the ledger before. Random steps forge rows, reseal the chain, trade, and open or end
 * transactions, and both replays are compared after each step. The fixed cases then cover values
 * that SQL and a script read differently. Resealing matters throughout, because it leaves a
 * forgery that the hashes alone do not give away.
 */
import fc from 'fast-check';
import { expect, test } from 'vitest';
import { queryAll, updateRows } from '../db/query.ts';
import type { AssetLedgerEntryRow } from '../db/schema/ledger.ts';
import { GENESIS_HASH } from '../domain/hashing.ts';
import { BUYER, createTestExchange, SELLER } from '../testing/exchange-fixture.ts';
import { ledgerEntryHash } from './asset-ledger.ts';
import { replayEveryEntry, replayLedger } from './replay.ts';

type TestExchange = ReturnType<typeof createTestExchange>;

/** Two entries of cash, two of the seller's goods, and two of cash again. */
function openLedger() {
  const fixture = createTestExchange();
  for (const fundAccount of [BUYER, SELLER])
    fixture.service.transferFunds({ fundAccount, direction: 'IN', amount: '1' });
  // A forger need not keep to the rules of the tables.
  fixture.db.exec('PRAGMA ignore_check_constraints = ON');
  return fixture;
}

/** Hashes the whole chain anew, as a forger would who knows how. */
function reseal({ db }: TestExchange): void {
  let head = GENESIS_HASH;
  for (const entry of queryAll<AssetLedgerEntryRow>(db, 'SELECT * FROM asset_ledger_entries ORDER BY id')) {
    // The previous hash is itself hashed, so the new one must be in the entry before its own hash
    // is computed.
    const hashes = { previous_hash: head, entry_hash: ledgerEntryHash({ ...entry, previous_hash: head }) };
    updateRows<AssetLedgerEntryRow>(db, 'asset_ledger_entries', hashes, { id: entry.id });
    head = hashes.entry_hash;
  }
}

/**
 * The ledger opens with six entries, so 7 and 8 hit a row only after trades have added some.
 */
const id = fc.integer({ min: 1, max: 8 });
/**
 * The values are pieces of SQL, not parameters, which allows fractions, text, broken UTF-8 and
 * numbers beyond the safe range. For instance, 9007199254740993 becomes 9007199254740992 as a
 * script number.
 */
const change = fc.oneof(
  fc.tuple(fc.constantFrom('delta', 'balance_after'), fc.constantFrom('0', '-100', '0.5', "'1x'", '1e17')),
  fc.tuple(fc.constant('fund_account'), fc.constantFrom("'BUYER'", "'SELLER'", "'buyer'", "CAST(x'ff' AS TEXT)")),
  fc.tuple(fc.constant('fund_account'), fc.constantFrom("CAST(x'fe' AS TEXT)", "'BUYER' || char(0)")),
  fc.tuple(fc.constantFrom('previous_hash', 'entry_hash'), fc.constantFrom('upper(entry_hash)', "entry_hash || ' '")),
  fc.tuple(fc.constant('id'), fc.constantFrom('-1', '20', '9007199254740993', '-9007199254740993')),
);
/**
 * Transaction steps matter because a rollback can take back entries that an earlier replay has
 * already checked.
 */
const forgery = fc.oneof(
  fc
    .tuple(change, id)
    .map(([[column, value], row]) => `UPDATE asset_ledger_entries SET ${column} = ${value} WHERE id = ${row}`),
  id.map((row) => `DELETE FROM asset_ledger_entries WHERE id = ${row}`),
  fc.constantFrom('BEGIN', 'ROLLBACK', 'COMMIT'),
);
const STEPS = fc.array(fc.oneof(forgery, fc.constantFrom('reseal', 'trade')), { minLength: 3, maxLength: 12 });

test('a replay that hashes only what has changed finds what one of every entry does', () => {
  // Counts comparisons on a faultless ledger. Without it the test could pass on broken ledgers
  // alone and hardly touch the SQL replay.
  let sound = 0;
  fc.assert(
    fc.property(STEPS, (steps) => {
      const fixture = openLedger();
      for (const step of steps) {
        try {
          if (step === 'reseal') reseal(fixture);
          else if (step === 'trade')
            fixture.service.transferFunds({ fundAccount: BUYER, direction: 'IN', amount: '1' });
          else fixture.db.exec(step);
        } catch {
          // Such as a transfer within a transaction.
        }
        // Compared after each step, so that later replays start from what earlier ones have
        // proven.
        const expected = replayEveryEntry(fixture.exchange);
        expect(replayLedger(fixture.exchange)).toEqual(expected);
        if (expected.issues.length === 0) sound++;
      }
    }),
    { numRuns: 60 },
  );
  // With 60 runs, this asks for more than one faultless comparison per run on average.
  expect(sound).toBeGreaterThan(60);
});

test.each([
  ['an amount that only begins with a number', "UPDATE asset_ledger_entries SET delta = delta || 'x' WHERE id = 1"],
  ['a first entry that was moved out of reach', 'UPDATE asset_ledger_entries SET id = -9007199254740991 WHERE id = 1'],
  [
    'a thousand entries whose numbers a script cannot tell apart',
    `WITH RECURSIVE numbers (number) AS (SELECT 1 UNION ALL SELECT number + 1 FROM numbers LIMIT 1000)
      INSERT INTO asset_ledger_entries
      SELECT (1 << 62) + number, '', '', '', '', '', '', 0, 0, '', number, '' FROM numbers`,
  ],
  [
    'accounts that a script cannot tell apart',
    `UPDATE asset_ledger_entries
      SET fund_account = CAST(iif(id = 3, x'ff', x'fe') AS TEXT), asset_type = 'POSITION_CURRENT' WHERE id IN (3, 4)`,
  ],
])('%s is found, though SQL would not mind it', (_, sql) => {
  const fixture = openLedger();
  fixture.db.exec(sql);
  // With the hashes made right again, the forged value has to be found by other means. The entry
  // moved to -9007199254740991, for example, lies outside the range that is read, so entry 2 no
  // longer follows the genesis hash.
  reseal(fixture);
  expect(replayLedger(fixture.exchange).issues).not.toEqual([]);
});
