/*
 * Drives the card fixture as a phone would: clicks and typed values go in, and the results are
 * read from the tree or from the messages sent to the host. The tests cover how events climb the
 * tree, how pages replace each other, how form fields follow their state and how a form is checked
 * before it is sent.
 */
import { expect, test } from 'vitest';
import type { AppDriver } from '#launcher/testing/driver.ts';
import { launchFixture } from './fixture-app.ts';

const openForm = () => launchFixture('card', undefined, { config: { path: '/start/?lang=en&task=7' } });

/**
 * Fills the fields one at a time, starting with a valid name unless `changes` has another. Cases
 * about other fields thus do not fail on the name.
 */
async function fillForm(app: AppDriver, changes: Record<string, string>): Promise<void> {
  for (const [name, value] of Object.entries({ name: '张三', ...changes })) await app.fill(name, value);
}

test('clicks reach handlers up the tree, but never those of a disabled button', async () => {
  const app = await launchFixture('card');
  await app.call('__select', '#count span');
  // The tap lands on a child of the disabled button, from where it would climb to the same
  // handlers. The count of 1 below comes from the first tap alone.
  await app.call('__select', '#locked span');
  await app.click('更多');

  expect(app.text('#count')).toBe('点击 1');
  expect(app.has('details[open]')).toBe(true);
  expect(app.tree).toMatchObject({ path: '/apps/quelm/', root: { attrs: { id: 'app' } } });
  expect(app.node('.card').style).toMatchObject({ color: '#234acb', opacity: '0.5' });
  expect(app.node('#me').attrs.href).toBe('/apps/quelm/me');
  await app.click('返回地图');
  expect(app.host.sent('navigate')).toEqual([{ url: '/map/?view=map' }]);
});

test('each page change starts afresh; a broken page is reported once, and an unknown one is refused', async () => {
  const app = await launchFixture('card');
  await app.click('#count');
  // `constructor` is a property that every plain object inherits, so a bare lookup by name would
  // find something. The refusal leaves the current page alone, and its count stays at 1.
  expect(() => app.session.call('__page', '/constructor')).toThrow('Unknown Quelm page');
  expect(app.text('#count')).toBe('点击 1');

  app.allowsErrors = true;
  await app.call('__page', '/broken');
  expect(app.text()).toBe('页面加载未完成，请返回后重试。');
  expect(app.errors).toHaveLength(1);

  // An empty name leads back to the first page, whose count starts again from 0.
  await app.call('__page', '');
  expect(app.text('#count')).toBe('点击 0');
});

test('controlled fields follow their state both ways', async () => {
  const app = await openForm();
  const shown = () => [...['name', 'note', 'city'].map((name) => app.field(name).value), app.field('agreed').checked];
  // The start path had `lang=en` before `task=7`: the task is kept, and the language is replaced
  // and moved to the end.
  expect(app.text('#query')).toBe('?task=7&lang=zh-CN');
  expect(shown()).toEqual(['', '初稿', 'b', false]);

  await fillForm(app, { note: '改 & 稿', city: '丙' });
  await app.check('agreed');
  expect(shown()).toEqual(['张三', '改 & 稿', 'c', true]);

  await app.click('提交');
  expect(JSON.parse(app.text('#sent'))).toMatchObject({ name: '张三', note: '改 & 稿', city: 'c', agreed: true });
  // The city ends at `a` although it began at `b`: after sending, the field shows what the state
  // now says, not its first value.
  expect(shown()).toEqual(['', '', 'a', false]);
});

// The box is unticked in every row, so the first four have more than one failing field and the
// focus must go to the earlier one. The last row has a valid name, email and age, which leaves
// only the box.
test.each([
  ['name', { name: '  ' }],
  ['name', { name: '张' }],
  ['email', { email: 'a@b' }],
  ['age', { age: '17' }],
  ['agreed', { email: 'a@b.cn', age: '99' }],
])('the %s field stops a form with %o', async (failing, changes) => {
  const app = await openForm();
  await fillForm(app, changes);
  await app.click('提交');

  expect(app.text('#sent')).toBe('');
  expect(app.host.sent('notice')).toEqual([{ text: '请检查必填项和输入范围' }]);
  expect(app.host.sent('focus')).toEqual([{ id: app.field(failing).id }]);
});

test('the data export ends in a download or in a notice', async () => {
  const app = await launchFixture('card');
  // The second answer takes the place of the first. Both have the same body, so the status alone
  // decides between the notice and the download.
  for (const status of [404, 200]) {
    app.network.intercept('/api/apps/quelm/v1/consumer-data/export', () => new Response('"数据"', { status }));
    await app.call('__download');
  }

  expect(app.host.sent('notice')).toEqual([{ text: '数据导出失败，请重试' }]);
  expect(app.host.sent('download')).toEqual([
    { name: 'PAMU-data.json', mime: 'application/json', data: Buffer.from('"数据"').toString('base64') },
  ]);
});
