/*
 * Exercises the team view: the map of the network, the moving of a branch, the payout scheme, and
 * the handling of alerts and members. Moves and schemes share one pattern: a preview comes first,
 * a changed input makes it void, and a confirmation publishes exactly what was previewed. Results
 * are read back through the API where the stored state matters, and from the page where the
 * display does. Several tests let time pass or trigger a reload between the steps, to show that
 * drafts and previews outlast it.
 */
import { describe, expect, test } from 'vitest';
import type { AppDriver } from '#launcher/testing/driver.ts';
import { openExchangeDatabase } from '#launcher/testing/launch.ts';
import { lastDownload, launchMeddled, toastOf } from '../journeys.ts';
import { callAs } from '../requests.ts';
import { confirm, isDisabled, launchAs, rowsOf, signIn } from './console.ts';

const APPLY = '#team-admin-network-apply';
const ACKNOWLEDGEMENT = '#team-admin-network-risk-ack';

/**
 * Asks the backend as auditor, whatever role the page is signed in as, so it reports what was
 * stored and not what is drawn.
 */
const workspaceOf = (app: AppDriver) => callAs(app, 'AUDITOR', 'GET /api/admin/team-center').selected;

/**
 * Undefined when the member is not in the selected network.
 */
const parentOf = (app: AppDriver, memberId: string) =>
  workspaceOf(app)?.network.find(({ member_id }) => member_id === memberId)?.parent_id;

/**
 * The member has to be chosen on the map before a new parent, and the trial judges that pair.
 */
async function previewMove(app: AppDriver, memberId: string, parentId: string): Promise<void> {
  await app.click(`[data-team-network-node="${memberId}"]`);
  await app.fill('#team-admin-network-parent', parentId);
  await app.click('试算风险与影响');
}

/**
 * Goes no further than the button. A high risk must be acknowledged before, and the caller answers
 * the confirmation after.
 */
async function submitMove(app: AppDriver, reason: string): Promise<void> {
  await app.fill('#team-admin-network-reason', reason);
  await app.click(APPLY);
}

test('a branch is mapped from its own head, searched and exported', async () => {
  const app = await launchAs('AUDITOR', 'team');
  expect(app.text('[data-team-network-node="TL1000"]')).toContain('根网体');
  // The members at this depth are grouped by their direct superior, one heading each.
  expect(app.texts('.network-level:nth-child(3) .network-group > header > span')).toEqual([
    '直属于 林书瑶',
    '直属于 周景行',
    '直属于 许安然',
  ]);
  expect(rowsOf(app, 'team-admin-operating-table')).toHaveLength(13);

  await app.fill('#team-admin-scope', 'TL1100');
  // The chosen scope must still hold after half a minute on the app's clock.
  await app.advance(30_000);
  expect(app.text('#team-admin-tree-summary')).toMatch(/^当前范围林书瑶网体成员总数\d 人直属宽度3 条/);
  expect(app.text('[data-team-network-node="TL1100"]')).toContain('当前范围起点');
  // Narrowing the scope to a branch does not change the scheme, which still belongs to the head of
  // the whole network.
  expect(app.text('#team-admin-scheme-version')).toMatch(/^TL1000 · V1/);

  await app.type('#team-admin-member-search', ' 林书瑶');
  // The row ends in 只读, as the auditor may look but not change.
  expect(rowsOf(app, 'team-admin-member-table')).toEqual([expect.stringMatching(/^林书瑶.*只读$/)]);
  expect(app.has('[data-team-admin-alert]')).toBe(false);
  expect(isDisabled(app, '#team-admin-preview')).toBe(true);

  await app.click('导出当前网体 CSV');
  expect(lastDownload(app)).toEqual({
    name: '团队经营报告-TL1100-2026-03-11.csv',
    text: expect.stringContaining('林书瑶'),
  });

  await previewMove(app, 'M1130', 'M1120');
  expect(app.text('.move-verdict')).toContain('试算完成');
  // An auditor may run the trial, but even a passed one does not enable the change.
  expect(isDisabled(app, APPLY)).toBe(true);
});

