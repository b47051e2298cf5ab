/*
 * Follows a consumer from describing a purchase to the choice of a card, the receipt and the
 * handover to the provider, and then the saved tasks on the shelf. A sentence is sent for
 * interpretation, the resulting conditions become a catalogue query, and the chosen product
 * together with those conditions becomes the receipt. Several tests hold or replace answers to
 * check what happens when they arrive late, fail or carry unexpected data.
 */
import { expect, test } from 'vitest';
import type { AppDriver } from '#launcher/testing/driver.ts';
import {
  callService,
  lastAddress,
  openCard,
  refusal,
  register,
  registeredConsumer,
  saveExample,
  takeReceipt,
} from './steps.ts';

const TRIP = '下个月去东京，预算3000美元，希望支持Apple Pay，优先少手续费。';

async function describeSpend(app: AppDriver, sentence: string): Promise<void> {
  await app.fill('描述这次消费需求', sentence);
  await app.click('理解这次需求');
}

/**
 * Returns the query strings in the order of sending, so a test can tell the query made on opening
 * the page from those that follow a description.
 */
const catalogQueries = (app: AppDriver) => app.network.requests('card-catalog').map(({ url }) => url.split('?')[1]);

const dataOf = async (response: Response) => (await response.json()).data;

test('a consumer describes a trip, registers, gets a receipt and is handed over', async () => {
  const app = await openCard('/');
  await describeSpend(app, `  ${TRIP} `);
  expect(app.network.requests('intent/interpret')[0]?.json).toEqual({ text: TRIP });
  // The first query belongs to the opening of the page, the second to the interpreted sentence.
  // The budget is given in minor units, so 3000 USD becomes 300000.
  expect(catalogQueries(app)).toEqual([
    'scenario=travel',
    'scenario=travel&region=JP&wallet=Apple%20Pay&priority=fees&budgetMinor=300000',
  ]);
  expect(app.text('.intent-conditions')).toContain('3,000 USD');
  expect(app.text('.selected-product')).toContain('已应用日本、费用优先与Apple Pay。排序只使用公开费率');
  // Two neighbouring figures run together in the page text: a fee of $16.5 and a monthly limit of
  // $10,000.
  expect(app.text('.selected-product')).toContain('预计附加费$16.5月消费限额$10,000');

  await takeReceipt(app);
  // Without an account the attempt leads to registration, and the parameter remembers where to
  // return.
  expect(lastAddress(app)).toBe('/quelm/start?returnTo=selection');
  await app.check('同意服务边界');
  // Agreeing to this one point is not enough to enable the button.
  expect(app.isDisabled('建立我的PAMU账户')).toBe(true);
  await register(app);
  expect(app.text('.consumer-identity-pass.complete')).toContain('03 / 03');

  await app.click('直接体验产品');
  await describeSpend(app, TRIP);
  await app.click('Nimbus Flex');
  await takeReceipt(app);
  // The pattern ends at the collection's path, so longer addresses below it do not match. The
  // contract states the budget in major units, 3000, unlike the catalogue query.
  expect(app.network.requests(/POST .*selection-receipts$/).at(-1)?.json).toEqual({
    productId: 'product-0002',
    contract: {
      scenario: 'travel',
      region: 'JP',
      budget: { amount: 3000, currency: 'USD' },
      requestedWallet: 'Apple Pay',
      priorities: ['fees'],
      primaryPriority: 'fees',
    },
  });
  expect(app.text('.dialog')).toContain('凭证有效期10:15');

  await app.click('复核证据并进入卡商');
  expect(lastAddress(app)).toBe('https://nimbus.example/start?source=pamu&product=CARD-0002');
  expect(app.isDisabled('正在复核证据…')).toBe(true);

  // The provider was opened outside the app, and the consumer comes back for another receipt.
  for (const close of ['关闭选择凭证', '返回继续比较']) {
    // Both ways of closing must release the button that was left in its checking state. One
    // handover before the loop and two inside it make three.
    await app.click(close);
    await takeReceipt(app);
    await app.click('复核证据并进入卡商');
  }
  expect(app.network.requests('handoff')).toHaveLength(3);
});

test('a handoff that fails keeps the receipt open and says why', async () => {
  const app = await registeredConsumer();
  await takeReceipt(app);
  // The status is 200 but the data holds no address to go to, which has to count as a failure.
  const restore = app.network.intercept('handoff', () => Response.json({ data: {} }));
  await app.click('复核证据并进入卡商');
  expect(app.text('.dialog [role=alert]')).toBe('安全交接暂不可用');

  restore();
  // Fifteen minutes are 900,000 ms, the full life of the receipt. The real service now answers
  // again, and its specific reason replaces the general text.
  app.clock.jump(15 * 60_000);
  await app.click('复核证据并进入卡商');
  expect(app.text('.dialog [role=alert]')).toBe('选择凭证已经过期，请重新确认');
});

test('the answer to a superseded query is dropped, and a failed one can be repeated', async () => {
  const app = await openCard('/');
  // The subscription answer is held while the user moves on to shopping. Arriving late, it must
  // not displace Harbor Shield.
  const release = app.network.hold('scenario=subscription');
  await app.click({ css: '[role=tab]', text: 'AI订阅' });
  expect(app.has('.catalog-source-line.loading')).toBe(true);
  await app.click({ css: '[role=tab]', text: '海外购物' });
  release();
  await app.settle();
  expect(app.text('.selected-product')).toContain('Harbor Shield');
  expect(app.has('.option-row')).toBe(false);

  // This answer is successful but is not JSON. Clicking the tab that is already active still sends
  // a new query, and the old product may not remain as if it were current.
  const restore = app.network.intercept('card-catalog', () => new Response('<html>'));
  await app.click({ css: '[role=tab]', text: '海外购物' });
  expect(app.has('.selected-product')).toBe(false);
  expect(app.text('.select-footer')).toContain('WAITING FOR VERIFIED PRODUCTS');
  restore();
  await app.click('重新检查实时目录');
  expect(app.text('.catalog-source-line.ready')).toContain('实时精选 · 1个证据完整产品');
});

