/*
 * Checks the texts of a rewrite from both sides: what is sent to the chat model, what is taken
 * from its answer, and what the client writes locally. The cases share one state and build their
 * briefs through briefOf, so they differ only in purpose and references. One user prompt is
 * compared in full, while the other prompts are checked by passages, field names or paragraphs. A
 * change of wording or punctuation in the builders therefore has to be repeated here.
 */
import { expect, test } from 'vitest';
import { clip, setOf, TWO_CHARACTERS, TWO_PRODUCTS } from '../../testing/references.ts';
import { CreativeState } from '../creative-state.ts';
import type { ReferenceSet } from '../references.ts';
import type { Specialization } from '../video-parameters.ts';
import { chatAnswerText, sanitizeVideoPromptOutput } from './chat-answer.ts';
import { buildLocalVideoPromptRewrite } from './local-rewrite.ts';
import { buildVideoPromptRewriteSystemText } from './system-prompt.ts';
import { buildVideoPromptRewriteUserPrompt } from './user-prompt.ts';

/**
 * Only the duration is set; the template, ratio and resolution in the expected texts come from the
 * defaults of CreativeState. The tests share this object, so none of them should change it.
 */
const state = Object.assign(new CreativeState(), { easyVideoDurationSeconds: 8 });

/**
 * The outline has outer spaces and an inner line break on purpose. The user prompt trims only the
 * ends, while the local prompt folds the break into a space.
 */
const briefOf = (specialization: Specialization, lists: Partial<ReferenceSet>) => ({
  originalPrompt: ' 雨夜\n 街头 ',
  selected: setOf(lists),
  specialization,
});

// Compares the whole message, so blank lines and the space before 街头 count. The template text must
// stay at the left margin, since indentation would become part of the expectation.
test('the user text lists the parameters, the materials and their rules', () => {
  const text = buildVideoPromptRewriteUserPrompt(
    briefOf('product', { image: TWO_PRODUCTS, video: [clip('v.mp4')] }),
    state,
  );
  expect(text).toBe(`用户原始提示词：
雨夜
 街头

当前视频参数：
模板：都市逆袭
用途：商品专用
生成方式：参考生视频
时长：8 秒
画幅：16/9
分辨率：高清

已上传参考素材，请无感结合素材思考，并在提示词中明确标注用途：
<Picture 1>（@耳机）：a.png
<Picture 2>（@杯）：b.png
<Picture 3>（@耳机）：c.png
<Video 1>：v.mp4
商品引用规则：@耳机=参考图片 1、3（主商品），保护外形、颜色；@杯=参考图片 2，保护外形、颜色、Logo、包装文字。输出需保留 @商品名称，不得改变受保护的商品特征，也不得虚构参考图中不存在的结构、接口、Logo 或包装文字。
模式隔离规则：当前是商品专用。只允许引用本次商品素材（@耳机、@杯）；禁止引用人物昵称、人物身份映射或任何人物专用素材。

请直接输出一条可用的视频生成提示词，覆盖用户原提示词。`);
});

// The first case pins two absences: no picture rule between the two lines, and no parentheses
// after 人物素材. The second shows that a video is numbered 1 although two pictures precede it.
test.each([
  [{}, '当前没有上传参考素材。\n模式隔离规则：当前是人物专用。只允许引用本次人物素材；'],
  [
    { image: TWO_CHARACTERS, video: [clip('v.mp4')] },
    '@人物2（对应参考图片 2）：b.png\n@视频1：v.mp4\n人物引用规则：@小雅 = 参考图片 1；@人物2 = 参考图片 2。',
  ],
])('the user text of a character video %#', (lists, passage) => {
  expect(buildVideoPromptRewriteUserPrompt(briefOf('character', lists), state)).toContain(passage);
});

// "ZH-tw" covers the lower-casing and the match by prefix, and "en-US" the fallback for a locale
// outside the table. The locale itself is printed as it was given.
test.each([
  ['ZH-tw', '简体中文'],
  ['ja', '日语'],
  ['en-US', '英语'],
])('the system text opens and closes with the language of %s', (locale, language) => {
  const paragraphs = buildVideoPromptRewriteSystemText('product', locale).split('\n\n');
  expect(paragraphs[0]).toContain(`${language}（${locale}）`);
  expect(paragraphs.at(-1)).toBe(`再次确认：${paragraphs[0]}`);
});

// Runs extraction and cleaning together. An empty message content gives way to delta, a label is
// found only once the fence around it is gone, and a label alone leaves an empty prompt. An
// unclosed fence stays, and so does the word directly after a closing one.
test.each([
  [{ choices: [{ message: { content: '' }, delta: { content: '```text\n提示词： 镜头\n```' } }] }, '镜头'],
  [{ output_text: 'SEEDANCE 2.0 Mini 生成图片', content: '不读' }, '视频生成模型 Mini 生成视频'],
  [{ content: '输出：' }, ''],
  [{ content: '未闭合 ```js' }, '未闭合 ```js'],
  [{ content: '```text\n镜头\n```Logo 定格' }, '镜头\nLogo 定格'],
])('takes the prompt from %j', (body, prompt) => {
  expect(sanitizeVideoPromptOutput(chatAnswerText(body))).toBe(prompt);
});

// The count walks through the modes: none is text, one or two are image, three is reference.
test.each([
  [0, ['integrated_multimodal_description'], '围绕“雨夜 街头”创作一支 8 秒，16/9 画幅，高清分辨率 的商品视频。开场'],
  [1, ['For', 'integrated_multimodal_description'], '<Picture 1> (from [Shot 1]) is fully referenced.'],
  [2, ['For', 'integrated_multimodal_description'], 'at 8.00 seconds <Picture 2> is fully referenced.'],
  [
    3,
    ['subject_definitions', 'summary', 'retention_analysis', 'detailed_description'],
    '商品映射为：@耳机=<Picture 1>、<Picture 3>（保护外形、颜色，主商品）；@杯=<Picture 2>（保护外形、颜色、Logo、包装文字）。',
  ],
])('the local product prompt for %d pictures', (count, openings, passage) => {
  const prompt = buildLocalVideoPromptRewrite(briefOf('product', { image: TWO_PRODUCTS.slice(0, count) }), state);
  // Takes the leading ASCII word of each blank-line section: the field name, or "For" where an
  // English alignment sentence stands first. This checks the order of the sections as well as
  // their presence.
  const firstWords = prompt.split('\n\n').map((section) => /^\w+/.exec(section)?.[0]);
  expect(firstWords).toEqual([...openings, 'overall_soundscape', 'non_diegetic_music']);
  expect(prompt).toContain(passage);
});

// Covers no references, pictures alone and a video alone; the last two show the filler word for
// the list that is empty.
test.each([
  [{}, '的人物视频。不依赖参考素材，创建无法识别为任何真实人物的原创角色与场景。 开场'],
  [{ image: TWO_CHARACTERS }, '人物身份映射为 @小雅（参考图片 1）、@人物2（参考图片 2）；参考 无其他素材 补充'],
  [{ video: [clip('v.mp4')] }, '人物身份映射为 无；参考 @视频1（v.mp4） 补充'],
])('the local character prompt %#', (lists, passage) => {
  expect(buildLocalVideoPromptRewrite(briefOf('character', lists), state)).toContain(passage);
});
