/*
 * Runs maintenance passes against a test office and checks how work items follow approvals,
 * pickups, shipments and alerts. Each test sets up a business state through the service or by SQL,
 * calls `maintain`, then reads the counts of that pass and the tasks it left. Passes build on one
 * another, so the order of steps matters: a second pass over unchanged data must count an update
 * yet add neither event nor snapshot.
 */
import { describe, expect, it, onTestFinished, vi } from 'vitest';
import { queryAll } from '../../db/query.ts';
import type { EvidenceRow } from '../../db/schema/work-items.ts';
import { minutesAfter } from '../../domain/dates.ts';
import { fileStore } from '../../system/node-services/file-store.ts';
import { passMinutes } from '../../testing/clock.ts';
import { SELLER, STOCK } from '../../testing/exchange-fixture.ts';
import { createTestOffice, OPERATOR, only, ROOT, START, watchOffice } from '../testing/office-fixture.ts';

const DB_PATH = '/store/exchange.sqlite';

/**
 * `taskOf` finds the task through the list search and then loads its detail by number, both as
 * ROOT. The query may be a request number, a courier number or part of a title.
 */
function openOffice() {
  const office = createTestOffice();
  const { workItems } = office;
  const taskOf = (query: string) => workItems.detail(only(workItems.list({ query }, ROOT)).work_no, ROOT);
  return { ...office, ...watchOffice(office), taskOf };
}

describe('the task of an approval', () => {
  it('follows it from filing to execution, with a snapshot of each state', () => {
    const { service, maintain, taskOf } = openOffice();
    const requestNo = service.requestAdminApproval({ action: 'DEMO_RESET', requestedBy: 'olga' }).request_no;
    expect(maintain()).toMatchObject({ created: 1, active: 1 });
    // Nothing has changed since the first pass. The item still counts as updated, but
    // `evidence_count` below stays 1.
    expect(maintain()).toMatchObject({ created: 0, updated: 1 });
    expect(taskOf(requestNo)).toMatchObject({
      title: '复核：恢复演示数据',
      description: '申请人：olga；目标：demo-data；载荷完整性：通过。',
      owner_role: 'REVIEWER',
      due_at: minutesAfter(START, 24 * 60),
      evidence_count: 1,
    });

    // Approval changes the title, which is news to `refresh`, and the status inside the evidence,
    // which brings the second snapshot.
    service.decideAdminApproval({ requestNo, reviewedBy: 'rita', approved: true });
    maintain();
    expect(taskOf(requestNo)).toMatchObject({ title: '执行已批准：恢复演示数据', evidence_count: 2 });

    // A request in execution no longer waits, so its key drops out of the sources and the item
    // closes.
    service.beginAdminApprovalExecution({ requestNo, executedBy: 'rita' });
    expect(maintain()).toMatchObject({ completed: 1, active: 0 });
    // Four passes leave three events, because the second one had nothing to tell.
    expect(taskOf(requestNo).events.map((event) => event.action)).toEqual(['CREATE', 'AUTO_UPDATE', 'AUTO_COMPLETE']);
  });

  it('stays open however many requests follow, and even when its payload is unreadable', () => {
    const { db, service, maintain, taskOf } = openOffice();
    const requestNo = service.requestAdminApproval({ action: 'DEMO_RESET' }).request_no;
    maintain();
    // The minute makes the first request older than the 500 that follow. A reader that cut its
    // list to the newest requests before looking at their status would lose it, and the task would
    // close.
    passMinutes(1);
    for (let filed = 0; filed < 500; filed++) service.requestAdminApproval({ action: 'POSITION_SET' });
    db.exec("UPDATE admin_approval_requests SET status = 'REJECTED' WHERE action = 'POSITION_SET'");
    // The broken payload turns the integrity word in the description. Words are compared, unlike
    // figures, so the pass adds an AUTO_UPDATE.
    db.exec("UPDATE admin_approval_requests SET payload_json = '{'");
    maintain();
    expect(taskOf(requestNo)).toMatchObject({
      status: 'OPEN',
      description: expect.stringContaining('完整性：异常'),
      events: [{ action: 'CREATE' }, { action: 'AUTO_UPDATE' }],
    });
  });
});

