import type { AppDriver } from '#launcher/testing/driver.ts';

/** The value that a page shows under a label. */
export const factOf = (app: AppDriver, label: string) =>
  app.all('dt').find((term) => term.textContent === label)?.nextElementSibling?.textContent;

/** The link or the key that is on show this once. */
export const shownOnce = (app: AppDriver) => app.text('.shown-once code');

export async function sendThreeEvents(app: AppDriver): Promise<void> {
  for (const label of ['模拟授权成功', '模拟交易入账', '模拟退款完成']) await app.click(label);
}

/** Takes the current application through every launch check that is the provider's own. */
export async function completeLaunchChecks(app: AppDriver): Promise<void> {
  await app.open('/quelm/provider/adapter-studio');
  await app.click('发布新版本');
  await app.open('/quelm/provider/sandbox');
  await app.click('启动标准沙盒');
  await sendThreeEvents(app);
  await app.open('/quelm/provider/developer');
  await app.click('生成新密钥');
}
