/*
 * Tests the ledger's stored hash format, the order of a snapshot, what the audit reports after
 * tampering, and the baseline for balances that have no entries. Tampering is done by SQL behind
 * the service's back, so entries and balances drift apart as they never would through a command.
 * The expected hash is built by hand, so a change to the stored format shows up here.
 */
import { createHash } from 'node:crypto';
import { describe, expect, test } from 'vitest';
import { createExchangeService } from '../exchange-service.ts';
import { BUYER, createEmptyExchange, createTestExchange, SELLER, STOCK } from '../testing/exchange-fixture.ts';
import { captureAssets } from './balances.ts';

describe('asset ledger', () => {
  test('hashes an entry in the stored format, starting from the genesis', () => {
    const { service } = createEmptyExchange();
    const genesis = '0'.repeat(64);
    // An account opened without a balance writes no entry, so the head stays at the genesis hash.
    service.createAccount({ fundAccount: 'EMPTY' });
    expect(service.ledgerAudit()).toEqual({ ok: true, issues: [], entryCount: 0, headHash: genesis });

    service.createAccount({ fundAccount: '甲', balance: '12.34' });
    const [entry] = service.listAssetLedger();
    // The keys are in sorted order and amounts are in hundredths: "12.34" is hashed as 1234.
    const hashed =
      `{"assetType":"CASH_AVAILABLE","balanceAfter":1234,"batchNo":"${entry?.batch_no}",` +
      `"createdAt":"${entry?.created_at}","delta":1234,"eventType":"ACCOUNT_ADJUSTMENT","fundAccount":"甲",` +
      `"previousHash":"${genesis}","referenceNo":"甲","stockCode":""}`;
    expect(entry?.batch_no).toMatch(/^L\d{18}$/);
    expect(service.ledgerAudit().headHash).toBe(createHash('sha256').update(hashed).digest('hex'));
  });

  test('captures each holder once, cash before goods', () => {
    const { exchange } = createTestExchange();
    const snapshot = captureAssets(exchange, {
      positions: [STOCK.toLowerCase(), '', STOCK].map((stockCode) => ({ fundAccount: SELLER, stockCode })),
      accounts: [BUYER, '', BUYER],
    });
    expect(snapshot.map((asset) => `${asset.stockCode} ${asset.assetType} ${asset.balance}`)).toEqual([
      ' CASH_AVAILABLE 10000000',
      ' CASH_FROZEN 0',
      'JADE POSITION_CURRENT 100',
      'JADE POSITION_AVAILABLE 100',
      'JADE POSITION_FROZEN 0',
      'JADE POSITION_UNRECEIVED 0',
    ]);
  });

  // With a delta of 1 the first entry fails its own hash, its running balance and the final
  // comparison. Its stored hash is untouched, so the second entry still links to it. Deleting
  // entry 3 breaks the link of entry 4 instead.
  test.each([
    [
      'UPDATE asset_ledger_entries SET delta = 1 WHERE id = 1',
      ['流水 #1 内容哈希不一致', '流水 #1 余额衔接不一致', '流水余额与账本不一致：BUYER/现金/CASH_AVAILABLE'],
    ],
    [
      'DELETE FROM asset_ledger_entries WHERE id = 3',
      ['流水 #4 前序哈希不一致', '流水余额与账本不一致：SELLER/JADE/POSITION_CURRENT'],
    ],
    [
      "UPDATE accounts SET cash_frozen = 5 WHERE fund_account = 'SELLER'",
      ['流水余额与账本不一致：SELLER/现金/CASH_FROZEN'],
    ],
  ])('the audit exposes %s', (tampering, issues) => {
    const { db, service } = createTestExchange();
    expect(service.ledgerAudit().ok).toBe(true);
    db.exec(tampering);
    expect(service.ledgerAudit()).toMatchObject({ ok: false, issues });
  });

  test('balances from before the ledger get one baseline batch, once', () => {
    const { db } = createTestExchange();
    db.exec('DELETE FROM asset_ledger_entries');
    // The service is created twice on one database: the first writes the baseline, and the second
    // must find it and add nothing.
    createExchangeService(db);
    const service = createExchangeService(db);

    const causes = service
      .listAssetLedger()
      .map((entry) => `${entry.batch_no} ${entry.event_type} ${entry.reference_no}`);
    expect([...new Set(causes)]).toEqual([expect.stringMatching(/^LBASE\d{18} MIGRATION_BASELINE existing-database$/)]);
    expect(service.ledgerAudit()).toMatchObject({ ok: true, entryCount: 4 });
  });
});
