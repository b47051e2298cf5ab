/** The most that the form allows, in an engine that has 256 MiB for everything. */
import { createHash } from 'node:crypto';
import { expect, test } from 'vitest';
import type { AppDriver } from '#launcher/testing/driver.ts';
import { CHAT, file, generate, jobStatus, launchAt, SUBMIT, upload } from './steps.ts';

/**
 * Taken from the helper, so that a change to what it returns shows up here as a type error.
 */
type PickedFile = ReturnType<typeof file>;

const MIB = 1024 * 1024;
/**
 * Holds surrogate pairs, double quotes, a backslash and a line break, so that any slip in JSON
 * escaping or in the text encoding changes the prompt.
 */
const OUTLINE = '雨夜街头 🌧️ "𠮷" \\ café\n特写';

const media = (extension: string, mime: string) => (label: string, sizes: number[]) =>
  sizes.map((size, index) => {
    const name = `${label}${index}.${extension}`;
    // The fill repeats the file's own name over all its bytes, so files of equal size still differ
    // and a swapped pair fails the comparison.
    return file(name, mime, Buffer.alloc(size * MIB, name));
  });
const pictures = media('png', 'image/png');
const videos = media('mp4', 'video/mp4');

/** Compared by digest, or a failure would print it all. */
const digest = (text: string) => createHash('sha256').update(text).digest('hex');
const digestOf = ({ mime, bytes }: PickedFile) => digest(`data:${mime};base64,${bytes.toString('base64')}`);

async function expectToArrive(app: AppDriver, picked: PickedFile[]): Promise<void> {
  await generate(app, OUTLINE);
  expect(jobStatus(app)).toBe('视频生成完成');

  // The newest submission is read, because a test may call this more than once in the same app.
  const request = app.network.requests(SUBMIT).at(-1)?.json as {
    prompt: string;
    reference_images: string[];
    reference_videos: string[];
  };
  // Any demo pictures come first.
  const sent = [...request.reference_images, ...request.reference_videos].slice(-picked.length);
  // Only the end is compared, as other text may stand before the outline.
  expect(request.prompt.slice(-OUTLINE.length)).toBe(OUTLINE);
  // The order counts too: images are joined before videos, so callers have to pass their pictures
  // first.
  expect(sent.map(digest)).toEqual(picked.map(digestOf));
}

// Both splits come to 32 MiB: 8 + 24, and 23 in seven pictures + 9 in three videos.
test.each([
  ['the largest video and a picture', [8], [24]],
  ['as many files as fit', [4, 4, 4, 4, 3, 3, 1], [3, 3, 3]],
])('32 MiB as %s are rewritten from, and arrive intact twice in a row', async (_split, pictureSizes, videoSizes) => {
  const app = await launchAt('#assets');
  const [shots, clips] = [pictures('正面', pictureSizes), videos('镜头', videoSizes)];
  await app.click('删除商品 静界耳机');
  await app.click('删除商品 雾绿随行杯');
  await upload(app, '添加参考商品', ...shots);
  await upload(app, '参考视频', ...clips);
  await app.click('帮帮写提示词');
  // A single request means that the first try was answered and nothing was sent again.
  expect(app.network.requests(CHAT)).toHaveLength(1);
  expect(app.text('[data-creative-help-status]')).toBe('已重构为视频专用提示词');

  await expectToArrive(app, [...shots, ...clips]);
  // The second round shows that the first neither used up nor altered the picked files.
  await expectToArrive(app, [...shots, ...clips]);
});

test('neither replaced videos nor changes during a slow conversion use up the memory', async () => {
  const app = await launchAt('#assets');
  const [shots, clips] = [pictures('正面', [4, 4]), videos('镜头', [24])];
  await upload(app, '添加参考商品', ...shots);
  // Five clips of 24 MiB, 120 MiB in all, pass through the field before the last one. If one of
  // them stayed, it would stand between the pictures and the last clip and fail the comparison.
  for (const label of ['甲', '乙', '丙', '丁', '戊']) await upload(app, '参考视频', ...videos(label, [24]));

  const release = app.network.hold('reference-demos');
  await upload(app, '参考视频', ...clips);
  for (let toggle = 0; toggle < 6; toggle++) await app.click({ text: 'Logo', index: 0 });
  release();
  await expectToArrive(app, [...shots, ...clips]);
});
