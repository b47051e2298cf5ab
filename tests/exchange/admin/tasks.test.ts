/*
 * Takes tasks through the task centre: the list with its selection and time limits, and the dialog
 * with its claims, notes, status, evidence and links to other views. Tasks are mostly created
 * through the API and then loaded by a refresh. The evidence tests start from a damaged audit
 * chain, whose alert becomes a task. Several tests sign in as another role halfway, because who
 * holds a task decides who may act on it.
 */
import { describe, expect, test } from 'vitest';
import type { AppDriver } from '#launcher/testing/driver.ts';
import { openExchangeDatabase } from '#launcher/testing/launch.ts';
import { lastDownload, toastOf } from '../journeys.ts';
import { asMember, callAs } from '../requests.ts';
import { isDisabled, launchAs, openView, rowsOf, saveTaskStatus, signIn } from './console.ts';

const MINUTE_MS = 60_000;

/**
 * Creates the task as super administrator and returns its number, which the search also finds.
 * Fields given by the caller override the defaults. An open page shows the task only after a
 * refresh.
 */
function createTask(app: AppDriver, title: string, fields: object = {}): string {
  const body = { title, category: 'OPERATIONS', priority: 'P1', ownerRole: 'OPERATOR', ...fields };
  return callAs(app, 'SUPER_ADMIN', 'POST /api/admin/work-items', { body }).work_no;
}

/**
 * The keyword has to narrow the list to the wanted task, since the selector names no particular
 * row.
 */
async function openTask(app: AppDriver, keyword: string): Promise<void> {
  await app.fill('#task-search', keyword);
  await app.click('[data-open-work-item]');
}

/**
 * The buttons share one attribute, so the text chooses between them. The toast is returned for
 * refusals as well as successes.
 */
async function sign(app: AppDriver, button: string, note: string): Promise<string> {
  await app.fill('[data-evidence-review-note]', note);
  await app.click({ css: '[data-review-evidence]', text: button });
  return toastOf(app);
}

/** An altered audit receipt raises an alert, which becomes an audit task with the alert as its evidence. */
async function launchWithBrokenAuditChain(): Promise<AppDriver> {
  const app = await launchAs('AUDITOR', 'tasks');
  // This operation leaves the receipt that the next step alters. The alteration must come before
  // the evaluation, which finds the break and raises the alert.
  createTask(app, '留下一条管理回执');
  openExchangeDatabase(app).exec("UPDATE admin_audit_events SET target = 'altered'");
  callAs(app, 'SUPER_ADMIN', 'POST /api/admin/alerts/evaluate', { body: {} });
  await app.click('刷新数据');
  await openTask(app, '证据链断点');
  return app;
}

describe('the list', () => {
  test('keeps only visible rows selected, and claims them in one request', async () => {
    const app = await launchAs('OPERATOR', 'tasks');
    for (const title of ['批量任务甲', '批量任务乙', '批量任务丙']) createTask(app, title);
    await app.click('刷新数据');
    await app.fill('#task-search', '批量任务');
    await app.check('#task-select-all');
    // Taking one of three away leaves two selected, and the box for all must no longer be checked.
    await app.check('选择 批量任务丙', false);
    expect(app.text('#task-bulk-claim')).toBe('认领所选 2 项');
    expect(app.field('#task-select-all').checked).toBeFalsy();

    // The narrower search hides the second selected task, which thereby leaves the selection. Only
    // the visible one is claimed.
    await app.fill('#task-search', '任务甲');
    await app.click('认领所选 1 项');
    expect(toastOf(app)).toBe('已批量认领 1 项任务');
    // A claimed task cannot be selected, so with no other row in sight both controls are off.
    expect(isDisabled(app, '#task-bulk-claim') && isDisabled(app, '#task-select-all')).toBe(true);

    await app.fill('#task-search', '');
    await app.fill('#task-scope', 'MINE');
    expect(rowsOf(app, 'task-table')).toEqual([expect.stringContaining('批量任务甲')]);
    await signIn(app, 'REVIEWER');
    // The scope does not pass on to the next person who signs in.
    expect(app.field('#task-scope').value).toBe('');
  });

  test('counts down to the first response, and then up from it', async () => {
    const app = await launchAs('OPERATOR', 'tasks');
    await app.fill('#task-search', createTask(app, '计时的任务'));
    // The jumps add up: 0, then 40, then 136 minutes after creation. With an hour for the first
    // response, 20 minutes remain at the second reading, and the third is 76 minutes late.
    const slaAfter = async (minutes: number) => {
      app.clock.jump(minutes * MINUTE_MS);
      await app.click('刷新数据');
      return app.text('#task-table [data-label="SLA / 截止"]');
    };
    expect(await slaAfter(0)).toContain('时限正常首响剩余 1 小时 ·');
    // A full hour left gives no warning, 20 minutes do.
    expect(app.has('.sla-badge.warning')).toBe(false);
    expect(await slaAfter(40)).toContain('首响剩余 20 分钟');
    expect(app.has('.sla-badge.warning')).toBe(true);
    // Either 15 or 16 minutes is accepted, as the outcome depends on how the rest of a minute is
    // rounded.
    expect(await slaAfter(96)).toMatch(/首响超时 1 小时 1[56]分/);
    expect(app.text('#task-metric-grid .attention')).toContain('需要优先处置');
  });
});

