/*
 * Runs the operations monitor over real stored rows: tests damage a closed trading day by SQL,
 * fake the disk reading or move the clock, then compare the alerts that come out. `detect` serves
 * where findings alone matter, `evaluate` and `maintenance` where stored alerts or work items do.
 * Lists are compared in order and in full, so an extra alert fails a test just as a missing one
 * does.
 */
import { describe, expect, it, onTestFinished, vi } from 'vitest';
import { minutesAfter } from '../../domain/dates.ts';
import { fileStore } from '../../system/node-services/file-store.ts';
import { passMinutes } from '../../testing/clock.ts';
import { BUYER, SELLER, STOCK } from '../../testing/exchange-fixture.ts';
import { OutboxDispatcher } from '../outbox/outbox-dispatcher.ts';
import { AUDITOR, createTestOffice, only, START, watchOffice } from '../testing/office-fixture.ts';
import type { OperationsMonitor } from './operations-monitor.ts';

/**
 * A file path rather than the in-memory database, so that the scene includes backups and disk
 * space. Its folder, `/store`, is the target of the disk alerts.
 */
const DB_PATH = '/store/exchange.sqlite';
const GIB = 1024 ** 3;

const codesOf = (monitor: OperationsMonitor) => monitor.detect().map((alert) => alert.code);

/** A sound exchange with a signed webhook, after a day with one sweep and one return. */
function watchClosedDay() {
  const office = createTestOffice();
  const { db, service } = office;
  service.placeEntrust({ fundAccount: SELLER, stockCode: STOCK, otcProp: 'SELL', amount: 10, price: '105' });
  // Takes 4 of the 10 offered, so 6 are still unsold when the day closes.
  service.continuousDelist({ fundAccount: BUYER, stockCode: STOCK, entrustBs: 'BUY', amount: 4 });
  const batch = only(service.executionBatchAudit().batches);
  // Gives `trade_returns` a row; without one, the damage to that table would change nothing and
  // raise no alert.
  service.returnPurchasedTrade({ fundAccount: BUYER, buyId: only(batch.business_nos), amount: 4 });
  service.closeBusinessDay();
  // An address and a secret keep the alerts for disabled and unsigned delivery out of the
  // baseline.
  const outboxDispatcher = new OutboxDispatcher({ db, service, webhookUrl: 'https://a.test/x', webhookSecret: 's' });
  return { ...office, ...watchOffice(office, { outboxDispatcher }), executionNo: batch.execution_no };
}

/** An exchange in a file, on a disk whose free and total bytes the test sets. */
function watchStore() {
  const disk = vi.spyOn(fileStore, 'diskSpace');
  // `fileStore` is shared, so a spy left in place would feed its figures to later tests.
  onTestFinished(() => disk.mockRestore());
  // With a block size of 1, block counts equal bytes. The size is a string because `readDisk`
  // converts each figure with `Number`.
  const setDisk = (free: number, total: number) => disk.mockReturnValue({ bavail: free, blocks: total, bsize: '1' });
  setDisk(50 * GIB, 100 * GIB);
  return { ...watchOffice(createTestOffice(DB_PATH), { dbPath: DB_PATH }), disk, setDisk };
}

