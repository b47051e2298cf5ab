/*
 * Checks the translation of single texts, including joined, patterned and unknown ones, and then
 * the pass over a linkedom document, both for what is there at the start and for what is inserted
 * later.
 */
import { parseHTML } from 'linkedom';
import { expect, onTestFinished, test, vi } from 'vitest';
import { toEnglish } from './english.ts';
import { observeAndTranslate } from './translation-pass.ts';

test.each([
  ['尚未同步 · 已保留本机副本', 'Not synced yet · A copy is kept on this device'],
  ['赛博科幻 · 8 秒', 'Cyber Sci-Fi · 8 s'],
  ['已切换为人物专用。', 'Switched to Character.'],
  ['已为“杯”补充 2 张参考图。', '“杯” has 2 more reference picture(s).'],
  ['用户自己的话', '用户自己的话'],
])('%s reads %s', (chinese, english) => {
  expect(toEnglish(chinese)).toBe(english);
});

test("translates a document as it changes, but not the user's own texts", async () => {
  const { document, MutationObserver } = parseHTML('<html><body><a title="下载"> 下载 </a></body></html>');
  vi.stubGlobal('MutationObserver', MutationObserver);
  onTestFinished(() => void vi.unstubAllGlobals());

  observeAndTranslate(document.body, toEnglish);
  document.body.insertAdjacentHTML('beforeend', '<b>失败</b><p translate="no">失败</p><textarea>失败</textarea>');
  // Mutation records are delivered after the current code has finished, so the inserted nodes are
  // still Chinese until this turn has passed.
  await new Promise(setImmediate);
  expect(document.body.innerHTML).toBe(
    '<a title="Download"> Download </a><b>Failed</b><p translate="no">失败</p><textarea>失败</textarea>',
  );
});
