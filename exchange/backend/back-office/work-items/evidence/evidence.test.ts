/*
 * Follows evidence from an altered audit record to a signed review, a remediation task and an
 * exported package. Each test starts from investigate, which breaks the audit chain, lets
 * maintenance open a task and has the auditor claim it. Further damage is done by direct SQL,
 * which bypasses the code that computes the hashes, so the stored hashes no longer match. The
 * tests then check that the evidence stops counting and which steps are refused.
 */
import { createHash } from 'node:crypto';
import { describe, expect, it } from 'vitest';
import { refusalOf } from '../../../testing/exchange-fixture.ts';
import { AUDITOR, codeOf, createTestOffice, only, ROOT, watchOffice } from '../../testing/office-fixture.ts';

/**
 * The value is hashed as JSON text, so the order of its keys matters: the same fields in another
 * order give another hash.
 */
const sha256 = (value: unknown) => createHash('sha256').update(JSON.stringify(value)).digest('hex');

/** An audit record has been altered, and the auditor has claimed the task that the maintenance pass opened. */
function investigate() {
  const office = createTestOffice();
  const { db, service, workItems } = office;
  const watch = watchOffice(office);
  service.recordAdminAudit({ actor: 'olga', action: 'FUND_TRANSFER', target: 'BUYER', outcome: 'SUCCESS' });
  // The record is changed after its hash was stored, which is what breaks the chain at receipt 1.
  db.exec("UPDATE admin_audit_events SET target = 'SELLER'");
  watch.maintain();
  const task = workItems.update(only(workItems.list({}, AUDITOR)).work_no, { claim: true }, AUDITOR);
  const evidenceId = only(task.evidence).id;
  const review = (decision: string) =>
    workItems.reviewEvidence(task.work_no, String(evidenceId), { decision, note: '核对副本' }, AUDITOR);
  const complete = (workNo: string, user = ROOT) => {
    // Claiming comes first, so that the caller is the assignee by the time the task is completed.
    workItems.update(workNo, { claim: true }, user);
    return workItems.update(workNo, { status: 'COMPLETED', resolution: '已经处理' }, user);
  };
  // Rejecting the snapshot opens a remediation task, and its number is what the tests go on with.
  const reject = () => only(only(review('rejected').evidence).remediations).remediation_work_no;
  return { ...office, ...watch, task, evidenceId, review, reject, complete };
}