describe('moving a branch', () => {
  test('a blocked move stays blocked, and a high risk needs its acknowledgement and a reason', async () => {
    const app = await launchAs('OPERATOR', 'team');
    await previewMove(app, 'TL1100', 'M1110');
    expect(toastOf(app)).toBe('系统发现阻断风险，请按建议修改方案');
    expect(isDisabled(app, APPLY)).toBe(true);

    // Another parent voids the trial, so the result gives way to the hint and has to be asked for
    // again.
    await app.fill('#team-admin-network-parent', 'TL1200');
    expect(app.text('#team-admin-network-preview-result')).toContain('先选择成员和新上级');
    await app.click('试算风险与影响');
    expect(app.text('.move-verdict.high')).toContain('高风险');
    expect(isDisabled(app, APPLY)).toBe(true);

    // A high risk stays locked until this box is checked; a blocked move has no such way out.
    await app.check(ACKNOWLEDGEMENT);
    // With its spaces the reason has 9 characters, but only the 7 within count, which is one too
    // few.
    await submitMove(app, ' 区域合并与交接 ');
    expect(toastOf(app)).toBe('请填写至少 8 个字符的网体调整依据');
    await submitMove(app, '区域合并，责任已交接');
    expect(app.text('#operation-confirmation-summary')).toBe('林书瑶及其下级将从沈明远调整至周景行。');
    expect(await confirm(app)).toMatch(/^网体调整已完成，\d+ 项责任范围已同步$/);

    expect(parentOf(app, 'TL1100')).toBe('TL1200');
    // The former head of a first-level branch now stands one level lower, and the history records
    // both changes.
    expect(app.text('#team-admin-network-history')).toContain('沈明远 → 周景行L1 → L2');
    expect(app.text('.network-node.selected')).toContain('直属上级 · 周景行');
    // The trial is used up by the move, so neither its acknowledgement nor the button remains.
    expect(app.has(ACKNOWLEDGEMENT)).toBe(false);
    expect(isDisabled(app, APPLY)).toBe(true);
  });

  test('a move that is undone and made again takes effect again, and a stale preview is refused', async () => {
    const app = await launchAs('OPERATOR', 'team');
    const confirmMove = async () => {
      // The box exists only when the trial finds a high risk.
      if (app.has(ACKNOWLEDGEMENT)) await app.check(ACKNOWLEDGEMENT);
      await submitMove(app, '同一份网体调整依据');
      return confirm(app);
    };
    // The third move repeats the first in member, parent and reason. It must be carried out again
    // and not be taken for a repetition of the first.
    for (const parentId of ['TL1200', 'TL1100', 'TL1200']) {
      await previewMove(app, 'M1130', parentId);
      await confirmMove();
      expect(parentOf(app, 'M1130')).toBe(parentId);
    }

    await previewMove(app, 'M1130', 'TL1300');
    // A different member is moved behind the page's back. The preview covered the whole structure,
    // so it is out of date although M1130 itself has not changed.
    openExchangeDatabase(app).exec("UPDATE team_members SET parent_id = 'TL1100' WHERE member_id = 'M1230'");
    expect(await confirmMove()).toBe('组织关系已变化，请重新试算后再执行');
    // After the refusal the reason is kept, so only the trial has to be repeated.
    expect(app.field('#team-admin-network-reason').value).toBe('同一份网体调整依据');
    expect(isDisabled(app, APPLY)).toBe(false);
  });

  test('a move that is under way cannot be asked for again', async () => {
    // The adjustment never gets an answer, which keeps the request under way for the rest of the
    // test.
    const app = await launchMeddled('admin', '/team-network/adjust', '() => new Promise(() => {})');
    await signIn(app, 'OPERATOR', 'team');
    await previewMove(app, 'TL1100', 'TL1200');
    await app.check(ACKNOWLEDGEMENT);
    await submitMove(app, '区域合并，责任已交接');
    await confirm(app);
    // Submits the form itself, round the disabled button. No second confirmation may open.
    await app.call('__select', '#team-admin-network-form', 'submit');
    expect([app.text(APPLY), app.has('dialog')]).toEqual(['调整中…', false]);
  });
});