describe('the rules', () => {
  it.each([
    ['SELECT 1', []],
    ['UPDATE asset_ledger_entries SET event_type = 1 WHERE id = 1', ['LEDGER_INTEGRITY']],
    ['UPDATE entrusts SET remaining_amount = 6, entrust_status = 7', ['ASSET_CONSERVATION']],
    ['UPDATE trade_returns SET original_price = 1', ['TRADE_RETURN_INTEGRITY']],
    [
      'PRAGMA ignore_check_constraints = ON; UPDATE instruments SET max_order_amount = 0; PRAGMA ignore_check_constraints = OFF',
      ['DATABASE_INTEGRITY'],
    ],
    ["UPDATE business_day_settlements SET summary_json = 'null'", []],
    ["UPDATE daily_reconciliations SET status = 'FAILED'", ['RECONCILIATION_FAILED']],
    ["UPDATE settlement_statements SET payload_json = '{}'", ['SETTLEMENT_STATEMENT_INTEGRITY']],
    ["DELETE FROM settlement_statements WHERE fund_account = 'BUYER'", ['SETTLEMENT_STATEMENT_INTEGRITY']],
    ["UPDATE integration_outbox SET topic = 'x', status = 'DEAD'", ['OUTBOX_INTEGRITY', 'OUTBOX_DEAD_LETTER']],
    ["UPDATE integration_outbox SET status = 'FAILED'", ['OUTBOX_DELIVERY_FAILED']],
    ["UPDATE integration_outbox SET status = 'PROCESSING', processing_started_at = '2026-03-01'", ['OUTBOX_STUCK']],
  ])('after %s find %j', (damage, codes) => {
    const { db, monitor } = watchClosedDay();
    // The baseline must be empty, or the codes found below could not be put down to the damage.
    expect(codesOf(monitor)).toEqual([]);
    db.exec(damage);
    expect(codesOf(monitor)).toEqual(codes);
  });

  it("send an altered batch to the auditors' queue", () => {
    const { db, workItems, maintain, executionNo } = watchClosedDay();
    db.exec("UPDATE trade_execution_batches SET plan_hash = printf('%064d', 0)");
    // A finding has to be stored by a pass before it can become a work item; `detect` alone would
    // leave the queue unchanged.
    maintain();
    expect(only(workItems.list({}, AUDITOR))).toMatchObject({
      title: `核查原子执行批次：${executionNo}`,
      source_key: `ALERT:EXECUTION_BATCH_INTEGRITY:${executionNo}`,
      description: expect.stringContaining('；异常：PLAN_FINGERPRINT_INVALID；'),
      due_at: minutesAfter(START, 120),
    });
  });

  it('warn of a webhook that is off or unsigned, and of the development keys', () => {
    const office = watchClosedDay();
    const local = watchOffice(office, { usingDefaultAdminKeys: true }).monitor;
    expect(codesOf(local)).toEqual(['OUTBOX_DELIVERY_DISABLED', 'DEFAULT_ADMIN_CREDENTIALS']);
    // Any non-blank address enables delivery, even one that does not parse; its target then reads
    // `invalid-url`.
    const outboxDispatcher = new OutboxDispatcher({ ...office, webhookUrl: 'no address' });
    expect(watchOffice(office, { outboxDispatcher }).monitor.detect()).toMatchObject([
      { code: 'OUTBOX_WEBHOOK_UNSIGNED', target: 'invalid-url' },
    ]);
  });

  it('notice approvals that wait or run too long', () => {
    const office = createTestOffice();
    const { service } = office;
    const { monitor } = watchOffice(office, { approvalStaleHours: 2 });
    const file = () => service.requestAdminApproval({ action: 'DEMO_RESET' }).request_no;
    // Two requests are filed, and just the second is approved and started, so each of the two
    // approval rules has one request to find.
    const [waiting, requestNo] = [file(), file()];
    service.decideAdminApproval({ requestNo, reviewedBy: 'rita', approved: true });
    service.beginAdminApprovalExecution({ requestNo, executedBy: 'rita' });
    passMinutes(15);
    expect(codesOf(monitor)).toEqual([]);
    // 15 + 106 = 121 minutes, one more than the two hours set above.
    passMinutes(106);
    expect(monitor.detect()).toMatchObject([
      { message: '1 条高风险申请超过 2 小时未复核', details: { requests: [{ request_no: waiting }] } },
      { code: 'STUCK_APPROVAL_EXECUTION', details: { requests: [{ request_no: requestNo, executed_by: 'rita' }] } },
    ]);
  });

  it('follow the backups: missing, made by the maintenance pass, stale, damaged', () => {
    const { monitor, backupManager } = watchStore();
    expect(monitor.maintenance()).toMatchObject({
      backup: { created: false, reason: 'DISABLED' },
      monitoring: { alerts: [{ alert_code: 'BACKUP_MISSING' }] },
    });
    // The backup is made before the rules run, so the BACKUP_MISSING alert stored by the previous
    // pass is closed in this one.
    expect(monitor.maintenance({ autoBackupEnabled: true }).monitoring.openCount).toBe(0);
    // Exactly 26 hours, the default limit, is not yet stale; one minute more gives 26 + 1/60,
    // rounded to 26.02.
    passMinutes(26 * 60);
    expect(codesOf(monitor)).toEqual([]);
    passMinutes(1);
    // A fresh backup would end the staleness, but this one fails validation, so the age still
    // counts from the first.
    const damaged = backupManager.create().file_name;
    fileStore.writeFile(`/store/backups/${damaged}`, 'damaged');
    backupManager.validate(damaged);
    expect(monitor.detect()).toMatchObject([
      { code: 'BACKUP_STALE', details: { ageHours: 26.02 } },
      { code: 'BACKUP_INVALID', severity: 'CRITICAL', target: damaged },
    ]);
  });

  // Either the bytes or the share can trip a rule. One byte under 1 GiB is critical though half
  // the disk is free, and 49 of 1000 GiB is critical at 4.9%. Exactly 1 GiB at 5% is just a
  // warning, 9.9% is one too, and 5 GiB at exactly 10% raises nothing.
  it.each([
    [GIB - 1, 2 * GIB, ['CRITICAL']],
    [49 * GIB, 1000 * GIB, ['CRITICAL']],
    [GIB, 20 * GIB, ['WARNING']],
    [99 * GIB, 1000 * GIB, ['WARNING']],
    [5 * GIB, 50 * GIB, []],
  ])('rate %i free bytes of %i as %j', (free, total, severities) => {
    const { monitor, setDisk } = watchStore();
    setDisk(free, total);
    // This store has no backup yet, so the alert about that has to be left out.
    const alerts = monitor.detect().filter((alert) => alert.target === '/store');
    expect(alerts.map((alert) => alert.severity)).toEqual(severities);
  });
});

