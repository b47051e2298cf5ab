/** A newcomer's first minutes in each app, in the live preview and on the real clock: nothing here may depend on the date. */
import { readFileSync } from 'node:fs';
import type { FrameLocator, Locator } from 'playwright-core';
import { expect } from 'vitest';
import type { AppName } from '#launcher/apps.ts';
import { browserTest } from '#launcher/testing/chromium.ts';
import { openInPreview, type Phone } from '#launcher/testing/preview.ts';
import { fromRoot } from '#tools/build/paths.ts';

const PICTURE = fromRoot('launcher/platform/quick-video/media/product-bottle.png');

/** Also fails when a script reports an error, or when the last screen is wider than the phone. */
function visit(name: AppName, story: string, run: (phone: Phone) => Promise<void>): void {
  browserTest(`${name}: ${story}`, async (page) => {
    const phone = await openInPreview(page, name);
    await run(phone);
    // Read after the story is over, so an error reported at any step of it fails the test.
    expect(await page.locator('#log').textContent()).toBe('');
    expect(await phone.screen.locator('html').evaluate((root) => root.scrollWidth - root.clientWidth)).toBe(0);
  });
}

/**
 * Takes the first match, since a name may occur more than once and Playwright refuses to click on
 * an ambiguous locator.
 */
const button = (screen: FrameLocator, name: string) => screen.getByRole('button', { name }).first();

/**
 * Waits until the text is visible and fails by timeout, so it serves both as a check and as a
 * pause before the next step.
 */
const shown = (screen: FrameLocator, text: string) => screen.getByText(text).first().waitFor();

async function download({ page, act }: Phone, control: Locator): Promise<string> {
  // The wait for the download starts before the click; started afterwards, it could miss a
  // download that comes at once.
  const [file] = await Promise.all([page.waitForEvent('download'), act(control.click())]);
  return readFileSync(await file.path(), 'utf8');
}

visit('trade', 'list a lot, cancel it, export the records and ask for the rights page', async (phone) => {
  const { page, screen, act } = phone;
  // A poll may redraw the view under any tap, which is then lost if its button has a twin, as those to the market have
  // on the home page. A row of a list outlives the redraw.
  await act(screen.locator('[data-nav="profile"]').click());
  await act(screen.locator('[data-nav="market"]').click());
  await act(screen.locator('.market-row [data-stock="LTX"]').click());
  await act(screen.locator('[data-open-trade="SELL"]').click());
  // The form has passed its check at this point. Before that the submit button may still be
  // blocked.
  await shown(screen, '可以提交');
  await act(screen.locator('[data-submit-trade]').click());
  await act(screen.locator('#sheet-confirm').click());
  // The sheet has to be gone before the navigation is tapped.
  await screen.locator('#action-sheet').waitFor({ state: 'detached' });

  await act(screen.locator('[data-nav="asset"]').click());
  await act(button(screen, '交易记录').click());
  await act(screen.locator('[data-cancel-order]').click());
  // Ticks the box by its label; the cancellation is not accepted without it.
  await act(screen.getByText('我已确认撤销剩余').click());
  await act(screen.locator('#sheet-confirm').click());
  // Waits for the result in the sheet, so that closing it cannot come before the cancellation is
  // done.
  await screen.locator('#sheet-body', { hasText: '已撤' }).waitFor();
  await act(screen.locator('#sheet-close').click());
  await act(screen.locator('[data-export-records]').click());
  expect(await download(phone, screen.locator('#sheet-confirm'))).toContain('兰亭序');

  await act(screen.getByText('账户与交易权限').click());
  // Looked for in the page and not in the phone's screen, because the preview answers this request
  // outside the app.
  await page.getByText('由 IXU 平台管理').waitFor();
});

visit('admin', 'ask for an account, approve it as the reviewer and go on to trade', async ({ page, screen, act }) => {
  await act(screen.locator('[data-demo-key="OPERATOR"]').click());
  await act(screen.locator('[data-view="accounts"]').click());
  await act(screen.locator('[data-action="account"]').click());
  // The label also fits a field outside the dialog, so the last match is taken. The number is
  // typed key by key, unlike the two fields after it.
  await act(screen.getByLabel('资金账号').last().pressSequentially('NEW2001'));
  await act(screen.getByLabel('账户名称').fill('新客户'));
  await act(screen.getByLabel('可用资金').fill('1000'));
  await act(screen.locator('#dialog-submit').click());
  await screen.locator('dialog').waitFor({ state: 'detached' });

  // The request is approved under the other key: the operator asks, and the reviewer finds it in
  // the workbench.
  await act(screen.locator('#logout-button').click());
  await act(screen.locator('[data-demo-key="REVIEWER"]').click());
  await act(screen.locator('[data-workbench-approval]').first().click());
  await act(screen.locator('dialog textarea').fill('资料已经核对无误'));
  // The approval takes both a written reason and this confirmation.
  await act(screen.getByText('我已核对申请人').click());
  await act(screen.locator('#approval-execute-button').click());
  await screen.locator('dialog').waitFor({ state: 'detached' });

  await act(screen.locator('#logout-button').click());
  await act(screen.locator('[data-demo-key="OPERATOR"]').click());
  await act(screen.locator('[data-view="accounts"]').click());
  // Back as the operator, who must now find the new account in the table.
  await screen.locator('tr', { hasText: 'NEW2001' }).first().waitFor();

  await act(screen.getByText('打开交易前端').click());
  // The link leads from one app to another, so the address of the whole page changes, and the
  // trade app has to start there.
  await page.waitForURL('**/phone/trade*');
  await shown(screen, '总资产');
});