describe('an altered audit record', () => {
  it('leads from a critical alert through rejection and remediation to a package that verifies', () => {
    const { workItems, monitor, task, evidenceId, review, reject, complete } = investigate();
    expect(monitor.summary()).toMatchObject({
      ok: false,
      alerts: [{ alert_code: 'ADMIN_AUDIT_INTEGRITY', message: '管理操作证据链在回执 #1 检测到 1 项异常' }],
    });
    expect(task).toMatchObject({ title: '核查管理回执证据链断点 #1', priority: 'P0', evidence_required: true });
    // The snapshot has no verified review yet, so completion is refused and the details name the
    // evidence that is holding it up.
    expect(refusalOf(() => complete(task.work_no, AUDITOR)).details).toEqual({ pending_evidence_ids: [evidenceId] });

    const remedy = reject();
    expect(workItems.item(task.work_no, AUDITOR).evidence_remediation_open_count).toBe(1);
    expect(workItems.detail(remedy, ROOT)).toMatchObject({
      owner_role: 'SUPER_ADMIN',
      sla_remaining_minutes: 15,
      remediation_context: { status: 'OPEN', source_assignee: 'alan' },
    });
    // While the remediation is open, the snapshot cannot be verified, and the remediation cannot
    // be cancelled to get round that.
    expect(codeOf(() => review('VERIFIED'))).toBe('WORK_ITEM_EVIDENCE_REMEDIATION_PENDING');
    expect(codeOf(() => workItems.update(remedy, { status: 'CANCELLED' }, ROOT))).toMatch(/CANCEL_FORBIDDEN$/);

    complete(remedy);
    expect(review('VERIFIED')).toMatchObject({ evidence_ready: true, evidence_remediation_open_count: 0 });
    expect(workItems.item(task.work_no, AUDITOR).evidence_verified_count).toBe(1);
    // The verification has settled the remediation, so its task can no longer be reopened.
    expect(codeOf(() => workItems.update(remedy, { status: 'OPEN' }, ROOT))).toMatch(/REMEDIATION_RESOLVED$/);
    complete(task.work_no, AUDITOR);
    expect(codeOf(() => review('REJECTED'))).toBe('WORK_ITEM_EVIDENCE_REVIEW_CLOSED');

    const file = JSON.stringify(workItems.evidencePackage(task.work_no, AUDITOR), null, 2);
    // The export time is outside the hash. Formatting the package with indents and parsing it
    // again shows that the hash depends on the content and key order, not on the layout of the
    // file.
    const { exportedAt: _, manifestHash, ...manifest } = JSON.parse(file);
    expect(manifestHash).toBe(sha256(manifest));
    expect(manifest.evidence[0].reviews).toMatchObject([{ decision: 'REJECTED' }, { decision: 'VERIFIED' }]);
  });

  it('keeps its task open after the alert has ended, until the evidence is verified', () => {
    const { db, maintain, review } = investigate();
    // Putting the old value back makes the stored hash match again, so the alert ends, but the
    // task waits for its evidence instead of closing.
    db.exec("UPDATE admin_audit_events SET target = 'BUYER'");
    expect(maintain()).toMatchObject({ active: 0, awaitingEvidenceReview: 1, completed: 0 });
    review('VERIFIED');
    expect(maintain()).toMatchObject({ awaitingEvidenceReview: 0, completed: 1 });
  });
});

describe('a remediation', () => {
  it('is one task, however often the snapshot is rejected, and no sync closes it', () => {
    const { workItems, maintain, task, reject, complete } = investigate();
    const remedy = reject();
    expect(reject()).toBe(remedy);
    complete(remedy);
    expect(workItems.update(remedy, { status: 'OPEN' }, ROOT).remediation_context?.status).toBe('OPEN');
    expect(complete(remedy).remediation_context?.status).toBe('READY_FOR_REVIEW');
    // A rejection after the remediation was completed reopens the same task rather than creating a
    // second one.
    expect(reject()).toBe(remedy);
    maintain();

    const actionsOf = (workNo: string) => workItems.detail(workNo, ROOT).events.map((event) => event.action);
    expect(workItems.item(remedy, ROOT)).toMatchObject({ status: 'OPEN', assignee: '', resolution: '' });
    // The events trace the steps above: the second rejection updates the task, each completion is
    // preceded by a claim, and the third rejection reopens it. The maintenance pass adds nothing.
    expect(actionsOf(remedy).join(' ')).toBe(
      'CREATE REMEDIATION_UPDATE CLAIM COMPLETE REOPEN CLAIM COMPLETE AUTO_REOPEN',
    );
    // The source task keeps its own record of the remediation being completed, reopened and
    // completed again.
    expect(actionsOf(task.work_no).slice(4, 7)).toEqual([
      'EVIDENCE_REMEDIATE',
      'EVIDENCE_REMEDIATION_REOPEN',
      'EVIDENCE_REMEDIATE',
    ]);
  });

  it('that cannot be stored takes its review with it', () => {
    const { db, countRows, reject } = investigate();
    db.exec(`CREATE TRIGGER fail BEFORE INSERT ON admin_work_item_evidence_remediations
      BEGIN SELECT RAISE(ABORT, 'disk full'); END`);
    expect(reject).toThrow('disk full');
    // The review is rolled back along with the remediation and its task; the one task left is the
    // original.
    expect([countRows('admin_work_item_evidence_reviews'), countRows('admin_work_items')]).toEqual([0, 1]);
  });
});