it('keeps one row while an alert lasts, gravest first, and opens a new one when it returns', () => {
  const { monitor, disk, setDisk } = watchStore();
  // Each call moves the clock one minute before evaluating, so the timestamps below tell which
  // pass wrote them.
  const evaluateWith = (free: number) => {
    setDisk(free, 10 * GIB);
    passMinutes(1);
    return monitor.evaluate();
  };
  expect(monitor.summary()).toMatchObject({ ok: true, lastEvaluation: null, openCount: 0 });
  // 2 GiB of 10 is already a warning, by bytes rather than by share. The next pass makes it
  // critical in the same row, which is why `first_seen_at` stays at minute 1.
  evaluateWith(2 * GIB);
  expect(evaluateWith(0)).toMatchObject({
    ok: false,
    warningCount: 1,
    alerts: [
      { id: 2, severity: 'CRITICAL', first_seen_at: minutesAfter(START, 1), details: { freeBytes: 0 } },
      { alert_code: 'BACKUP_MISSING' },
    ],
  });
  evaluateWith(9 * GIB);
  expect(monitor.listAlerts({ status: 'resolved' })).toMatchObject([{ id: 2, resolved_at: minutesAfter(START, 3) }]);
  expect(evaluateWith(0).alerts[0]?.id).toBe(3);
  // The backup alert, the resolved disk alert and its successor make three rows.
  expect(monitor.listAlerts({ status: '' })).toHaveLength(3);

  // A disk that cannot be read becomes a finding of its own and does not break off the pass.
  disk.mockImplementation(() => {
    throw new Error('unsupported');
  });
  expect(monitor.detect().at(-1)).toMatchObject({ code: 'DISK_SPACE_UNKNOWN', details: { error: 'unsupported' } });
});
