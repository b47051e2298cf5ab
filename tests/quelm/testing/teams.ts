import type { UserId } from '#launcher/platform/context.ts';
import type { AppDriver } from '#launcher/testing/driver.ts';
import { launch } from '#launcher/testing/launch.ts';
import type { Target } from '#launcher/testing/screen.ts';

/** The provider of the seeded applications, of which the pages open Harbor, the newest. */
export const PROVIDER = 'user-he';
export const PLATFORM_OWNER = 'user-lin';

export const launchAs = (user: UserId | null, path: string, settings?: Record<string, string>) =>
  launch('card', { config: { path }, settings, prepare: (app) => app.platform.signIn(user) });

export function openAs(app: AppDriver, user: UserId, address: string): Promise<void> {
  app.platform.signIn(user);
  return app.open(address);
}

export const isDisabled = (app: AppDriver, target: Target) => 'disabled' in app.node(target).attrs;

/** The value that a page shows under a label. */
export const factOf = (app: AppDriver, label: string) =>
  app.all('dt').find((term) => term.textContent === label)?.nextElementSibling?.textContent;

/** The link or the key that is on show this once. */
export const shownOnce = (app: AppDriver) => app.text('.shown-once code');

export const refusal = (message: string) => () => Response.json({ error: { message } }, { status: 403 });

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
