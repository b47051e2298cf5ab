/*
 * Keeps the checklist of a shift: fills it from a fixed list for the role, shows it with the state
 * of linked work items, and records what was found for each item. An item is handled once, moving
 * from PENDING to DONE or SKIPPED. A finding is read and validated before the transaction starts.
 * Inside it an issue first opens a work item, whose number is then stored on the checklist item,
 * and that link is what the view later follows.
 */
import { insertRow, queryAll, queryOne, updateRows } from '../../db/query.ts';
import type { AdminRole } from '../../db/schema/control.ts';
import type { ShiftChecklistItemRow, ShiftScheduleRow } from '../../db/schema/shifts.ts';
import { WORK_PRIORITIES, type WorkCategory, type WorkItemRow } from '../../db/schema/work-items.ts';
import { inTransaction } from '../../db/transaction.ts';
import type { Input } from '../../domain/context.ts';
import { nowIso } from '../../domain/dates.ts';
import { ensureChanged, invariant } from '../../domain/errors.ts';
import { textOf } from '../../domain/input.ts';
import type { DatabaseSync } from '../../system/node-services/database.ts';
import type { AdminCaller } from '../caller.ts';
import { cleanCode, cleanText, readCode } from '../input.ts';
import type { AdminWorkItems } from '../work-items/admin-work-items.ts';
import { slaView } from '../work-items/sla.ts';
import { MAX_NOTE_LENGTH } from './input.ts';
import { isFinished, managesSchedule, visibleSchedule } from './schedule-store.ts';

export type ChecklistInput = Input<'result' | 'status' | 'priority' | 'note'>;
type ChecklistItemView = ReturnType<typeof checklistItemView>;

interface ChecklistContext {
  db: DatabaseSync;
  /** Without it everything works but reporting an issue. */
  workItems?: AdminWorkItems | undefined;
}

type Finding = Pick<ShiftChecklistItemRow, 'status' | 'result' | 'issue_priority' | 'note'>;

const TABLE = 'admin_shift_checklist_items';
const RESULTS = ['NORMAL', 'SKIPPED', 'ISSUE'] as const;

/**
 * Copied into rows when a checklist is inserted, so a change here reaches new checklists only. The
 * codes also become part of the reference and source key of issue tasks, so they must stay unique
 * within a role.
 */
const ROLE_CHECKLISTS: Record<AdminRole, readonly (readonly [code: string, title: string])[]> = {
  SUPER_ADMIN: [
    ['PLATFORM_HEALTH', '核对服务健康、运行告警与关键监控'],
    ['ACCESS_SECURITY', '核对管理身份、密钥状态与权限变更'],
    ['BACKUP_OUTBOX', '核对备份完整性与外部事件投递积压'],
  ],
  OPERATOR: [
    ['MARKET_SESSION', '核对交易开关、交易日与当前交易时段'],
    ['ALERT_TASK_QUEUE', '核对运行告警、逾期任务与升级任务'],
    ['DELIVERY_LOGISTICS', '核对待审核提货、异常物流与退货事项'],
  ],
  REVIEWER: [
    ['APPROVAL_QUEUE', '核对待复核、已批准待执行的高风险申请'],
    ['RISK_EVENTS', '核对风险拒绝事件与高风险账户、拍品'],
    ['SETTLEMENT_INTEGRITY', '核对结算批次、日结单和完整性结果'],
  ],
  AUDITOR: [
    ['LEDGER_INTEGRITY', '核对资产流水哈希链与账务守恒'],
    ['AUDIT_TRAIL', '核对管理审计、拒绝记录与关键操作留痕'],
    ['RECONCILIATION', '核对日终对账、资金和持仓差异'],
  ],
};

const ISSUE_CATEGORIES: Record<AdminRole, WorkCategory> = {
  SUPER_ADMIN: 'SYSTEM',
  OPERATOR: 'OPERATIONS',
  REVIEWER: 'REVIEW',
  AUDITOR: 'AUDIT',
};

