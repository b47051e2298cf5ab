/** A host may send `submit` to a form itself, as for a keyboard's return key, whatever state its button is in. */
import { expect, test } from 'vitest';
import type { AppDriver } from '#launcher/testing/driver.ts';
import { DEMO_PROVIDER, fillEvidence, fillPassport, fillProduct, OPERATOR, openCard, refusal } from './steps.ts';

/** The events follow one another at once, before any answer. */
async function submit(app: AppDriver, times = 1): Promise<void> {
  // The event goes to the form's node by its id, so a disabled button does not stand in the way
  // and the form's own checks are put to the test.
  const { id } = app.node({ css: 'form' });
  // The calls are not awaited, so with `times` at 2 the second arrives while the first is still
  // pending.
  for (let sent = 0; sent < times; sent++) app.session.call('__event', id, 'submit', {});
  await app.settle();
}

const FORMS: [path: string, fill: (app: AppDriver) => Promise<void>][] = [
  ['/', (app) => app.fill('描述这次消费需求', '去曼谷旅行')],
  ['/platform/bootstrap', (app) => app.fill('一次性初始化密钥', 'k'.repeat(32))],
  ['/provider', fillPassport],
  ['/provider/catalog', fillProduct],
  ['/provider/evidence', fillEvidence],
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
    // Two submits give one request, because the second falls into the first one's sending. The
    // refusal is then shown.
    expect([sent(), app.text('[role=alert]')]).toEqual([1, '系统维护中']);
    restore();

    // The refused form can be sent again, which makes the second request. It stays unanswered, so
    // the last submit adds none and the button remains disabled.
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
  // Each tapped example sends a request of its own, even while the earlier one is unanswered. The
  // submit between them adds none.
  expect(app.network.requests('POST')).toHaveLength(2);
});

interface Sending {
  path: string;
  user: string;
  fill(app: AppDriver): Promise<void>;
  button: string;
  /** The field that is typed into while the form is being sent. */
  field: string;
}

const SENDINGS: Sending[] = [
  {
    path: '/platform/team',
    user: OPERATOR,
    fill: (app) => app.fill('工作邮箱', 'xu@ixu.example'),
    button: '创建安全邀请',
    field: '工作邮箱',
  },
  {
    path: '/provider/organization',
    user: DEMO_PROVIDER,
    // The organisation is set up before the test holds any write, so that only the invitation is
    // kept waiting.
    async fill(app) {
      await app.click('建立组织边界');
      await app.fill('受邀成员邮箱', 'xu@ixu.example');
    },
    button: '生成邀请',
    field: '受邀成员邮箱',
  },
  {
    path: '/provider/catalog',
    user: DEMO_PROVIDER,
    fill: fillProduct,
    button: '保存为卡产品草稿',
    field: '卡产品名称',
  },
  { path: '/provider/evidence', user: DEMO_PROVIDER, fill: fillEvidence, button: '提交平台核验', field: '证据标题' },
  {
    path: '/platform/catalog',
    user: OPERATOR,
    fill: (app) => app.fill('核验依据', '页面已经失效'),
    button: '撤销核验',
    field: '核验依据',
  },
];

// Typing goes on between the click and its answer. A form that cleared or refilled its fields on
// success would lose those words.
test.each(SENDINGS)('$path keeps what is typed while $button is under way', async (sending) => {
  const { path, user, fill, button, field } = sending;
  const app = await openCard(path, user);
  await fill(app);
  const release = app.network.hold(/POST|PATCH/);
  await app.click(button);
  await app.fill(field, '接着输入的内容');
  release();
  await app.settle();
  // The tick shows that the change went through, so the field below is checked after the success
  // has been handled.
  expect(app.text('.notice-line')).toContain('✓');
  expect(app.field(field).value).toBe('接着输入的内容');
});
