/*
 * Applies a person's changes to a work item: status, claim, assignee, managed fields and
 * resolution. The input is first read into an `Update`, from which `nextState` builds the full set
 * of new values; `ensureConcluded` then checks that result, not the raw input. All refusals come
 * before the savepoint, in which the row, its event and any report to a linked evidence
 * remediation are written together. The view returned is read back from the database.
 */
import type { WorkItemRow, WorkStatus } from '../../db/schema/work-items.ts';
import { inSavepoint } from '../../db/transaction.ts';
import type { Input } from '../../domain/context.ts';
import { nowIso } from '../../domain/dates.ts';
import { invariant } from '../../domain/errors.ts';
import { textOf } from '../../domain/input.ts';
import type { DatabaseSync } from '../../system/node-services/database.ts';
import { type AdminCaller, findEnabledAdmin } from '../caller.ts';
import { cleanText } from '../input.ts';
import { canClaim, canManage, ensureClaimable } from './access.ts';
import { evidenceReviewState } from './evidence/records.ts';
import { remediationContext, reportRemediationDone, reportRemediationReopened } from './evidence/remediation.ts';
import { MAX_LONG_TEXT_LENGTH, normalizedDate, readOwnerRole, readPriority, readStatus } from './input.ts';
import { savedWorkItem, visibleWorkItem, type WorkItemDetailView, type WorkItemView } from './queue.ts';
import { isTerminal, reopenedState } from './sla.ts';
import { applyStep, type Step } from './store.ts';

/** An absent field changes nothing; an empty `assignee`, `dueAt` or `resolution` clears it. */
export type UpdateWorkItemInput = Input<
  'status' | 'claim' | 'assignee' | 'ownerRole' | 'priority' | 'dueAt' | 'resolution'
>;

/**
 * The required fields are those that the later checks and the event text read; the others are
 * present only if this update sets them.
 */
type NextState = Partial<WorkItemRow> & Pick<WorkItemRow, 'status' | 'assignee' | 'priority' | 'resolution' | 'due_at'>;

interface Update {
  item: WorkItemView;
  input: UpdateWorkItemInput;
  user: AdminCaller;
  status: WorkStatus;
  claiming: boolean;
  reopening: boolean;
  now: string;
}

/**
 * Each status allows itself, so an update of other fields passes. An OPEN or BLOCKED item must go
 * through IN_PROGRESS to be completed, and a finished one can only be reopened.
 */
const TRANSITIONS: Record<WorkStatus, readonly WorkStatus[]> = {
  OPEN: ['OPEN', 'IN_PROGRESS', 'CANCELLED'],
  IN_PROGRESS: ['IN_PROGRESS', 'OPEN', 'BLOCKED', 'COMPLETED', 'CANCELLED'],
  BLOCKED: ['BLOCKED', 'IN_PROGRESS', 'CANCELLED'],
  COMPLETED: ['COMPLETED', 'OPEN'],
  CANCELLED: ['CANCELLED', 'OPEN'],
};

const STATUS_ACTIONS: Record<WorkStatus, string> = {
  OPEN: 'STATUS_CHANGE',
  IN_PROGRESS: 'STATUS_CHANGE',
  BLOCKED: 'BLOCK',
  COMPLETED: 'COMPLETE',
  CANCELLED: 'CANCEL',
};

function readUpdate(item: WorkItemView, input: UpdateWorkItemInput, user: AdminCaller): Update {
  // An absent or empty status stands for the present one.
  const status = readStatus(input.status || item.status);
  invariant(
    TRANSITIONS[item.status].includes(status),
    'INVALID_WORK_ITEM_TRANSITION',
    `任务不能从 ${item.status} 切换为 ${status}`,
    409,
  );
  const claiming = textOf(input.claim).toLowerCase() === 'true';
  // Needs the old status as well as the new: OPEN requested for an IN_PROGRESS item is no
  // reopening and keeps the deadlines.
  const reopening = isTerminal(item.status) && status === 'OPEN';
  return { item, input, user, status, claiming, reopening, now: nowIso() };
}

