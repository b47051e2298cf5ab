/*
 * Drives the assistant through the screen: where its launcher and panel stand, what a question
 * sends, and what becomes of a question that is refused or overtaken. The first test follows one
 * conversation from the drag to the closing key. The other two make the network refuse or hold an
 * answer and then look at the panel.
 */
import { expect, test } from 'vitest';
import type { AppDriver } from '#launcher/testing/driver.ts';
import { DEMO, lastBody, openWorkbench, refusal } from './steps.ts';

const LAUNCHER = '.mlm-assistant-launcher';
const QUESTION_BOX = '向 MLM 助手提问';

async function ask(app: AppDriver, question: string): Promise<void> {
  await app.type(QUESTION_BOX, question);
  await app.pressKey(QUESTION_BOX, 'Enter');
}

test('the assistant is dragged, asked, and answers with a table and its sources', async () => {
  const app = await openWorkbench();
  // Takes the numbers from the inline style in the order in which they are written; a minus sign
  // would be dropped.
  const place = (selector: string) => app.node(selector).attrs.style?.match(/\d+/g)?.map(Number);
  expect(place(LAUNCHER)).toEqual([180, 630]);

  // The drop lies off the screen on both axes and is brought back to 8 from the edge: 360 - 166 -
  // 8 = 186 across, and 8 instead of -5 down.
  await app.call('__launcherDrop', app.node(LAUNCHER).id, 1000, -5, { x: 0, y: 0, width: 166, height: 48 }, 1, false);
  expect(place(LAUNCHER)).toEqual([186, 8]);
  // The click that follows a drop counts as its end and opens nothing; the next one opens the
  // panel.
  await app.click(LAUNCHER);
  expect(app.has('#mlm-assistant-panel')).toBe(false);
  await app.click(LAUNCHER);
  expect(place('#mlm-assistant-panel')).toEqual([12, 66, 336, 610]);

  await app.click('这五种模板有什么区别？');
  await app.click('发送');
  expect(lastBody(app, '/mlm-assistant')).toEqual({
    tenantId: 'tenant_demo',
    messages: [{ role: 'user', content: '这五种模板有什么区别？' }],
  });
  expect(app.texts('.chat-markdown-table td strong')).toContain('二叉网络');
  expect(app.text('summary')).toBe('参考资料 (5)');

  await app.pressKey(QUESTION_BOX, 'Escape');
  expect(app.has('#mlm-assistant-panel')).toBe(false);
  // Closing by key hands the focus back to the launcher.
  expect(app.host.sent('focus').at(-1)).toEqual({ id: app.node(LAUNCHER).id });
});

test('a failure gives the question back, and a change of scope starts anew', async () => {
  const app = await openWorkbench();
  await app.click(DEMO.binary);
  await app.click(LAUNCHER);
  await ask(app, '当前配置是什么');
  const restore = app.network.intercept('/mlm-assistant', () => refusal('积分不足'));
  await ask(app, ' 封顶是多少 ');
  // Three messages: the first question, its answer and the new question. After the refusal the
  // last is taken out of the conversation, which leaves two, and goes back to the box without its
  // outer spaces.
  expect(lastBody(app, '/mlm-assistant')).toMatchObject({ projectId: 'project_binary', messages: { length: 3 } });
  expect(app.text('#mlm-assistant-panel .form-error')).toBe('积分不足');
  expect(app.field(QUESTION_BOX).value).toBe('封顶是多少');
  expect(app.all('.mlm-assistant-message')).toHaveLength(2);

  restore();
  await app.fill('查询范围', 'all');
  await ask(app, '有哪些项目');
  // The wider scope names no project and sends none of the earlier messages.
  expect(lastBody(app, '/mlm-assistant')).toEqual({
    tenantId: 'tenant_demo',
    messages: [{ role: 'user', content: '有哪些项目' }],
  });
  expect(app.text()).toContain('已按问题检索相关资料');
});

test('opening a project cancels the question in flight', async () => {
  const app = await openWorkbench();
  await app.click(LAUNCHER);
  const release = app.network.hold('/mlm-assistant');
  await ask(app, '有哪些项目');
  expect(app.text()).toContain('正在查阅资料并回答…');

  await app.click(DEMO.health);
  // Released only after the project is open, so an answer that still reached the panel would show
  // in the last check.
  release();
  await app.click(LAUNCHER);
  expect(app.host.sent('cancelRequest')).toHaveLength(1);
  expect(app.has('.mlm-assistant-welcome') && !app.has('#mlm-assistant-panel .form-error')).toBe(true);
});