it('reopens the task of a pickup that still waits, and follows its shipment into an exception', () => {
  const { service, workItems, maintain, taskOf } = openOffice();
  const { pickup_no: pickupNo } = service.createPickupApplication({
    fundAccount: SELLER,
    stockCode: STOCK,
    amount: 4,
    pickingType: 'DISPATCH',
    pickingDate: '20260305',
    pickingAddress: '孤山路 1 号',
    pickingName: '张三',
    phoneCode: '13800000000',
  });
  maintain();
  const task = taskOf('审核提货申请');
  // Compared as an exact string because the evidence is hashed as JSON, where the order of the
  // keys counts.
  expect(only(task.evidence).payload_json).toBe(
    `{"pickupNo":"${pickupNo}","fundAccount":"SELLER","stockCode":"JADE","amount":4,` +
      `"pickupType":"DISPATCH","status":"PENDING","createdAt":"${START}"}`,
  );
  // The claim has to come first: an OPEN item cannot go straight to COMPLETED, and completing
  // needs an assignee.
  workItems.update(task.work_no, { claim: true }, OPERATOR);
  workItems.update(task.work_no, { status: 'COMPLETED', resolution: '看过了' }, OPERATOR);
  expect(maintain().reopened).toBe(1);
  // The deadline is unchanged because it runs from the filing of the pickup, not from the
  // reopening.
  expect(taskOf('审核提货申请')).toMatchObject({ status: 'OPEN', assignee: '', resolution: '', due_at: task.due_at });

  service.transitionPickupApplication({ pickupNo, status: 'APPROVED', actor: 'olga' });
  const courierNo = service.createLogisticsShipment({ pickupNo }).courier_no;
  service.addLogisticsEvent({ courierNo, eventStatus: '包装破损', shippingStatus: 'EXCEPTION' });
  // One pass does both: the approved pickup is no longer PENDING, so its task closes, while the
  // shipment in EXCEPTION opens another.
  expect(maintain()).toMatchObject({ created: 1, completed: 1 });
  expect(taskOf(courierNo)).toMatchObject({ priority: 'P0', due_at: minutesAfter(START, 4 * 60) });
});

it('finds no news in an alert in which only figures have moved by themselves', () => {
  const disk = vi.spyOn(fileStore, 'diskSpace');
  // Registered before the disk is faked, so a failing assertion cannot leave the spy in place for
  // later tests.
  onTestFinished(() => disk.mockRestore());
  const setFreeBytes = (bytes: number) => disk.mockReturnValue({ bavail: bytes, bsize: 1, blocks: 2 ** 35 });
  const office = createTestOffice(DB_PATH);
  const { db, service, workItems, countRows } = office;
  const { backupManager, maintain } = watchOffice(office, { dbPath: DB_PATH });
  const list = () =>
    service.placeEntrust({ fundAccount: SELLER, stockCode: STOCK, amount: 1, price: '100', otcProp: 2 });
  const audit = () => service.recordAdminAudit({ actor: 'olga', action: 'FUND_TRANSFER', outcome: 'SUCCESS' });

  backupManager.create();
  passMinutes(27 * 60);
  setFreeBytes(3e9);
  list();
  audit();
  db.exec("UPDATE admin_audit_events SET target = 'SELLER'");
  expect(maintain().created).toBe(4);
  // Each round moves the free space, the number of orders and the audit trail, but no severity.
  // The four items must keep their one snapshot and one CREATE event each.
  for (const freeBytes of [2.9e9, 2.8e9]) {
    passMinutes(60);
    setFreeBytes(freeBytes);
    list();
    audit();
    maintain();
  }
  expect(countRows('admin_work_item_evidence')).toBe(4);
  expect(countRows('admin_work_item_events')).toBe(4);
  // The description still follows the figures without an event: one order before the loop and two
  // within it make 3.
  expect(only(workItems.list({ query: 'OUTBOX' }, ROOT)).description).toMatch(/^3 条集成事件等待投递/);

  // This drop changes the severity, not just a figure, so a fifth snapshot is due.
  setFreeBytes(1e9);
  maintain();
  const snapshots = queryAll<EvidenceRow>(db, 'SELECT * FROM admin_work_item_evidence ORDER BY id DESC');
  expect(snapshots).toHaveLength(5);
  expect(JSON.parse(snapshots[0]?.payload_json ?? '')).toMatchObject({
    severity: 'CRITICAL',
    details: { freeBytes: 1e9, totalBytes: 2 ** 35 },
  });
});
