/*
 * Turns the client's Chinese texts into English, looking up the whole text first and then each
 * piece between separators, in the table or else by the patterns. A piece that nothing matches
 * stays as it is, so a text can come out partly translated.
 */
import { translations } from './translations.ts';

const SEPARATOR = ' · ';

/** Texts that are put together at run time. Each "{}" stands for a part, which keeps its place in the order. */
const PATTERNS: [chinese: string, english: string][] = [
  ['已选择 IXU 模板：{}', 'IXU template selected: {}'],
  ['已切换为{}。', 'Switched to {}.'],
  ['画幅已选择：{}', 'Aspect ratio selected: {}'],
  ['分辨率已选择：{}', 'Resolution selected: {}'],
  ['已为“{}”补充 {} 张参考图。', '“{}” has {} more reference picture(s).'],
  ['已删除商品“{}”及大纲中的引用。', 'Removed the product “{}” and its mentions.'],
  ['已删除人物“{}”及大纲中的引用。', 'Removed the character “{}” and their mentions.'],
  ['已将“{}”设为主商品。', '“{}” is now the main product.'],
  ['{}保护已开启。', '{} protection is on.'],
  ['{}保护已关闭。', '{} protection is off.'],
  ['人物昵称已改为“{}”。', 'Nickname changed to “{}”.'],
  ['商品名称已改为“{}”。', 'Product name changed to “{}”.'],
  ['已在大纲中引用 {}。', 'Mentioned {} in the outline.'],
  ['默认参考图片读取失败：{}', 'Could not read the sample picture: {}'],
  ['视频生成提交失败：{}', 'Could not submit the video: {}'],
  ['状态查询暂时不可用（{}）', 'Status is unavailable for now ({})'],
  ['网络波动，正在自动重试（{}）', 'Network trouble, retrying ({})'],
  ['任务号：{}', 'Task: {}'],
  ['修改人物 {} 的昵称', 'Edit the nickname of character {}'],
  ['修改商品 {} 的名称', 'Edit the name of product {}'],
  ['删除人物 {}', 'Remove character {}'],
  ['删除商品 {}', 'Remove product {}'],
  ['删除{}', 'Remove {}'],
  ['插入 {}', 'Insert {}'],
  ['提示词引用 {}', 'Mention as {}'],
  ['{} 的人物参考图', 'Reference picture of {}'],
  ['{} 参考角度 {}', '{}, view {}'],
  ['{} 张参考图', '{} picture(s)'],
  ['人物 {} 位', '{} character(s)'],
  ['商品 {} 件', '{} product(s)'],
  ['图片 {} 张', '{} picture(s)'],
  ['视频 {} 部', '{} video(s)'],
  ['音频 {} 段', '{} audio clip(s)'],
  ['人物 {}', 'Character {}'],
  ['商品 {}', 'Product {}'],
  ['{} 秒', '{} s'],
];

const fixedText = (text: string) => translations.get(text) ?? text;

/**
 * The first match wins, so a narrow pattern has to stand before a wider one: "删除人物 杯" also fits
 * "删除{}", which would take "人物 杯" as its part.
 */
function patternText(text: string): string {
  for (const [chinese, english] of PATTERNS) {
    // The pattern goes into the expression unescaped, so its fixed text must hold no characters
    // special to regular expressions. A part needs at least one character and cannot span a line
    // break.
    const parts = new RegExp(`^${chinese.replaceAll('{}', '(.+)')}$`).exec(text)?.slice(1);
    // Parts are used up from left to right. The callback also keeps a "$" in a user's text from
    // being read as a replacement code.
    if (parts) return english.replaceAll('{}', () => fixedText(parts.shift() ?? ''));
  }
  return text;
}

/** A text that is not the client's own comes back unchanged. */
export function toEnglish(text: string): string {
  const translatePart = (part: string) => translations.get(part) ?? patternText(part);
  return translations.get(text) ?? text.split(SEPARATOR).map(translatePart).join(SEPARATOR);
}
