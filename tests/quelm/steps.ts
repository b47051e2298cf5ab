import type { AppDriver } from '#launcher/testing/driver.ts';
import { launch } from '#launcher/testing/launch.ts';

/** The stand-in's first platform owner, and the owner of its three demo providers. */
export const OPERATOR = 'user-lin';
export const DEMO_PROVIDER = 'user-he';

export const openCard = (path: string, user: string | null = OPERATOR) =>
  launch('card', { config: { path }, prepare: (app) => app.platform.signIn(user) });

/** Follows a one-time link as someone else. */
export function followAs(app: AppDriver, user: string, link: string): Promise<void> {
  app.platform.signIn(user);
  return app.open(link);
}

export const openAs = (app: AppDriver, user: string, path: string) => followAs(app, user, `/quelm${path}`);

export const lastAddress = (app: AppDriver) => app.host.sent('navigate').at(-1)?.url;

export const refusal =
  (status: number, error: object = {}) =>
  () =>
    Response.json({ error }, { status });

/** Gives both consents on the start page, which must be open. */
export async function register(app: AppDriver): Promise<void> {
  await app.check('同意服务边界');
  await app.check('同意最小隐私规则');
  await app.click('建立我的PAMU账户');
}

/** The selection home, as a registered consumer. */
export async function registeredConsumer(): Promise<AppDriver> {
  const app = await openCard('/start');
  await register(app);
  await app.open('/quelm/');
  return app;
}

export async function saveExample(app: AppDriver, example: string): Promise<void> {
  await app.click(example);
  await app.click('记住条件 · 30天');
}

export async function takeReceipt(app: AppDriver): Promise<void> {
  await app.click('查看费用并确认');
  await app.click('建立可信选择凭证');
}

interface Call {
  method?: string;
  body?: object;
  headers?: Record<string, string>;
}

/** Calls the card service without a page, as a provider's server or a tampered client would. */
export async function callService(app: AppDriver, path: string, { method = 'POST', body, headers }: Call) {
  const address = `${app.options.platformOrigin}/api/apps/quelm/v1/${path}`;
  return app.platform.fetch(new Request(address, { method, headers, body: JSON.stringify(body) }));
}
