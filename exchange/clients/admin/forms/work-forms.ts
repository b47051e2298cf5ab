import { controlValue, setControlValue } from '../../shared/elements.ts';
import { on } from '../../shared/events.ts';
import { type Choice, refillSelect } from '../../shared/select.ts';
import { ROLE_UI, roleChoices } from '../frame/roles.ts';
import type { Store } from '../frame/store.ts';
import { HANDOVER_SHIFT, WORK_ITEM_CATEGORY } from '../frame/work-labels.ts';
import { defineForm } from './definition.ts';
import { choicesOf, fieldId, hint, input, select, textArea, timeFromNow } from './fields.ts';

type Colleague = Store['shiftScheduleMembers'][number];

const CATEGORIES = choicesOf(WORK_ITEM_CATEGORY);
const PRIORITIES = choicesOf({ P0: 'P0 紧急', P1: 'P1 高', P2: 'P2 中', P3: 'P3 低' });
const SHIFT_TYPES = choicesOf(HANDOVER_SHIFT);
const SHIFT_NAME = { minlength: 2, maxlength: 120, required: true, full: true };
const SHIFT_HOURS = 8;

const isSuperAdmin = (store: Store) => store.me?.role === 'SUPER_ADMIN';

const colleagueChoice = ({ username, display_name }: Colleague): Choice => [username, `${display_name} · ${username}`];

function dutyRoleChoices(store: Store): Choice[] {
  if (isSuperAdmin(store)) return roleChoices('SUPER_ADMIN', 'OPERATOR', 'REVIEWER', 'AUDITOR');
  return store.me ? roleChoices(store.me.role) : [];
}

/** The super administrator chooses among everyone; the others among the colleagues that were loaded for them. */
function colleaguesOf(store: Store, role: string, ownRoleList: readonly Colleague[]): Colleague[] {
  const candidates = isSuperAdmin(store) ? store.adminUsers.filter((user) => user.enabled) : ownRoleList;
  return candidates.filter((colleague) => colleague.role === role);
}

function shiftName({ me }: Store, suffix: string): string {
  const day = new Date().toLocaleDateString('zh-CN', { month: '2-digit', day: '2-digit' });
  return `${day} ${me ? ROLE_UI[me.role].label : ''}${suffix}`;
}

function workItemFields(store: Store) {
  const owners: Choice[] = [
    ...roleChoices('OPERATOR', 'REVIEWER', 'AUDITOR'),
    ...(isSuperAdmin(store) ? roleChoices('SUPER_ADMIN') : []),
    ['ALL', '全部角色'],
  ];
  return [
    input('title', '任务标题', {
      minlength: 4,
      maxlength: 160,
      required: true,
      full: true,
      placeholder: '明确描述需要完成的工作',
    }),
    select('category', '任务分类', CATEGORIES),
    select('priority', '优先级', PRIORITIES, { value: 'P2' }),
    select('ownerRole', '负责角色', owners),
    input('dueAt', '截止时间', { type: 'datetime-local', value: timeFromNow(24) }),
    input('referenceType', '关联对象类型', { maxlength: 80, placeholder: '例如 PICKUP / APPROVAL' }),
    input('referenceNo', '关联对象编号', { maxlength: 120, placeholder: '例如单号或拍品代码' }),
    textArea('description', '任务说明', { rows: 4, maxlength: 2000, placeholder: '写明核验范围、处理标准和预期结果' }),
    hint('负责角色将决定任务可见范围；任务创建、认领、状态变化和处理记录都会进入管理审计。'),
  ];
}

function scheduleFields(store: Store) {
  return [
    select('ownerRole', '值班角色', dutyRoleChoices(store), { id: 'shift-schedule-owner-role', required: true }),
    select('shiftCode', '班次类型', SHIFT_TYPES, { required: true }),
    input('shiftLabel', '班次名称', { ...SHIFT_NAME, value: shiftName(store, '白班') }),
    select('assignee', '主值班人', [], { id: 'shift-schedule-assignee', required: true }),
    select('backupUsername', '备班人员', [], { id: 'shift-schedule-backup' }),
    input('startAt', '开始时间', { type: 'datetime-local', required: true, value: timeFromNow(0) }),
    input('endAt', '结束时间', { type: 'datetime-local', required: true, value: timeFromNow(SHIFT_HOURS) }),
    textArea('notes', '值班范围与备注', {
      rows: 4,
      maxlength: 2000,
      placeholder: '说明负责的交易、风控、结算、审计或运维范围',
    }),
    hint('同一主值班人或备班人员不能安排时间重叠的班次；到达开始时间后系统自动转为值班中。'),
  ];
}

