import type { AppDriver } from '#launcher/testing/driver.ts';
import { launch } from '#launcher/testing/launch.ts';

/** The stand-in's first platform owner, and the owner of its three demo providers. */
export const OPERATOR = 'user-lin';
export const DEMO_PROVIDER = 'user-he';

/** Milliseconds after which a tap is meant for what a command has put in the place of the last one. */
export const TIME_TO_READ = 400;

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

export const fillPassport = (app: AppDriver) =>
  app.fillAll({
    卡产品名称: 'Globe',
    商务联系邮箱: 'bd@globe.example',
    最优势市场: '日本',
    一句话核心优势: '日本酒店支付成功率很高',
  });

export async function fillContract(app: AppDriver): Promise<void> {
  await app.fillAll({
    卡产品名称: 'Atlas Lite',
    卡组织: 'Visa',
    卡形态: 'virtual',
    结算币种: 'USD',
    支持地区: 'jp, sg,',
    唯一核心优势: '全部交易免手续费的旅行卡',
    必须主动说明的限制: '只有虚拟卡，不支持酒店押金',
    用户交接地址: 'https://atlas.example/lite',
    开卡费: '0',
    月费: '0',
    汇率加价: '0.1',
    交易手续费: '0',
    ATM固定费: '19.99',
    月消费限额: '5000',
  });
  await app.click('+ USDT');
  await app.click('+ 旅行');
}

export async function fillProduct(app: AppDriver): Promise<void> {
  await fillContract(app);
  await app.check('产品事实确认');
}

export const fillEvidence = (app: AppDriver) =>
  app.fillAll({
    证据标题: '公开费率表',
    这份证据支持什么事实: '公开页面列明了全部费率',
    '公开 HTTPS 地址': 'https://atlas.example/fees',
  });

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
