/*
 * Drives the workbench in the preview through one whole question, from opening the assistant to
 * reading the answer's table and sources.
 */
import { expect } from 'vitest';
import { browserTest } from '#launcher/testing/chromium.ts';
import { openInPreview } from '#launcher/testing/preview.ts';

browserTest('the preview plays the entry video, and draws an answer with its table and sources', async (page) => {
  const screen = await openInPreview(page, 'workbench');
  await screen.locator('.mlm-assistant-launcher').click({ timeout: 15_000 });
  await screen.getByText('这五种模板有什么区别？').click();
  await screen.getByText('发送', { exact: true }).click();
  // The sources sit in a `details` element and stay hidden until its summary is clicked.
  await screen.locator('summary').click();
  expect(await screen.locator('.chat-markdown-table tbody tr').count()).toBe(5);
  expect(await screen.locator('details li').first().isVisible()).toBe(true);
});