describe('the payout scheme', () => {
  test('is published only as it was previewed, whatever refreshes in between', async () => {
    const app = await launchAs('OPERATOR', 'team');
    await app.fill('#team-admin-dividend-reason', '下调末级比例');
    // Only the reason was filled in, and a trial with unchanged rates does not count as valid.
    await app.click('试算影响');
    await app.click('保存新版本');
    expect(toastOf(app)).toBe('请先完成有效试算，再保存新版本');

    // Editing a rate voids the trial. A last level of 19 also exceeds the level above it, while
    // rates may not rise from level to level.
    await app.fill('#team-admin-rate-3', '19');
    expect(app.text('#team-admin-dividend-preview')).toContain('先试算，再保存');
    await app.click('试算影响');
    expect(toastOf(app)).toContain('单调不增');

    // 0.145 per cent is 14.5 basis points. It is rounded to 15, which is stored and then shown as
    // 0.15.
    await app.fill('#team-admin-rate-3', '0.145');
    await app.click('试算影响');
    expect(app.text('#team-admin-dividend-preview')).toContain('试算拨出');
    // The time passes between trial and saving on purpose: a refresh must neither void the preview
    // nor change what is published.
    await app.advance(30_000);
    await app.click('保存新版本');
    expect(await confirm(app)).toBe('团队分账新版本已发布');
    expect(workspaceOf(app)?.dividend_center.scheme).toMatchObject({ scheme_version: 2, level_3_rate_bp: 15 });
    expect(app.field('#team-admin-rate-3').value).toBe('0.15');

    // This draft is left unsaved. Saving a member below must not overwrite it, but a new sign-in
    // discards it.
    await app.fill('#team-admin-rate-3', '0.01');
    await app.type('#team-admin-dividend-reason', '没有提交的依据');
    await app.click('[data-team-admin-member="TL1200"]');
    await app.fill('#team-member-status', 'SUSPENDED');
    await app.fill('#team-member-control-reason', '等待复核');
    await app.click('保存并留痕');
    expect(app.field('#team-admin-rate-3').value).toBe('0.01');

    await signIn(app, 'SUPER_ADMIN');
    expect(app.field('#team-admin-rate-3').value).toBe('0.15');
    expect(app.field('#team-admin-dividend-reason').value).toBe('');
  });

  test('shows version 0 in a month without one', async () => {
    const app = await launchAs('OPERATOR', 'team');
    // Moves the scheme to another month, so that the current one has none.
    openExchangeDatabase(app).exec("UPDATE team_dividend_schemes SET period_label = '2025-01'");
    // The backend keeps its centre until it has written something itself.
    callAs(app, 'OPERATOR', 'POST /api/admin/alerts/evaluate');
    await app.click('#refresh-button');
    expect(app.text('#team-admin-scheme-version')).toBe('TL1000 · V0 · 拨出 0.00%');
    expect(app.field('#team-admin-payout-cap').value).toBe('0.00');
  });
});

test('a reviewer follows an alert up, resolves it and may reopen it', async () => {
  const app = await launchAs('REVIEWER', 'team');
  const alertNo = workspaceOf(app)?.alerts[0]?.alert_no ?? '';
  // Names the button that takes this one alert to the given status.
  const step = (status: string) => `[data-team-admin-alert="${alertNo}"][data-team-admin-alert-status="${status}"]`;
  const row = () => rowsOf(app, 'team-admin-risk-table').find((text) => text.includes(alertNo));

  await app.click(step('ACKNOWLEDGED'));
  // Confirmed without a text of its own, the step records the suggested note, which the row then
  // shows.
  expect(await confirm(app)).toBe('团队风险状态已更新');
  expect(row()).toMatch(/跟进中.*管理端已接收并进入跟进。/);

  await app.click(step('RESOLVED'));
  // Three characters are one too few. The dialog stays open, so the next call answers the same
  // one.
  expect(await confirm(app, '已核实')).toBe('操作说明至少填写 4 个字');
  await confirm(app, '已核实来源');
  // A resolved row ends with the button that reopens it.
  expect(row()).toMatch(/已解决.*已核实来源.*重开$/);
});

test("a refused change of a member's control keeps its dialog, and a saved one recolours the map", async () => {
  const app = await launchAs('OPERATOR', 'team');
  const save = async (reason: string) => {
    await app.fill('#team-member-control-reason', reason);
    await app.click('保存并留痕');
    return toastOf(app);
  };
  await app.click('[data-team-admin-member="TL1200"]');
  // Three characters are refused for their length. Four pass that check, but then nothing about
  // the member has changed.
  expect(await save('待复核')).toBe('调整依据至少需要 4 个字符');
  expect(await save('等待复核')).toBe('成员风险与状态未发生变化');

  await app.fill('#team-member-status', 'SUSPENDED');
  expect(await save('等待复核')).toBe('成员管控状态已更新');
  expect(app.has('dialog')).toBe(false);
  // The suspension alone marks the member as high on the map.
  expect(app.has('.high[data-team-network-node="TL1200"]')).toBe(true);
});
