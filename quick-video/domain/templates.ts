/** A story template is a name only; the services that receive it give it its meaning. */
export const ixuTemplates = [
  '都市逆袭',
  '战神归来',
  '赛博科幻',
  '豪门甜宠',
  '古风权谋',
  '校园青春',
  '末日重生',
  '悬疑探案',
  '霸总契约',
  '仙侠奇缘',
  '职场爽剧',
  '复仇女王',
  '机甲战争',
  '民国谍影',
  '高甜恋综',
  '家族商战',
  '医疗救援',
  '体育热血',
  '黑金奢华',
  '极简科技',
] as const;

export type IxuTemplate = (typeof ixuTemplates)[number];

export function findTemplate(name: string | null | undefined): IxuTemplate | undefined {
  return ixuTemplates.find((template) => template === name);
}
