import { insertRow, queryAll, queryOne, updateRows } from '../../../db/query.ts';
import type { EvidenceRemediationRow, WorkItemRow, WorkStatus } from '../../../db/schema/work-items.ts';
import { randomUUID } from '../../../system/node-services/crypto.ts';
import type { DatabaseSync } from '../../../system/node-services/database.ts';
import { reopenedState } from '../sla.ts';
import { applyStep, insertNote, insertWorkItem, type Step } from '../store.ts';
import type { SignedReview } from './records.ts';

/** A link as the rejected snapshot shows it: with the state of the remediation task. */
export interface RemediationView
  extends EvidenceRemediationRow,
    Pick<WorkItemRow, 'owner_role' | 'assignee' | 'due_at' | 'resolution' | 'updated_at'> {
  remediation_title: string;
  remediation_priority: WorkItemRow['priority'];
  work_status: WorkStatus;
}

/** A link as the remediation task shows it: with the state of the item whose evidence was rejected. */
interface RemediationContext extends EvidenceRemediationRow {
  source_title: string;
  source_status: WorkStatus;
  source_assignee: string;
  source_owner_role: WorkItemRow['owner_role'];
}

const TABLE = 'admin_work_item_evidence_remediations';
const REFERENCE_TYPE = 'EVIDENCE_REMEDIATION';
const EVIDENCE_ACTOR = 'system-evidence';

const SELECT_WITH_TASK = `
  SELECT link.*, task.title AS remediation_title, task.priority AS remediation_priority, task.status AS work_status,
    task.owner_role, task.assignee, task.due_at, task.resolution, task.updated_at
  FROM ${TABLE} link JOIN admin_work_items task ON task.work_no = link.remediation_work_no`;

const taskOf = (link: RemediationView) => ({
  work_no: link.remediation_work_no,
  status: link.work_status,
  assignee: link.assignee,
});

const sourceOf = (link: RemediationContext) => ({
  work_no: link.source_work_no,
  status: link.source_status,
  assignee: link.source_assignee,
});

export const remediationsForWork = (db: DatabaseSync, workNumber: string): RemediationView[] =>
  queryAll<RemediationView>(db, `${SELECT_WITH_TASK} WHERE link.source_work_no = ? ORDER BY link.id DESC`, workNumber);

/** Null for every item but a remediation task. */
export function remediationContext(db: DatabaseSync, item: WorkItemRow): RemediationContext | null {
  if (item.reference_type !== REFERENCE_TYPE) return null;
  const sql = `
    SELECT link.*, source.title AS source_title, source.status AS source_status,
      source.assignee AS source_assignee, source.owner_role AS source_owner_role
    FROM ${TABLE} link JOIN admin_work_items source ON source.work_no = link.source_work_no
    WHERE link.remediation_work_no = ?`;
  return queryOne<RemediationContext>(db, sql, item.work_no) ?? null;
}

function setLinkStatus(db: DatabaseSync, id: number, status: 'OPEN' | 'READY_FOR_REVIEW'): void {
  updateRows<EvidenceRemediationRow>(db, TABLE, { status, resolved_review_no: null, resolved_at: null }, { id });
}