function bindScheduleMembers(store: Store): void {
  const members = () =>
    colleaguesOf(store, controlValue('shift-schedule-owner-role'), store.shiftScheduleMembers).map(colleagueChoice);

  function refreshBackups(): void {
    const assignee = controlValue('shift-schedule-assignee');
    const others = members().filter(([username]) => username !== assignee);
    refillSelect('shift-schedule-backup', [['', '不设置备班'], ...others]);
  }

  function refreshMembers(): void {
    const choices = members();
    const assignee = controlValue('shift-schedule-assignee');
    const isStillListed = choices.some(([username]) => username === assignee);
    refillSelect('shift-schedule-assignee', choices, isStillListed ? assignee : store.me?.username);
    refreshBackups();
  }

  on('shift-schedule-owner-role', 'change', refreshMembers);
  on('shift-schedule-assignee', 'change', refreshBackups);
  refreshMembers();
}

function handoverFields(store: Store) {
  const schedules = store.shiftSchedules
    .filter((schedule) => schedule.can_handover)
    .map(({ schedule_no, shift_label }): Choice => [schedule_no, `${shift_label} · ${schedule_no}`]);
  return [
    select('scheduleNo', '关联值班排期', [['', '不关联排班，独立发起交接'], ...schedules], {
      id: 'handover-schedule',
      full: true,
      value: store.selectedShiftSchedule?.schedule_no,
    }),
    select('ownerRole', '交接角色', dutyRoleChoices(store), { id: 'handover-owner-role', required: true }),
    select('shiftCode', '班次类型', SHIFT_TYPES, { id: 'handover-shift-code', required: true }),
    input('shiftLabel', '班次名称', { ...SHIFT_NAME, value: shiftName(store, '交接') }),
    select('toUsername', '指定接班人', [], { id: 'handover-receiver', full: true }),
    textArea('summary', '交接摘要', {
      rows: 5,
      minlength: 4,
      maxlength: 2000,
      required: true,
      placeholder: '说明重点事项、风险、外部协调和下一班需要完成的工作',
    }),
    hint('提交时系统会冻结当前角色所有未完成任务及 SLA 状态作为交接证据；交班人不能确认自己的交接单。'),
  ];
}

function bindHandoverDefaults(store: Store): void {
  function refreshReceivers(proposed = ''): void {
    const receivers = colleaguesOf(store, controlValue('handover-owner-role'), store.handoverReceivers)
      .filter(({ username }) => username !== store.me?.username)
      .map(colleagueChoice);
    refillSelect('handover-receiver', [['', '不指定，由同角色其他人员接班'], ...receivers], proposed);
  }

  function applySchedule(): void {
    const scheduleNo = controlValue('handover-schedule');
    const schedule = store.shiftSchedules.find(({ schedule_no }) => schedule_no === scheduleNo);
    if (!schedule) return;
    setControlValue('handover-owner-role', schedule.owner_role);
    setControlValue('handover-shift-code', schedule.shift_code);
    setControlValue(fieldId('shiftLabel'), schedule.shift_label);
    refreshReceivers(schedule.backup_user ?? '');
  }

  on('handover-owner-role', 'change', () => refreshReceivers());
  on('handover-schedule', 'change', applySchedule);
  refreshReceivers();
  applySchedule();
}

export const workForms = {
  workItem: defineForm({
    kicker: 'ROLE TASK CENTER',
    title: '新建并分派任务',
    submit: '创建任务',
    route: 'POST /api/admin/work-items',
    success: (item) => `任务已创建并分派：${item.work_no}`,
    fields: workItemFields,
  }),

  shiftSchedule: defineForm({
    kicker: 'DUTY SCHEDULING',
    title: '新建值班排期',
    submit: '保存排班',
    selections: ['selectedShiftSchedule'],
    route: 'POST /api/admin/shift-schedules',
    success: (schedule) => `排班已创建：${schedule.schedule_no}`,
    fields: scheduleFields,
    bind: bindScheduleMembers,
  }),

  handover: defineForm({
    kicker: 'SHIFT HANDOVER',
    title: '发起值班交接',
    submit: '提交交接单',
    selections: ['selectedShiftSchedule'],
    route: 'POST /api/admin/shift-handovers',
    success: (handover) => `交接单已提交：${handover.handover_no}`,
    fields: handoverFields,
    bind: bindHandoverDefaults,
  }),
};