describe('a review', () => {
  it('is signed by the assignee alone, over its fields in a fixed order', () => {
    const { workItems, task, evidenceId, review } = investigate();
    const sign = (id: number, input: object, user = AUDITOR) =>
      codeOf(() => workItems.reviewEvidence(task.work_no, id, input, user));
    // The inputs are faulty here too, but the wrong reviewer and the unknown evidence are reported
    // first.
    expect(sign(evidenceId, {}, ROOT)).toBe('WORK_ITEM_EVIDENCE_REVIEWER_REQUIRED');
    expect(sign(99, {})).toBe('WORK_ITEM_EVIDENCE_NOT_FOUND');
    expect(sign(evidenceId, {})).toBe('INVALID_EVIDENCE_REVIEW_DECISION');
    expect(sign(evidenceId, { decision: 'VERIFIED', note: '好' })).toBe('WORK_ITEM_EVIDENCE_REVIEW_NOTE_REQUIRED');

    const snapshot = only(review('VERIFIED').evidence);
    const signed = only(snapshot.reviews);
    // The hash is rebuilt from the returned review, with the keys in the order in which they were
    // signed. The observed hash ties the review to the payload as the reviewer saw it.
    expect(signed.review_hash).toBe(
      sha256({
        reviewNo: signed.review_no,
        evidenceId,
        workNo: task.work_no,
        reviewer: 'alan',
        decision: 'VERIFIED',
        observedHash: sha256(snapshot.payload),
        note: '核对副本',
        reviewedAt: signed.reviewed_at,
      }),
    );
  });

  // One row damages the snapshot and the other its review. Either way the verified evidence
  // becomes invalid, and the task cannot be completed.
  it.each([
    ["UPDATE admin_work_item_evidence SET payload_json = '{}'", 'WORK_ITEM_EVIDENCE_HASH_MISMATCH'],
    ["UPDATE admin_work_item_evidence_reviews SET note = '改过'", 'WORK_ITEM_EVIDENCE_REVIEW_HASH_MISMATCH'],
  ])('stops counting after %s', (damage, code) => {
    const { db, workItems, maintain, task, review, complete } = investigate();
    review('VERIFIED');
    expect(workItems.evidenceIntegrity().ok).toBe(true);
    db.exec(damage);
    expect(workItems.detail(task.work_no, ROOT)).toMatchObject({ evidence_ready: false, evidence_invalid_count: 1 });
    expect(codeOf(() => complete(task.work_no, AUDITOR))).toBe('WORK_ITEM_EVIDENCE_REVIEW_REQUIRED');
    expect(workItems.evidenceIntegrity()).toMatchObject({ issues: [{ code }], firstBrokenWorkNo: task.work_no });
    // The failed integrity check is itself a source of tasks, and this one goes to the super
    // administrator.
    maintain();
    expect(only(workItems.list({ query: 'EVIDENCE_INTEGRITY' }, ROOT)).owner_role).toBe('SUPER_ADMIN');
  });

  it('still verifies when its note was cut in the middle of a character', () => {
    const { workItems, task, evidenceId } = investigate();
    // The note is 999 characters plus an emoji of two UTF-16 units, 1001 in total. A cut after
    // 1000 leaves half of the emoji, which UTF-8 cannot store, so a hash taken over the unstored
    // form would not match later.
    const input = { decision: 'VERIFIED', note: `${'好'.repeat(999)}👍` };
    expect(workItems.reviewEvidence(task.work_no, evidenceId, input, AUDITOR).evidence_ready).toBe(true);
    expect(workItems.evidenceIntegrity().ok).toBe(true);
  });

  it('can reject an altered snapshot but not verify it', () => {
    const { db, review } = investigate();
    db.exec("UPDATE admin_work_item_evidence SET payload_json = '{}'");
    expect(codeOf(() => review('VERIFIED'))).toBe('WORK_ITEM_EVIDENCE_TAMPERED');
    // The rejection records the hash of the altered content, which is now {}, and so documents
    // what the reviewer was looking at.
    expect(only(review('REJECTED').evidence).latest_review?.observed_hash).toBe(sha256({}));
  });
});
