/*
 * Holds the wording of the reference and outline cards for each purpose and picks the set for the
 * purpose that is current at the time of the call, so callers must ask again after a switch.
 */
import { creative } from '../../domain/creative-state.ts';

/**
 * The keys are the values of the purpose state, and both sets need the same fields.
 */
const PURPOSE_TEXTS = {
  product: {
    referencesTitle: '商品与镜头参考',
    uploadTitle: '添加参考商品',
    uploadHelp: '每次上传创建 1 件商品 · 最多 3 件 / 9 张',
    noReferences: '尚未添加商品',
    mentionAdvice: '可在大纲中使用 @商品名 引用',
    mentionsLabel: '快速引用商品',
    mentionsHint: '上传商品后，可以用 @商品名称 指定镜头主体',
  },
  character: {
    referencesTitle: '人物与动作参考',
    uploadTitle: '添加参考人物',
    uploadHelp: '每张图片创建 1 位人物 · 最多 3 位',
    noReferences: '尚未添加人物',
    mentionAdvice: '可在大纲中使用 @昵称 引用',
    mentionsLabel: '快速引用人物',
    mentionsHint: '上传人物后，可以用 @人物昵称 指定谁出现在画面中',
  },
};

/** The form's wording for the current purpose. */
export function purposeTexts() {
  return PURPOSE_TEXTS[creative.easyVideoSpecialization];
}
