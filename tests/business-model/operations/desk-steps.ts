import { expect } from 'vitest';
import type { AppDriver } from '#launcher/testing/driver.ts';
import { API_ROOT, clickInTurn, continueAs } from '../steps.ts';

export const MARCH = { periodStart: '2026-03-01T00:00:00.000Z', periodEnd: '2026-04-01T00:00:00.000Z' };

export const anId = (prefix: string) => expect.stringMatching(new RegExp(`^${prefix}_\\d+$`));
export const justNow = expect.stringMatching(/^2026-03-11T02:/);

/** Answers the reads of one path in the server's place. */
export function serve(app: AppDriver, path: string, data: unknown): () => void {
  return app.network.intercept(new RegExp(`^GET .*${API_ROOT}${path}\\?`), () => Response.json({ data }));
}

/** The text of the message line. */
export const message = (app: AppDriver) => app.text('[role=alert], [role=status]');

/** Presses a button of the page and expects it to report `outcome`. */
export async function perform(app: AppDriver, button: string, outcome: string): Promise<void> {
  await clickInTurn(app, { css: 'button', text: button, within: '.runtime-main' });
  expect(message(app)).toBe(outcome);
}

/** The labels of the page's buttons, without the back office's own. */
export const buttons = (app: AppDriver) => app.texts('.runtime-main > :not(.preview-bar) button');

export const rows = (app: AppDriver) =>
  app.all('tbody tr').map((row) => [...row.children].map((cell) => cell.textContent));

/** The last command went to `path` (ids written as "*") with the project's scope and exactly `fields`, in that order. */
export function expectSent(app: AppDriver, path: string, fields: object = {}): void {
  const request = app.network.requests('POST').at(-1);
  const body = { tenantId: 'tenant_demo', projectId: expect.stringMatching(/^project_/), ...fields };
  expect(request?.url.split(API_ROOT)[1]?.replace(/[a-z]+_\d+/, '*')).toBe(path);
  expect(request?.json).toEqual(body);
  expect(Object.keys(Object(request?.json))).toEqual(Object.keys(body));
}

/** Takes a simulated plan through both reviews, each by its own person, and activates it as the administrator. */
export async function approveAndActivate(app: AppDriver, project: string, activated: string): Promise<void> {
  await perform(app, '提交审批', '已提交双审批');
  await perform(app, '财务通过', '财务审批完成');
  expect(buttons(app)).toEqual(['创建版本', '合规通过']);
  await perform(app, '合规通过', '财务与合规审批必须由不同成员完成');
  await continueAs(app, 'user-chen', project, '制度版本');
  await perform(app, '合规通过', '合规审批完成');
  expect(buttons(app)).toEqual([]);
  await continueAs(app, 'user-lin', project, '制度版本');
  await perform(app, '激活制度', activated);
}
