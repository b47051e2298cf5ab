/** A host may send `submit` to a form itself, as for a keyboard's return key, whatever state its button is in. */
import { expect, test } from 'vitest';
import type { AppDriver } from '#launcher/testing/driver.ts';
import { DEMO_PROVIDER, fillContract, fillPassport, openCard, refusal } from './steps.ts';

/** The events follow one another at once, before any answer. */
async function submit(app: AppDriver, times = 1): Promise<void> {
  const { id } = app.node({ css: 'form' });
  for (let sent = 0; sent < times; sent++) app.session.call('__event', id, 'submit', {});
  await app.settle();
}

const FORMS: [path: string, fill: (app: AppDriver) => Promise<void>][] = [
  ['/', (app) => app.fill('描述这次消费需求', '去曼谷旅行')],
  ['/platform/bootstrap', (app) => app.fill('一次性初始化密钥', 'k'.repeat(32))],
  ['/provider', fillPassport],
  [
    '/provider/catalog',
    async (app) => {
      await fillContract(app);
      await app.check('产品事实确认');
    },
  ],
  [
    '/provider/evidence',
    (app) =>
      app.fillAll({
        证据标题: '公开费率表',
        这份证据支持什么事实: '公开页面列明了全部费率',
        '公开 HTTPS 地址': 'https://atlas.example/fees',
      }),
  ],
];

test.each(FORMS)(
  'the form of %s sends nothing unfilled, once at a time, and again when refused',
  async (path, fill) => {
    const app = await openCard(path, DEMO_PROVIDER);
    const sent = () => app.network.requests('POST').length;
    await submit(app);
    expect(sent()).toBe(0);

    await fill(app);
    const restore = app.network.intercept('POST', refusal(503, { message: '系统维护中' }));
    await submit(app, 2);
    expect([sent(), app.text('[role=alert]')]).toEqual([1, '系统维护中']);
    restore();

    app.network.hold('POST');
    await submit(app);
    await submit(app);
    expect([sent(), app.isDisabled('[type=submit]')]).toEqual([2, true]);
  },
);

test('the examples can be tapped while a sentence is being interpreted', async () => {
  const app = await openCard('/');
  app.network.hold('POST');
  await app.click('东京旅行 · 费用优先');
  await submit(app);
  await app.click('AI订阅 · 控制优先');
  expect(app.network.requests('POST')).toHaveLength(2);
});
