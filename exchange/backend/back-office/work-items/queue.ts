import { countBy } from '../../../shared/lists.ts';
import { Filter } from '../../db/filter.ts';
import { queryAll, queryList, queryOne } from '../../db/query.ts';
import { rankSql } from '../../db/rank.ts';
import type { WorkItemEventRow, WorkItemNoteRow, WorkItemRow } from '../../db/schema/work-items.ts';
import type { Input } from '../../domain/context.ts';
import { nowIso } from '../../domain/dates.ts';
import { invariant } from '../../domain/errors.ts';
import { textOf } from '../../domain/input.ts';
import { sumOf } from '../../domain/money.ts';
import { type PageInput, readPage } from '../../domain/paging.ts';
import type { DatabaseSync } from '../../system/node-services/database.ts';
import type { AdminCaller } from '../caller.ts';
import { cleanKeyword, cleanText, readCodeFilter } from '../input.ts';
import { visibilitySql } from './access.ts';
import { evidenceReviewState } from './evidence/records.ts';
import { remediationContext } from './evidence/remediation.ts';
import { MAX_WORK_NO_LENGTH, readPriority, readStatus } from './input.ts';
import { MOST_URGENT_FIRST_SQL, OVERDUE_SQL, slaView, UNFINISHED_SQL } from './sla.ts';

export type WorkItemListInput = PageInput & Input<'status' | 'priority' | 'scope' | 'query'>;
export type WorkItemView = ReturnType<typeof publicItem>;
export type WorkItemDetailView = ReturnType<typeof detailOf>;

interface CountedWorkItemRow extends WorkItemRow {
  note_count: number;
  event_count: number;
  evidence_count: number;
  evidence_remediation_open_count: number;
  evidence_verified_count: number;
}

const SCOPES = ['MINE', 'UNASSIGNED', 'OVERDUE', 'ESCALATED'] as const;
const SEARCHED_COLUMNS = ['title', 'work_no', 'reference_no', 'assignee', 'description'];
const WORKING_ORDER = `${rankSql('status', ['IN_PROGRESS', 'OPEN', 'BLOCKED'])}, ${MOST_URGENT_FIRST_SQL}`;

const SELECT_COUNTED = `
  SELECT item.*,
    (SELECT COUNT(*) FROM admin_work_item_notes WHERE work_no = item.work_no) AS note_count,
    (SELECT COUNT(*) FROM admin_work_item_events WHERE work_no = item.work_no) AS event_count,
    (SELECT COUNT(*) FROM admin_work_item_evidence WHERE work_no = item.work_no) AS evidence_count,
    (SELECT COUNT(*) FROM admin_work_item_evidence_remediations link
      WHERE link.source_work_no = item.work_no AND link.status <> 'RESOLVED') AS evidence_remediation_open_count,
    (SELECT COUNT(*) FROM admin_work_item_evidence snapshot
      JOIN admin_work_item_evidence_reviews review
        ON review.id = (SELECT MAX(id) FROM admin_work_item_evidence_reviews WHERE evidence_id = snapshot.id)
      WHERE snapshot.work_no = item.work_no
        AND review.decision = 'VERIFIED' AND review.observed_hash = snapshot.payload_hash) AS evidence_verified_count
  FROM admin_work_items item`;

function publicItem(row: CountedWorkItemRow, now: string) {
  const hasEvidence = row.evidence_count > 0;
  return {
    ...row,
    evidence_required: row.category === 'AUDIT' && hasEvidence,
    evidence_ready: hasEvidence && row.evidence_verified_count === row.evidence_count,
    ...slaView(row, now),
  };
}

/** Unlike the list, which counts by stored hashes, the detail recomputes every hash of the item's evidence. */
function detailOf(db: DatabaseSync, item: WorkItemView) {
  const { evidence, total, verified, rejected, invalid, ready } = evidenceReviewState(db, item.work_no);
  return {
    ...item,
    evidence_count: total,
    evidence_verified_count: verified,
    evidence_remediation_open_count: countBy(evidence, (snapshot) => snapshot.active_remediation),
    evidence_ready: ready,
    evidence_rejected_count: rejected,
    evidence_invalid_count: invalid,
    evidence_remediation_count: sumOf(evidence, (snapshot) => snapshot.remediations.length),
    remediation_context: remediationContext(db, item),
    notes: queryAll<Omit<WorkItemNoteRow, 'work_no'>>(
      db,
      'SELECT id, author, note, created_at FROM admin_work_item_notes WHERE work_no = ? ORDER BY created_at, id',
      item.work_no,
    ),
    events: queryAll<Omit<WorkItemEventRow, 'work_no'>>(
      db,
      `SELECT id, action, actor, from_status, to_status, from_assignee, to_assignee, note, created_at
       FROM admin_work_item_events WHERE work_no = ? ORDER BY id`,
      item.work_no,
    ),
    evidence,
  };
}

function findAmong(db: DatabaseSync, filter: Filter, workNumber: unknown): WorkItemView {
  filter.where('work_no = ?', cleanText(workNumber, MAX_WORK_NO_LENGTH));
  const row = queryOne<CountedWorkItemRow>(db, `${SELECT_COUNTED} ${filter.sql}`, ...filter.args);
  invariant(row, 'WORK_ITEM_NOT_FOUND', `任务 ${textOf(workNumber)} 不存在或当前角色不可见`, 404);
  return publicItem(row, nowIso());
}

export function listWorkItems(db: DatabaseSync, input: WorkItemListInput, user: AdminCaller): WorkItemView[] {
  const now = nowIso();
  const filter = visibilitySql(user);
  if (cleanText(input.status)) filter.equals('status', readStatus(input.status));
  if (cleanText(input.priority)) filter.equals('priority', readPriority(input.priority));
  const scope = readCodeFilter(input.scope, SCOPES, ['INVALID_WORK_ITEM_SCOPE', '无效任务范围']);
  filter
    .when(scope === 'MINE', 'assignee = ?', user.username)
    .when(scope === 'UNASSIGNED', `assignee = '' AND ${UNFINISHED_SQL}`)
    .when(scope === 'OVERDUE', OVERDUE_SQL, now, now)
    .when(scope === 'ESCALATED', `escalation_level > 0 AND ${UNFINISHED_SQL}`);
  filter.searchJoined(SEARCHED_COLUMNS, cleanKeyword(input.query));

  const page = readPage(input, 200, 500);
  const rows = queryList<CountedWorkItemRow>(db, { select: SELECT_COUNTED, filter, orderBy: WORKING_ORDER, page });
  return rows.map((row) => publicItem(row, now));
}

/** An item that the caller may not see counts as missing. */
export const visibleWorkItem = (db: DatabaseSync, workNumber: unknown, user: AdminCaller): WorkItemView =>
  findAmong(db, visibilitySql(user), workNumber);

export const workItemDetail = (db: DatabaseSync, workNumber: unknown, user: AdminCaller): WorkItemDetailView =>
  detailOf(db, visibleWorkItem(db, workNumber, user));

/** The answer of a write. It skips the visibility rule: the write may have moved the item out of the caller's sight. */
export const savedWorkItem = (db: DatabaseSync, workNumber: string): WorkItemDetailView =>
  detailOf(db, findAmong(db, new Filter(), workNumber));
