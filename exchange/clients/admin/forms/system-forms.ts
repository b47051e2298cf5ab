/*
 * Defines the dialogs for the market's trading switch and hours, for special calendar days and for
 * administrators. The first starts from the market control in the store's health data, the second
 * from today's date, and the third from the selected administrator or from nothing. The
 * administrator dialog also has a live part: its fields leave an empty place for the role's
 * outline, which bind fills once the markup is in the page.
 */
import { html } from '#runtime/markup.ts';
import { controlValue, setText } from '../../shared/elements.ts';
import { on } from '../../shared/events.ts';
import { labelOf } from '../../shared/labels.ts';
import { dateTimeLocal } from '../../shared/time.ts';
import { roleChoices } from '../frame/roles.ts';
import type { Store } from '../frame/store.ts';
import { defineForm } from './definition.ts';
import { choicesOf, fieldId, hint, input, select, summary, yesOrNo } from './fields.ts';

/**
 * The keys are the role codes offered by the role select, whose value is looked up here. A role
 * added there needs an outline here too.
 */
const PERMISSION_OUTLINES = {
  OPERATOR: '交易、运营配置、高风险申请、对账、巡检和备份创建',
  REVIEWER: '风险复核、批准后执行、业务只读和备份校验',
  AUDITOR: '业务只读、审计查询和备份校验',
};

/**
 * Health data may not be loaded yet, so every field has a fallback. The explicit false matters:
 * given undefined, yesOrNo would start at yes and propose an open market.
 */
function marketControlFields({ health }: Store) {
  const control = health?.market_control;
  return [
    yesOrNo('tradingEnabled', '交易开关', ['允许交易', '休市'], control?.trading_enabled ?? false),
    yesOrNo('allowWeekends', '周末交易', ['允许', '关闭'], control?.allow_weekends ?? false),
    input('sessionStart', '开始时间', { type: 'time', required: true, value: control?.session_start ?? '00:00' }),
    input('sessionEnd', '结束时间', { type: 'time', required: true, value: control?.session_end ?? '23:59' }),
    input('timezone', '业务时区', { required: true, full: true, value: control?.timezone ?? 'Asia/Shanghai' }),
    hint('时段支持跨午夜，例如 21:00 至 02:00。休市期间禁止新建委托和摘牌，但始终允许撤单释放冻结资产。'),
  ];
}

/**
 * Sets its own ids with the prefix calendar-, while the names stay those the route expects, such
 * as sessionStart. The times are optional; left empty, the general trading hours apply, as the
 * hint says.
 */
function calendarFields() {
  // The first ten characters of a local date and time are the date, in the form YYYY-MM-DD that a
  // date input takes.
  const today = dateTimeLocal().slice(0, 10);
  return [
    input('businessDate', '业务日期', { id: 'calendar-date', type: 'date', required: true, value: today }),
    select('isOpen', '开休市', choicesOf({ false: '休市', true: '开市' }), { id: 'calendar-open' }),
    input('name', '名称 / 原因', {
      id: 'calendar-name',
      required: true,
      full: true,
      placeholder: '例如：国庆节休市、周末补班开市',
    }),
    input('sessionStart', '特殊开始时间（可选）', { id: 'calendar-start', type: 'time' }),
    input('sessionEnd', '特殊结束时间（可选）', { id: 'calendar-end', type: 'time' }),
    hint('特殊日期优先于周末规则；留空时段将沿用全局交易时段。开市与休市均会进入管理审计。'),
  ];
}

/**
 * Without a selected user the form creates one. The user name is read-only and not disabled when
 * editing, because a disabled input would be left out of the sent data. The key is required for a
 * new user only; an empty one passes minlength, so an existing user can be saved without typing a
 * key.
 */
function adminUserFields({ selectedAdminUser: user }: Store) {
  return [
    input('username', '管理员账号', {
      required: true,
      readonly: user !== undefined,
      value: user?.username,
      placeholder: '例如 ops-team-a',
    }),
    input('displayName', '显示名称', { required: true, value: user?.display_name, placeholder: '例如 运营一组' }),
    select('role', '角色', roleChoices('OPERATOR', 'REVIEWER', 'AUDITOR'), { required: true, value: user?.role }),
    yesOrNo('enabled', '账号状态', ['启用', '停用'], user?.enabled),
    input('apiKey', user ? '轮换管理密钥（可选）' : '独立管理密钥', {
      type: 'password',
      minlength: 12,
      required: !user,
      full: true,
      placeholder: user ? '留空则保留原密钥；填写至少 12 个字符进行轮换' : '至少 12 个字符',
    }),
    summary(
      ['权限模板', html`<span id="admin-role-preview"></span>`],
      ['安全要求', '每人使用独立密钥，不共享超级管理员身份'],
    ),
  ];
}

/**
 * Needs the rendered role select and preview, so it runs as bind, after the fields are in the
 * page. The direct call at the end is necessary because opening the dialog fires no change event,
 * and the outline would stay empty until the role was changed.
 */
function bindRolePreview(): void {
  const preview = () => setText('admin-role-preview', labelOf(PERMISSION_OUTLINES, controlValue(fieldId('role'))));
  on(fieldId('role'), 'change', preview);
  preview();
}

/**
 * The first two forms have no success text of their own, so they report their title followed by
 * "成功".
 */
export const systemForms = {
  marketControl: defineForm({
    kicker: 'MARKET CONTROL',
    title: '设置交易日与交易时段',
    submit: '保存交易设置',
    route: 'POST /api/admin/market-control',
    fields: marketControlFields,
  }),

  calendar: defineForm({
    kicker: 'TRADING CALENDAR',
    title: '设置特殊交易日',
    submit: '保存交易日',
    route: 'POST /api/admin/trading-calendar',
    fields: calendarFields,
  }),

  adminUser: defineForm({
    kicker: 'ROLE BASED ACCESS',
    title: '新增或编辑管理员',
    submit: '保存管理员',
    // Changes only the head of the dialog, to tell editing from creating; the title stays the same
    // for both.
    heading: ({ selectedAdminUser: user }) => (user ? `编辑管理员 · ${user.username}` : '新增管理员'),
    selections: ['selectedAdminUser'],
    route: 'POST /api/admin/users',
    success: (user) => `管理员 ${user.display_name} 已保存，当前状态：${user.enabled ? '启用' : '停用'}`,
    fields: adminUserFields,
    bind: bindRolePreview,
  }),
};