visit('leader', 'look at a member, turn the phone and take the report', async (phone) => {
  const { page, screen, act } = phone;
  await act(button(screen, '填入演示密钥').click());
  await act(button(screen, '进入团队经营中心').click());
  await act(screen.locator('#mobile-menu').click());
  await act(screen.locator('[data-view="network"]').click());
  // Limited to the active view, as the same member may also be present in a view that is hidden.
  await act(screen.locator('.view.active [data-member-id="TL1100"]').first().click());
  await screen.locator('#drawer-title', { hasText: '林书瑶' }).waitFor();
  // The back key must close the drawer and stay in the app; the report is taken from the same view
  // afterwards.
  await act(page.click('#back'));
  await screen.locator('#detail-drawer').waitFor({ state: 'detached' });

  // The phone stays turned to the end, so the width check in visit is made on the turned screen.
  await act(page.click('#rotate'));
  expect(await download(phone, screen.locator('#report-button'))).toContain('沈明远');
});

visit('workbench', 'ask the assistant, build a project and change the account', async ({ page, screen, act }) => {
  await act(screen.locator('.mlm-assistant-launcher').click());
  await act(screen.getByText('这五种模板有什么区别？').click());
  await act(screen.getByText('发送', { exact: true }).click());
  await act(screen.locator('summary').click());
  // One row for each of the five templates asked about, which also shows that the answer was drawn
  // as a table and not as raw text.
  expect(await screen.locator('.chat-markdown-table tbody tr').count()).toBe(5);
  // The list can be seen only because the click on the summary has opened it.
  expect(await screen.locator('details li').first().isVisible()).toBe(true);
  await act(screen.getByText('×', { exact: true }).click());

  await act(button(screen, '复制模型并创建').click());
  await act(button(screen, '继续配置').click());
  await act(screen.getByLabel('项目名称').fill('新手项目'));
  await act(button(screen, '复制并创建').click());
  await act(button(screen, '保存并生成预览').click());
  await shown(screen, '实时账本快照');

  // Changes the account from the preview's own controls. The project made under the former account
  // must be there for this one too.
  await act(page.selectOption('#account', 'user-zhou'));
  await act(screen.locator('.project-card', { hasText: '新手项目' }).click());
  await shown(screen, '周衡');
});

visit('video', 'choose a template, add a picture, start a video and go back', async ({ page, screen, act }) => {
  await act(screen.getByText('黑金奢华').click());
  await act(screen.getByText('继续上传素材').click());
  await shown(screen, '当前模板');
  // The tapped control may have been far down the former view, yet the new view must begin at its
  // top.
  expect(await screen.locator('html').evaluate((root) => root.scrollTop)).toBe(0);

  // As with a download, the wait for the file chooser has to start before the tap that opens it.
  const [chooser] = await Promise.all([
    page.waitForEvent('filechooser'),
    act(screen.getByText('添加参考商品').click()),
  ]);
  await act(chooser.setFiles(PICTURE));
  // The added picture is offered under the number 3, which shows that the app has taken it in
  // before the prompt is typed.
  await shown(screen, '@商品3');
  await act(screen.locator('textarea').pressSequentially('水杯特写'));
  await act(button(screen, '生成视频').click());
  await shown(screen, '任务号');

  await act(page.click('#back'));
  await shown(screen, '选择视频叙事模板');
});

visit('card', 'describe a trip, register, and come back as a provider', async ({ page, screen, act }) => {
  await act(screen.locator('textarea').fill('下个月去东京，预算3000美元，希望支持Apple Pay'));
  await act(button(screen, '理解这次需求').click());
  // The sentence gives the budget as 3000美元; the app must read amount and currency out of it.
  await shown(screen, '3,000 USD');
  await act(button(screen, '查看费用并确认').click());
  await act(button(screen, '建立可信选择凭证').click());
  // Both consents are given before the account is set up.
  await act(screen.getByLabel('同意服务边界').click());
  await act(screen.getByLabel('同意最小隐私规则').click());
  await act(button(screen, '建立我的PAMU账户').click());
  await shown(screen, '账户已经可以使用');

  await act(page.selectOption('#account', 'user-he'));
  await shown(screen, 'he@ixu.example');
  // Opens an address inside the app through the preview's link field, as a link from outside
  // would, now under the provider's account.
  await act(page.fill('#link input', '/quelm/provider'));
  await act(page.keyboard.press('Enter'));
  await shown(screen, '3 个项目');
});