test('an interpretation that arrives after the page was left starts no query', async () => {
  const app = await openCard('/');
  const release = app.network.hold('intent/interpret');
  await describeSpend(app, TRIP);
  await app.open('/quelm/legal/terms');
  release();
  await app.settle();
  // The one query comes from opening the page. Had the late interpretation been used, a second
  // would follow.
  expect(catalogQueries(app)).toEqual(['scenario=travel']);
});

test('a vague sentence asks for the scenario, and one that nothing fits can be saved', async () => {
  const app = await openCard('/');
  await describeSpend(app, '想办一张卡');
  expect(app.text('.intent-conditions')).toContain('还需要确认');
  expect(app.text()).not.toContain('记住条件');
  // The same label also exists as a tab, so the click is limited to the panel that asks for the
  // scenario.
  await app.click({ text: 'AI订阅', within: '.intent-conditions' });
  expect(app.has('.intent-conditions')).toBe(false);

  // A number of 400 nines exceeds the largest double, about 1.8e308, and becomes Infinity. The
  // budget is left out while the region still applies.
  await describeSpend(app, `去东京旅行，预算${'9'.repeat(400)}美元`);
  expect(catalogQueries(app).at(-1)).toBe('scenario=travel&region=JP&priority=balanced');
  await describeSpend(app, '去曼谷旅行，预算2000欧元');
  // A budget in euros does not reach the query either, while the region does.
  expect(catalogQueries(app).at(-1)).toBe('scenario=travel&region=TH&priority=balanced');
  const startUrl = '/quelm/start?from=service';
  // The status is 200, so the page has to recognise the code in the body and follow the address
  // supplied with it.
  app.network.intercept(/POST .*consumer-intents/, refusal(200, { code: 'REGISTRATION_REQUIRED', startUrl }));
  await app.click('记住这次条件');
  expect(lastAddress(app)).toBe(startUrl);
});

test('a product with two proofs says so and gives no receipt, even in a scenario unknown to the page', async () => {
  const app = await openCard('/');
  const [product] = (await dataOf(await callService(app, 'card-catalog?scenario=travel', { method: 'GET' }))).products;
  const intent = await dataOf(await callService(app, 'intent/interpret', { body: { text: '去东京旅行' } }));
  // Dropping the first proof leaves two of three, which must block the receipt.
  const products = [{ ...product, proofPassport: product.proofPassport.slice(1) }];
  // The empty region must not produce a chip, while the repeated label must appear twice, once as
  // the scenario and once as a priority.
  const unknown = { ...intent, scenario: 'gaming', scenarioLabel: '游戏', regionLabel: '', priorityLabels: ['游戏'] };
  app.network.intercept('intent/interpret', () => Response.json({ data: unknown }));
  app.network.intercept('card-catalog', () => Response.json({ data: { scenario: 'gaming', products } }));

  await describeSpend(app, '游戏充值');
  expect(app.texts('.intent-conditions .well .chip')).toEqual(['游戏', '游戏']);
  expect(app.text('.selected-product')).toContain('2/3公开来源已核验');
  await app.click('查看费用并确认');
  expect(app.text('.proof-passport')).toContain('公开证据不完整');
  expect(app.isDisabled('建立可信选择凭证')).toBe(true);

  // A click inside the dialog must leave it open. Only the one on the backdrop closes it.
  await app.click('确认选择，');
  expect(app.has('.dialog')).toBe(true);
  await app.click('.dialog-backdrop');
  expect(app.has('.dialog')).toBe(false);
});

test('the shelf saves, rechecks, pauses and deletes tasks, and marks a failure as one', async () => {
  const app = await registeredConsumer();
  // The third example repeats the first, and two cards remain, so saving the same conditions again
  // adds no second task.
  for (const example of ['东京旅行 · 费用优先', 'AI订阅 · 控制优先', '东京旅行 · 费用优先'])
    await saveExample(app, example);
  expect(app.texts('.task-card h3')).toEqual(['日本旅行消费', '数字订阅']);
  // Moves time on by 2.2 seconds, after which the message has to be gone. Later checks then see
  // the message of their own action.
  await app.advance(2200);
  expect(app.has('.toast')).toBe(false);

  await app.click({ text: '重新检查', index: 1 });
  expect(app.text('.intent-conditions')).toContain('100% CONFIDENCE');
  expect(app.text('.selected-product')).toContain('Nimbus Flex');
  // Rechecking works from the saved conditions, so no sentence is put into the field.
  expect(app.field('描述这次消费需求').value).toBe('');

  await app.click('暂停');
  expect(app.text('.toast')).toBe('✓任务已暂停');
  expect(app.text('.task-card.paused')).toContain('日本旅行消费');

  // The message in this 404 must not reach the user. The page shows its own text with an
  // exclamation mark instead of the tick.
  const restore = app.network.intercept('DELETE', refusal(404, { message: '不会显示' }));
  await app.click('删除');
  await app.click('确认删除');
  expect(app.text('.toast')).toBe('!任务删除失败');
  restore();
  // The confirmation stays open after the failure, so one click is enough to try again.
  await app.click('确认删除');
  expect(app.texts('.task-card h3')).toEqual(['数字订阅']);
});