/**
 * Inserts in the order of the role's list, which the reader keeps by sorting on id among items
 * that are equally required. It opens no transaction, so a caller that needs the schedule and its
 * items stored together must bring one.
 */
export function insertChecklist(db: DatabaseSync, scheduleNo: string, role: AdminRole, now: string): void {
  for (const [code, title] of ROLE_CHECKLISTS[role]) {
    const item = { schedule_no: scheduleNo, item_code: code, title, created_at: now, updated_at: now };
    insertRow<ShiftChecklistItemRow>(db, TABLE, item);
  }
}

function checklistItemView(row: ShiftChecklistItemRow, task: WorkItemRow | undefined) {
  const { schedule_no: _, ...item } = row;
  // The SLA state is worked out against the present time, so an item can turn overdue between two
  // reads without any write. With no task it stays undefined and the defaults below apply.
  const sla = task && slaView(task, nowIso());
  return {
    ...item,
    required: Boolean(row.required),
    work_status: task?.status ?? null,
    work_assignee: task?.assignee ?? null,
    work_resolution: task?.resolution ?? null,
    work_response_due_at: task?.response_due_at ?? null,
    work_first_claimed_at: task?.first_claimed_at ?? null,
    work_due_at: task?.due_at ?? null,
    work_escalated_at: task?.escalated_at ?? null,
    work_completed_at: task?.completed_at ?? null,
    work_updated_at: task?.updated_at ?? null,
    work_escalation_level: task?.escalation_level ?? 0,
    work_overdue: sla?.overdue ?? false,
    work_sla_state: sla?.sla_state ?? ('' as const),
    work_sla_remaining_minutes: sla?.sla_remaining_minutes ?? null,
  };
}

export function checklistWithWorkState(db: DatabaseSync, scheduleNo: string): ChecklistItemView[] {
  const items = queryAll<ShiftChecklistItemRow>(
    db,
    `SELECT * FROM ${TABLE} WHERE schedule_no = ? ORDER BY required DESC, id`,
    scheduleNo,
  );
  // One query fetches the tasks of the whole checklist, in place of one query per item. An item
  // whose work_no matches none of them gets no task and shows null, 0 or false.
  const tasks = queryAll<WorkItemRow>(
    db,
    `SELECT * FROM admin_work_items WHERE work_no IN (SELECT work_no FROM ${TABLE} WHERE schedule_no = ?)`,
    scheduleNo,
  );
  const tasksByNumber = new Map(tasks.map((task) => [task.work_no, task]));
  return items.map((item) => checklistItemView(item, tasksByNumber.get(item.work_no)));
}

function readFinding(input: ChecklistInput): Finding {
  // Older clients send `status` in place of `result`.
  const olderResult = cleanCode(input.status) === 'DONE' ? 'NORMAL' : input.status;
  // `result` wins when both are sent. With only `status`, DONE is read as NORMAL, while SKIPPED
  // and ISSUE pass through under their own names.
  const result = readCode(input.result || olderResult, RESULTS, [
    'INVALID_CHECKLIST_RESULT',
    '巡检结果只能为正常、跳过或发现异常',
  ]);
  const note = cleanText(input.note, MAX_NOTE_LENGTH);
  if (result === 'NORMAL') return { status: 'DONE', result, issue_priority: '', note };
  if (result === 'SKIPPED') {
    invariant(note.length >= 2, 'CHECKLIST_SKIP_NOTE_REQUIRED', '跳过必检事项必须填写原因');
    return { status: 'SKIPPED', result, issue_priority: '', note };
  }
  // Lengths are measured on the cleaned note: a skip needs 2 characters, an issue 4, and a normal
  // result none.
  invariant(note.length >= 4, 'CHECKLIST_ISSUE_NOTE_REQUIRED', '上报巡检异常必须填写至少 4 个字符的说明');
  const priority = readCode(input.priority || 'P1', WORK_PRIORITIES, [
    'INVALID_CHECKLIST_ISSUE_PRIORITY',
    '无效的异常任务优先级',
  ]);
  // An issue is stored as DONE as well, because the status only says that the item was handled. To
  // find issues, look at the result.
  return { status: 'DONE', result, issue_priority: priority, note };
}

