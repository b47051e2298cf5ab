/*
 * Creates tasks, claims several at once and adds notes to them. Each command checks its input and
 * the caller's rights before it writes, then reads the task again and returns that saved view, so
 * callers see what was stored. Creation runs in a savepoint and can be part of a larger
 * transaction, while a bulk claim opens its own.
 */
import { WORK_CATEGORIES, type WorkItemRow } from '../../db/schema/work-items.ts';
import { inSavepoint, inTransaction } from '../../db/transaction.ts';
import type { Input } from '../../domain/context.ts';
import { nowIso } from '../../domain/dates.ts';
import { invariant } from '../../domain/errors.ts';
import { toFlag } from '../../domain/input.ts';
import type { DatabaseSync } from '../../system/node-services/database.ts';
import { type AdminCaller, isSuperAdmin } from '../caller.ts';
import { cleanText, readCode } from '../input.ts';
import { canClaim, ensureClaimable } from './access.ts';
import { MAX_LONG_TEXT_LENGTH, MAX_WORK_NO_LENGTH, normalizedDate, readOwnerRole, readPriority } from './input.ts';
import { savedWorkItem, visibleWorkItem, type WorkItemDetailView } from './queue.ts';
import { applyStep, insertNote, insertWorkItem, type WorkItemSubject, writeWorkItem } from './store.ts';

export type CreateWorkItemInput = Input<
  'title' | 'category' | 'priority' | 'ownerRole' | 'referenceType' | 'referenceNo' | 'description' | 'dueAt'
>;

/**
 * These are set by code rather than taken from the request, so a user's input cannot pass a task
 * off as automatic or tie it to a source.
 */
export interface CreateWorkItemOptions {
  sourceKey?: string;
  autoManaged?: boolean;
}

/**
 * The refusal text in readSelection repeats this number, so the two must change together.
 */
const MAX_BULK_CLAIM = 100;

/**
 * Missing or empty values take the defaults: category OPERATIONS, priority P2 and role OPERATOR.
 * Given values must still pass their checks.
 */
function readSubject(input: CreateWorkItemInput, user: AdminCaller): WorkItemSubject {
  const title = cleanText(input.title, 160);
  invariant(title.length >= 4, 'INVALID_WORK_ITEM_TITLE', '任务标题至少需要 4 个字符');
  const category = readCode(input.category || 'OPERATIONS', WORK_CATEGORIES, [
    'INVALID_WORK_ITEM_CATEGORY',
    '无效任务分类',
  ]);
  const priority = readPriority(input.priority || 'P2');
  const ownerRole = readOwnerRole(input.ownerRole || 'OPERATOR');
  invariant(
    ownerRole !== 'SUPER_ADMIN' || isSuperAdmin(user),
    'WORK_ITEM_OWNER_FORBIDDEN',
    '运营员不能向超级管理员角色分派任务',
    403,
  );
  return {
    title,
    category,
    priority,
    owner_role: ownerRole,
    reference_type: cleanText(input.referenceType, 80),
    reference_no: cleanText(input.referenceNo, 120),
    description: cleanText(input.description, MAX_LONG_TEXT_LENGTH),
    due_at: normalizedDate(input.dueAt),
  };
}

/** The right to create is the route's to check: every role may raise an item from its shift checklist. */
export function createWorkItem(
  db: DatabaseSync,
  input: CreateWorkItemInput,
  user: AdminCaller,
  { sourceKey, autoManaged = false }: CreateWorkItemOptions = {},
): WorkItemDetailView {
  const item = {
    ...readSubject(input, user),
    source_key: cleanText(sourceKey, 240),
    auto_managed: toFlag(autoManaged),
  };
  const note = autoManaged ? '业务源自动创建任务。' : '任务已创建并进入待认领状态。';
  // A savepoint works inside a transaction that is already open, as in seedDefaults, and still
  // undoes this one insertion if it fails.
  const workNumber = inSavepoint(db, 'admin_work_item_create', () =>
    insertWorkItem(db, item, { actor: user.username, note, at: nowIso() }),
  );
  return savedWorkItem(db, workNumber);
}

function readSelection(workNos: unknown): string[] {
  invariant(Array.isArray(workNos), 'INVALID_WORK_ITEM_SELECTION', '批量认领必须提供任务编号数组');
  // The numbers are cleaned before they enter the set, so two spellings that clean to the same
  // number count once and empty ones drop out. The limit applies afterwards: 101 entries with one
  // duplicate make 100 and pass.
  const numbers = new Set(workNos.map((number) => cleanText(number, MAX_WORK_NO_LENGTH)).filter(Boolean));
  const withinLimits = numbers.size > 0 && numbers.size <= MAX_BULK_CLAIM;
  invariant(withinLimits, 'INVALID_WORK_ITEM_SELECTION', '每次请选择 1 至 100 项任务');
  return [...numbers];
}

/** Unlike a single claim, a bulk claim never takes an item over from a colleague. */
function ensureFreeToClaim(item: WorkItemRow, user: AdminCaller): void {
  ensureClaimable(item);
  // A task that the caller already holds counts as free, so repeating a selection is no error.
  const isFree = !item.assignee || item.assignee === user.username;
  invariant(isFree, 'WORK_ITEM_ALREADY_ASSIGNED', `任务 ${item.work_no} 已由 ${item.assignee} 处理`, 409);
  invariant(canClaim(user, item), 'WORK_ITEM_CLAIM_ROLE_MISMATCH', `当前角色不能认领任务 ${item.work_no}`, 403);
}

export function bulkClaim(db: DatabaseSync, input: Input<'workNos'>, user: AdminCaller): WorkItemDetailView[] {
  // The whole selection is loaded and checked before the first write, so one task that is unknown,
  // finished or taken refuses the request and leaves the others unclaimed.
  const items = readSelection(input.workNos).map((number) => visibleWorkItem(db, number, user));
  for (const item of items) ensureFreeToClaim(item, user);

  const step = { action: 'BULK_CLAIM', actor: user.username, note: '任务通过批量操作认领并进入处理。', at: nowIso() };
  inTransaction(db, () => {
    for (const item of items) {
      applyStep(db, item, step, {
        status: 'IN_PROGRESS',
        assignee: user.username,
        first_claimed_at: item.first_claimed_at ?? step.at,
      });
    }
  });
  return items.map((item) => savedWorkItem(db, item.work_no));
}

export function addNote(
  db: DatabaseSync,
  workNumber: unknown,
  input: Input<'note'>,
  user: AdminCaller,
): WorkItemDetailView {
  const item = visibleWorkItem(db, workNumber, user);
  const note = cleanText(input.note, MAX_LONG_TEXT_LENGTH);
  invariant(note.length >= 2, 'INVALID_WORK_ITEM_NOTE', '处理记录至少需要 2 个字符');
  const now = nowIso();
  insertNote(db, item.work_no, { actor: user.username, note, at: now });
  // Touching the task makes its update time equal to that of the note.
  writeWorkItem(db, item.work_no, { updated_at: now });
  return savedWorkItem(db, item.work_no);
}
