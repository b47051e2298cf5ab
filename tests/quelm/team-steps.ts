import type { AppDriver } from '#launcher/testing/driver.ts';

/** Follows a one-time link as someone else. */
export function followAs(app: AppDriver, user: string, link: string): Promise<void> {
  app.platform.signIn(user);
  return app.open(link);
}

/** The value that a page shows under a label. */
export const factOf = (app: AppDriver, label: string) =>
  app.all('dt').find((term) => term.textContent === label)?.nextElementSibling?.textContent;

/** The link or the key that is on show this once. */
export const shownOnce = (app: AppDriver) => app.text('.shown-once code');

interface Call {
  method?: string;
  body?: object;
  headers?: Record<string, string>;
}

/** Calls the card service without a page, as a provider's server or a tampered client would. */
export async function callService(app: AppDriver, path: string, { method = 'POST', body, headers }: Call) {
  const address = `${app.options.platformOrigin}/api/apps/quelm/v1/${path}`;
  const response = await app.platform.fetch(new Request(address, { method, headers, body: JSON.stringify(body) }));
  return response.status;
}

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