function pendingItem(db: DatabaseSync, scheduleNo: string, itemId: unknown): ShiftChecklistItemRow {
  const sql = `SELECT * FROM ${TABLE} WHERE schedule_no = ? AND id = ?`;
  // The schedule number in the condition keeps an id from reaching an item of another schedule. An
  // id that is no number, such as "abc", becomes 0 and not NaN.
  const item = queryOne<ShiftChecklistItemRow>(db, sql, scheduleNo, Number(itemId) || 0);
  invariant(item, 'SHIFT_CHECKLIST_NOT_FOUND', `巡检项 ${textOf(itemId)} 不存在`, 404);
  invariant(item.status === 'PENDING', 'SHIFT_CHECKLIST_ALREADY_HANDLED', '巡检项已经处理，不能重复提交', 409);
  return item;
}

function openIssueTask(
  { workItems }: ChecklistContext,
  schedule: ShiftScheduleRow,
  item: ShiftChecklistItemRow,
  user: AdminCaller,
): string {
  // Checked only when an issue is reported, and before anything is written, so the item stays
  // PENDING and can be reported again later.
  invariant(workItems, 'SHIFT_CHECKLIST_TASK_UNAVAILABLE', '巡检异常任务服务不可用', 503);
  const { schedule_no: scheduleNo, owner_role: role } = schedule;
  const task = {
    title: `巡检异常：${item.title}`,
    category: ISSUE_CATEGORIES[role],
    priority: item.issue_priority,
    ownerRole: role,
    referenceType: 'SHIFT_CHECKLIST',
    referenceNo: `${scheduleNo}/${item.item_code}`,
    description: `班次：${schedule.shift_label}（${scheduleNo}）；巡检项：${item.title}；异常说明：${item.note}`,
  };
  // Built from schedule and item code alone, so the same item always gives the same key: item
  // RISK_EVENTS of schedule S1 gives SHIFT_CHECKLIST:S1:RISK_EVENTS.
  const sourceKey = `SHIFT_CHECKLIST:${scheduleNo}:${item.item_code}`;
  return workItems.create(task, user, { sourceKey, autoManaged: true }).work_no;
}

/** Records what was found for one item. An issue opens a work item in the same transaction. */
export function updateChecklist(
  context: ChecklistContext,
  scheduleNo: unknown,
  itemId: unknown,
  input: ChecklistInput,
  user: AdminCaller,
): void {
  const { db } = context;
  const schedule = visibleSchedule(db, scheduleNo, user);
  invariant(
    managesSchedule(user, schedule),
    'SHIFT_CHECKLIST_FORBIDDEN',
    '只有排班创建人、值班人员或超级管理员可以处理巡检项',
    403,
  );
  invariant(!isFinished(schedule), 'SHIFT_CHECKLIST_CLOSED', '班次已结束，不能修改巡检记录', 409);
  // Read before the item is looked up, so invalid input is reported even when the item is missing
  // or already handled.
  const finding = readFinding(input);
  const item = pendingItem(db, schedule.schedule_no, itemId);

  inTransaction(db, () => {
    // The work item comes first because its number goes into the checklist row. The finding is
    // spread over the item so that the task carries the new note and priority, not the ones still
    // stored.
    const workNo = finding.result === 'ISSUE' ? openIssueTask(context, schedule, { ...item, ...finding }, user) : '';
    const now = nowIso();
    const handled = { ...finding, work_no: workNo, completed_by: user.username, completed_at: now, updated_at: now };
    // Asks for PENDING again because the earlier check ran outside the transaction. If someone
    // else handled the item in between, no row changes, the next line throws, and the task just
    // opened is rolled back with the transaction.
    const changed = updateRows<ShiftChecklistItemRow>(db, TABLE, handled, { id: item.id, status: 'PENDING' });
    ensureChanged(changed, 'SHIFT_CHECKLIST_ALREADY_HANDLED', '巡检项已被其他人处理');
  });
}