/** Opens a task for the super administrators on a rejected snapshot, and gives the task's number. */
export function createEvidenceRemediation(db: DatabaseSync, review: SignedReview): string {
  const { work_no: sourceNo, evidence_id: evidenceId, reviewed_at: at } = review;
  const facts = [
    `原任务：${sourceNo}`,
    `证据快照：#${evidenceId}`,
    `拒绝核验：${review.review_no}`,
    `核验意见：${review.note}`,
    `观察哈希：${review.observed_hash}`,
  ];
  const taskNo = insertWorkItem(
    db,
    {
      title: `整改证据异常：${sourceNo} / #${evidenceId}`,
      category: 'SYSTEM',
      priority: 'P0',
      owner_role: 'SUPER_ADMIN',
      reference_type: REFERENCE_TYPE,
      reference_no: `${sourceNo}/${evidenceId}`,
      source_key: `${REFERENCE_TYPE}:${review.review_no}`,
      auto_managed: 1,
      description: `${facts.join('；')}。完成整改并填写结论后，由原任务处理人复验。`,
      due_at: null,
    },
    {
      actor: EVIDENCE_ACTOR,
      note: `证据快照 #${evidenceId} 被 ${review.reviewer} 标记异常，自动创建 P0 整改任务。`,
      at,
    },
  );
  insertRow<EvidenceRemediationRow>(db, TABLE, {
    remediation_no: `ERM-${randomUUID().toUpperCase()}`,
    evidence_id: evidenceId,
    source_work_no: sourceNo,
    remediation_work_no: taskNo,
    triggered_review_no: review.review_no,
    status: 'OPEN',
    created_at: at,
  });
  return taskNo;
}

/** The remedied snapshot was rejected again: the task starts over, as urgent as at first. */
export function reopenEvidenceRemediation(db: DatabaseSync, link: RemediationView, review: SignedReview): void {
  const by = { actor: EVIDENCE_ACTOR, at: review.reviewed_at };
  setLinkStatus(db, link.id, 'OPEN');
  insertNote(db, link.remediation_work_no, { ...by, note: `复验未通过：${review.note}` });
  const step = { ...by, action: 'AUTO_REOPEN', note: `原证据复验未通过，整改任务自动重开；${review.note}` };
  applyStep(db, taskOf(link), step, { ...reopenedState('P0', by.at), resolution: '' });
}

export function updateOpenEvidenceRemediation(db: DatabaseSync, link: RemediationView, review: SignedReview): void {
  const by = { actor: EVIDENCE_ACTOR, at: review.reviewed_at };
  insertNote(db, link.remediation_work_no, { ...by, note: `证据再次被标记异常：${review.note}` });
  applyStep(db, taskOf(link), { ...by, action: 'REMEDIATION_UPDATE', note: `收到新的拒绝核验意见；${review.note}` });
}

export function resolveEvidenceRemediation(db: DatabaseSync, link: RemediationView, review: SignedReview): void {
  const by = { actor: review.reviewer, at: review.reviewed_at };
  const resolved = { status: 'RESOLVED', resolved_review_no: review.review_no, resolved_at: by.at } as const;
  updateRows<EvidenceRemediationRow>(db, TABLE, resolved, { id: link.id });
  const note = `原证据已复验通过，核验编号 ${review.review_no}；${review.note}`;
  insertNote(db, link.remediation_work_no, { ...by, note });
  const step = { ...by, action: 'EVIDENCE_REVERIFY', note: `原证据复验通过，整改链路已闭环；${review.note}` };
  applyStep(db, taskOf(link), step);
}

/** The remediation task was completed: its snapshot may be reviewed again. */
export function reportRemediationDone(
  db: DatabaseSync,
  link: RemediationContext,
  resolution: string,
  by: Pick<Step, 'actor' | 'at'>,
): void {
  if (link.status === 'OPEN') setLinkStatus(db, link.id, 'READY_FOR_REVIEW');
  const note = `证据整改任务 ${link.remediation_work_no} 已完成，等待原任务处理人复验；${resolution}`;
  applyStep(db, sourceOf(link), { ...by, action: 'EVIDENCE_REMEDIATE', note });
}

export function reportRemediationReopened(
  db: DatabaseSync,
  link: RemediationContext,
  by: Pick<Step, 'actor' | 'at'>,
): void {
  setLinkStatus(db, link.id, 'OPEN');
  const note = `证据整改任务 ${link.remediation_work_no} 已重新打开，复验暂停。`;
  applyStep(db, sourceOf(link), { ...by, action: 'EVIDENCE_REMEDIATION_REOPEN', note });
}