/** A claim also takes an item over from a colleague. */
function claimChanges({ item, user, status, now }: Update) {
  invariant(canClaim(user, item), 'WORK_ITEM_CLAIM_ROLE_MISMATCH', '当前角色不能认领其他角色负责的任务', 403);
  ensureClaimable(item);
  // A claim moves the item to IN_PROGRESS even if OPEN or BLOCKED was requested; only a terminal
  // status is kept. The first claim time survives later claims, because it marks when the first
  // response was given.
  return {
    status: isTerminal(status) ? status : 'IN_PROGRESS',
    assignee: user.username,
    first_claimed_at: item.first_claimed_at ?? now,
  } as const;
}

function mayAssign({ item, user, reopening }: Update, assignee: string): boolean {
  // Anyone may name themselves, even on a colleague's item. Naming somebody else is for managers.
  if (canManage(user) || assignee === user.username) return true;
  // Reopening clears the assignee anyway, so saying so takes nothing from a colleague.
  return !assignee && (reopening || !item.assignee || item.assignee === user.username);
}

function nextAssignee(db: DatabaseSync, update: Update): string {
  const { item, input, reopening } = update;
  // Without this distinction a reopened item would go back to whoever finished it.
  if (input.assignee === undefined) return reopening ? '' : item.assignee;
  const assignee = cleanText(input.assignee, 80);
  invariant(mayAssign(update, assignee), 'WORK_ITEM_ASSIGN_FORBIDDEN', '当前角色只能认领或释放自己的任务', 403);
  // Releasing an item needs no look at accounts or roles.
  if (!assignee) return '';

  const admin = findEnabledAdmin(db, assignee);
  invariant(admin, 'WORK_ITEM_ASSIGNEE_INVALID', '任务处理人不存在或已停用');
  // A SUPER_ADMIN fits an item of any role.
  const fits = item.owner_role === 'ALL' || admin.role === item.owner_role || admin.role === 'SUPER_ADMIN';
  invariant(fits, 'WORK_ITEM_ASSIGNEE_ROLE_MISMATCH', '任务处理人的角色与负责角色不匹配');
  return assignee;
}

/** From anyone but a manager these fields are ignored. */
function managedFields({ item, input, user }: Update) {
  // With an empty input each field below falls back to the item's present value.
  const { ownerRole, priority, dueAt }: UpdateWorkItemInput = canManage(user) ? input : {};
  // An empty role or priority changes nothing, whereas an empty `dueAt` is passed on and clears
  // the deadline. A new priority alone leaves the deadlines as they are.
  return {
    owner_role: ownerRole ? readOwnerRole(ownerRole) : item.owner_role,
    priority: priority ? readPriority(priority) : item.priority,
    due_at: dueAt === undefined ? item.due_at : normalizedDate(dueAt),
  };
}

function nextState(db: DatabaseSync, update: Update): NextState {
  const { item, input, status, claiming, reopening, now } = update;
  // A claim decides status and assignee by itself, so an `assignee` sent along with it is not
  // read. The completion time is kept while the item stays COMPLETED and dropped when it leaves
  // that status.
  const next: NextState = {
    ...(claiming ? claimChanges(update) : { status, assignee: nextAssignee(db, update) }),
    ...managedFields(update),
    resolution: input.resolution === undefined ? item.resolution : cleanText(input.resolution, MAX_LONG_TEXT_LENGTH),
    completed_at: status === 'COMPLETED' ? (item.completed_at ?? now) : null,
  };
  if (!reopening) return next;
  const renewed = reopenedState(next.priority, now);
  // `next` overrides the reset values, but it also carries the old deadline, so `due_at` is
  // settled separately. A P1 item reopened at 10:00 without `dueAt` is to be answered by 11:00 and
  // resolved by 18:00. The earlier resolution stays unless the input replaces it.
  return { ...renewed, ...next, due_at: input.dueAt === undefined ? renewed.due_at : next.due_at };
}