describe('the dialog', () => {
  test('claims, notes, refuses, blocks and releases, and the list follows', async () => {
    const app = await launchAs('OPERATOR', 'tasks');
    await openTask(app, '核验今日提货');
    // A task without evidence has no evidence section.
    expect(app.has('#work-item-evidence-section')).toBe(false);
    await app.click('认领任务');
    // Claiming changes two things in one event: the status and the person in charge.
    expect(app.text('#work-item-events')).toContain('local-operator · 待认领 → 处理中 · 待认领 → local-operator');
    expect(app.has('[data-select-work-item]')).toBe(false);

    await app.click('添加记录');
    expect(toastOf(app)).toBe('请输入处理记录');
    await app.fill('#work-item-note', '已联系<b>仓库</b>');
    await app.click('添加记录');
    // The tags are shown as typed, so a note is treated as text and not as markup.
    expect(app.text('#work-item-notes p')).toBe('已联系<b>仓库</b>');
    expect(app.field('#work-item-note').value).toBe('');

    // Blocking needs a reason; the empty one is refused and the dialog stays usable.
    await saveTaskStatus(app, 'BLOCKED', '');
    expect(app.has('#toast.error')).toBe(true);
    expect(await saveTaskStatus(app, 'BLOCKED', '等待仓库回复')).toBe('任务状态已更新为“已阻塞”');
    await app.click('释放任务');
    // Releasing takes away the person but not the status, so the task is unclaimed and still
    // blocked.
    expect(rowsOf(app, 'task-table')[0]).toContain('待认领已阻塞');
  });

  test('keeps what is typed while the task is claimed and noted, and drops it with the task', async () => {
    const app = await launchAs('OPERATOR', 'tasks');
    await openTask(app, '核验今日提货');
    await app.fill('#work-item-status', 'CANCELLED');
    await app.type('#work-item-resolution', '客户已撤回');
    // Claiming draws the dialog again, which must not discard the unsaved status and resolution.
    await app.click('认领任务');
    expect(app.field('#work-item-status').value).toBe('CANCELLED');
    await app.fill('#work-item-note', '已电话确认');
    await app.click('添加记录');
    expect(app.field('#work-item-resolution').value).toBe('客户已撤回');

    // A choice that the released task no longer allows gives way.
    await app.fill('#work-item-status', 'BLOCKED');
    await app.click('释放任务');
    expect(app.field('#work-item-status').value).toBe('OPEN');

    await app.type('#work-item-note', '没有提交的记录');
    // Closing the dialog with an unsaved note must not carry it over to the next task opened.
    await app.back();
    const next = createTask(app, '下一项任务');
    await app.click('刷新数据');
    await openTask(app, next);
    expect([app.field('#work-item-note').value, app.field('#work-item-resolution').value]).toEqual(['', '']);
  });

  test('takes evidence through rejection, remediation and verification to its package', async () => {
    const app = await launchWithBrokenAuditChain();
    expect(app.text('#work-item-evidence-list')).toContain('认领任务后可签署证据核验。');
    await app.click('认领任务');
    // An opinion that is typed but not signed has to survive the saving of a note.
    await app.type('[data-evidence-review-note]', '初步意见');
    await app.fill('#work-item-note', '正在比对副本');
    await app.click('添加记录');
    expect(app.field('[data-evidence-review-note]').value).toBe('初步意见');

    await app.fill('#work-item-status', 'COMPLETED');
    // The task cannot be completed while its evidence lacks a valid signature, and the button's
    // title says so.
    expect(app.node('#work-item-save-button').attrs.title).toBe('请先完成每份证据的有效核验');
    // One character is too short; the longer opinion after it is accepted and opens a remediation
    // task.
    expect(await sign(app, '标记异常', '短')).toBe('请填写至少 2 个字符的核验意见');
    expect(await sign(app, '标记异常', '断点无法解释')).toBe('证据已标记异常，P0 整改任务已自动创建');
    expect(app.text('.remediation-flow .current')).toBe('超管整改');
    // The evidence cannot be signed as verified until the remediation is finished.
    expect(isDisabled(app, '[data-review-decision="VERIFIED"]')).toBe(true);
    await app.back();

    await signIn(app, 'SUPER_ADMIN');
    // The keyword leads to the original task. It belongs to the auditor, so the super
    // administrator can read it but not sign.
    await openTask(app, 'AUDIT_CHAIN');
    expect(app.text('#work-item-evidence-list')).toContain('当前由 local-auditor 处理，仅处理人可签署。');
    await app.click('打开整改任务');
    await app.click('认领任务');
    // Completing the remediation task is what moves the evidence on to its second verification.
    await saveTaskStatus(app, 'COMPLETED', '已保全副本并查明原因');
    await app.click('返回原证据任务');
    expect(app.text('.remediation')).toContain('待复验');
    await app.back();

    // Only the person who holds the original task can sign, so the auditor has to return.
    await signIn(app, 'AUDITOR');
    await openTask(app, 'AUDIT_CHAIN');
    expect(await sign(app, '复验通过', '整改属实')).toBe('证据已核验通过并完成签署');
    expect(app.all('.remediation-flow .done')).toHaveLength(3);
    expect(app.text('#work-item-evidence-gate.ready')).toBe('闭环门禁已满足');
    expect(await saveTaskStatus(app, 'COMPLETED', '调查完毕')).toBe('任务状态已更新为“已完成”');

    await app.click('导出证据包');
    const { name, text } = lastDownload(app);
    // The first strong text of the overview supplies the file name.
    expect(name).toBe(`任务证据-${app.texts('#work-item-overview strong')[0]}.json`);
    expect(text).toContain('整改属实');
  });

  test('shows altered evidence, which can only be rejected, and jumps to the broken receipt', async () => {
    const app = await launchWithBrokenAuditChain();
    // The evidence is altered after the task was made from it, so its content no longer matches.
    openExchangeDatabase(app).exec("UPDATE admin_work_item_evidence SET payload_json = '{}'");
    await app.click('认领任务');
    expect(app.text('.evidence-badge')).toBe('内容完整性异常');
    expect(app.node('[data-review-decision="VERIFIED"]').attrs.title).toBe('完整性异常时不能签署通过');
    expect(isDisabled(app, '[data-review-decision="REJECTED"]')).toBe(false);

    await app.click('验签断点回执');
    expect(app.text('#page-title')).toBe('系统审计');
    // The fixture wrote this target into the receipt, which shows that the broken one was opened.
    expect(app.texts('dialog')).toEqual([expect.stringContaining('altered')]);
  });

  test('leads to a waiting request, to the queue when there is none, and to a pickup', async () => {
    const app = await launchAs('SUPER_ADMIN');
    // Leaves a request that waits for review, to which the last link leads.
    callAs(app, 'OPERATOR', 'POST /api/admin/accounts', { body: { fundAccount: 'JUMP1', balance: '1' } });
    const follow = async (keyword: string) => {
      // Each link leaves the task view, so the next one starts with a new sign-in there.
      await signIn(app, 'SUPER_ADMIN', 'tasks');
      await openTask(app, keyword);
      await app.click('#work-item-reference-button');
    };
    await follow('核验今日提货');
    expect(app.field('#pickup-search').value).toBe('DAILY');
    await follow('复核高风险操作申请队列');
    expect(toastOf(app)).toBe('关联申请已结束，已定位到复核记录');
    await follow('JUMP1');
    expect(app.texts('dialog h2')).toEqual(['复核 · 账户资金调整']);
  });

  test('leads to the alerts, and to a batch and a search even in a view that the role may not open', async () => {
    const app = await launchAs('AUDITOR', 'tasks');
    const follow = async (referenceType: string, referenceNo: string) => {
      // Owned by all roles, so that the auditor and the reviewer can both open it.
      const workNo = createTask(app, '有关联的任务', { ownerRole: 'ALL', referenceType, referenceNo });
      await openView(app, 'tasks');
      await app.click('刷新数据');
      await openTask(app, workNo);
      await app.click('#work-item-reference-button');
    };
    await follow('ALERT', '1');
    // The last scroll must go to the article that holds the alert table.
    expect(app.host.sent('scroll').at(-1)).toMatchObject({
      id: app.node({ css: 'article:has(#operational-alert-table)' }).id,
    });

    // A member's order is placed first so that there is an execution batch to link to.
    asMember(app, '/310973.htm', {
      stock_code: 'KVTC',
      entrust_bs: '2',
      max_level_price: '67.32',
      entrust_amount: '125',
    });
    const [batch] = callAs(app, 'AUDITOR', 'GET /api/admin/execution-batches').batches;
    await follow('EXECUTION_BATCH', batch?.execution_no ?? '');
    expect(app.text('#execution-batch-hash-result')).toBe('双向核验一致');
    await app.back();

    await signIn(app, 'REVIEWER');
    await follow('EXECUTION_BATCH', batch?.execution_no ?? '');
    // The dialog opens for the reviewer too, but the evidence behind it cannot be read.
    expect(app.text('#execution-batch-plan-status')).toBe('证据读取失败');
    await app.back();
    await follow('LOGISTICS', 'SF100');
    expect(toastOf(app)).toBe('当前角色没有该工作台的访问权限');
    // The view is refused, yet its search is already filled in, so the raw page is examined
    // instead of what is shown.
    expect((await app.call('__inspect'))?.html).toMatch(/<input[^>]*"SF100"[^>]*"logistics-search"/);
  });
});