function ensureConcluded(db: DatabaseSync, item: WorkItemView, next: NextState): void {
  if (next.status === 'OPEN' || next.status === 'IN_PROGRESS') return;
  // A resolution already on the item counts too, so it need not be sent again.
  invariant(next.resolution.length >= 2, 'WORK_ITEM_RESOLUTION_REQUIRED', '完成、取消或阻塞任务时必须填写处理结论');
  if (next.status !== 'COMPLETED') return;
  invariant(next.assignee, 'WORK_ITEM_ASSIGNEE_REQUIRED', '完成任务前必须先认领或分配处理人');
  if (!item.evidence_required) return;
  // The sync consults the same review state before it closes an audit item.
  const { ready, pendingEvidenceIds } = evidenceReviewState(db, item.work_no);
  invariant(
    ready,
    'WORK_ITEM_EVIDENCE_REVIEW_REQUIRED',
    `审计任务还有 ${pendingEvidenceIds.length} 份证据未完成有效核验，不能闭环`,
    409,
    { pending_evidence_ids: pendingEvidenceIds },
  );
}

/** An update leaves one event, for the weightiest of its changes. */
function describe({ item, claiming, reopening }: Update, next: NextState): Pick<Step, 'action' | 'note'> {
  // The order of the tests is the ranking. Releasing an item usually also takes it from
  // IN_PROGRESS to OPEN, and it is recorded as RELEASE because that test precedes the one for the
  // status.
  if (reopening) return { action: 'REOPEN', note: '任务已重新打开并重置首响与处理 SLA。' };
  if (claiming) return { action: 'CLAIM', note: '任务已认领并进入处理。' };
  if (item.assignee && !next.assignee) return { action: 'RELEASE', note: '任务已释放并回到角色队列。' };
  if (next.status !== item.status) {
    const note = next.resolution || `任务状态由 ${item.status} 更新为 ${next.status}。`;
    return { action: STATUS_ACTIONS[next.status], note };
  }
  // If assignee and priority change together, only the assignment is named.
  if (next.assignee !== item.assignee) return { action: 'ASSIGN', note: `任务处理人调整为 ${next.assignee}。` };
  if (next.priority !== item.priority) {
    return { action: 'PRIORITY_CHANGE', note: `任务优先级由 ${item.priority} 调整为 ${next.priority}。` };
  }
  return { action: 'UPDATE', note: '任务属性已更新。' };
}

export function updateWorkItem(
  db: DatabaseSync,
  workNumber: unknown,
  input: UpdateWorkItemInput,
  user: AdminCaller,
): WorkItemDetailView {
  const item = visibleWorkItem(db, workNumber, user);
  const remediation = remediationContext(db, item);
  const update = readUpdate(item, input, user);
  // Tested on the requested status, before the new state is built.
  invariant(
    !(remediation && update.status === 'CANCELLED'),
    'WORK_ITEM_EVIDENCE_REMEDIATION_CANCEL_FORBIDDEN',
    '证据整改任务不能取消，请完成整改或标记阻塞',
    409,
  );
  const next = nextState(db, update);
  ensureConcluded(db, item, next);
  invariant(
    !(update.reopening && remediation?.status === 'RESOLVED'),
    'WORK_ITEM_EVIDENCE_REMEDIATION_RESOLVED',
    '整改已经通过原证据复验，不能重新打开',
    409,
  );

  const by = { actor: user.username, at: update.now };
  // If a remediation report fails, the change to the item and its event are undone with it.
  inSavepoint(db, 'admin_work_item_update', () => {
    applyStep(db, item, { ...describe(update, next), ...by }, next);
    // The old status is compared as well, so that editing an item that is already COMPLETED does
    // not report the remediation done again.
    if (remediation && next.status === 'COMPLETED' && item.status !== 'COMPLETED') {
      reportRemediationDone(db, remediation, next.resolution, by);
    } else if (remediation?.status === 'READY_FOR_REVIEW' && update.reopening) {
      reportRemediationReopened(db, remediation, by);
    }
  });
  return savedWorkItem(db, item.work_no);
}
