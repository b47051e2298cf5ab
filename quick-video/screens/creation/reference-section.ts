/** Draws the references: the upload cards, the status line, and a card for each subject and each other medium. */
import { html, type Markup } from '#runtime/markup.ts';
import { creative } from '../../domain/creative-state.ts';
import { NAME_RULES } from '../../domain/reference-edits.ts';
import {
  allReferences,
  defaultProductProtections,
  getCharacterNickname,
  getProductGroups,
  type Product,
  type ReferenceAsset,
  type ReferenceSet,
} from '../../domain/references.ts';
import { part, twoDigits } from '../elements.ts';
import { redraw } from '../redraw.ts';
import type { CreativeForm } from './creative-form.ts';
import { purposeTexts } from './purpose-texts.ts';

/**
 * These lists only filter the file dialog. Browsers let the user get past them, so they do not
 * guarantee the type of what arrives.
 */
const PICTURE_TYPES = 'image/jpeg,image/png,image/webp';
const VIDEO_TYPES = 'video/mp4,video/quicktime';
/**
 * The number of pictures a product card draws before the rest are merely counted.
 */
const SHOWN_VIEWS = 4;

/**
 * The heading, the picture card's texts and the status line are left empty for renderReferences to
 * fill, as they depend on the purpose. The value of each upload hook tells the change handler
 * which kind of files it receives.
 */
export const referencesMarkup = html`<section class="form-card">
  <h2 data-creative-reference-title></h2>
  <div class="upload-cards">
    <label class="upload-card">
      <input type="file" accept="${PICTURE_TYPES}" multiple data-creative-upload="image">
      <span class="upload-glyph" aria-hidden="true">＋</span>
      <strong data-creative-image-title></strong>
      <small class="hint" data-creative-image-help></small>
    </label>
    <label class="upload-card">
      <input type="file" accept="${VIDEO_TYPES}" multiple data-creative-upload="video">
      <span class="upload-glyph" aria-hidden="true">＋</span>
      <strong>参考视频</strong>
      <small class="hint">最多 3 部 · 合计 15 秒内</small>
    </label>
  </div>
  <p class="hint" role="status" data-creative-asset-status></p>
  <div class="reference-strip" data-creative-asset-strip></div>
</section>`;

/**
 * The hook arrives as markup because it is a complete attribute with its value, not plain text to
 * be placed inside one.
 */
function removeMark(label: string, hook: Markup): Markup {
  return html`<button class="remove-mark" type="button" aria-label="${label}" ${hook}>×</button>`;
}

/**
 * The index must be the picture's position in the whole image list. The nickname is derived from
 * it, and the action handlers derive it from the same position, so the name shown is the name they
 * look for in the outline.
 */
function characterCard(picture: ReferenceAsset, index: number): Markup {
  const { characterId: id, url } = picture;
  const name = getCharacterNickname(picture, index);
  return html`<article class="reference-card character-card" data-reference="${id}">
    ${removeMark(`删除人物 ${name}`, html`data-remove-character="${id}"`)}
    <div class="reference-pictures"><img src="${url}" alt="${name} 的人物参考图"></div>
    <div class="reference-facts">
      <div class="reference-rank"><span class="eyebrow">人物 ${twoDigits(index + 1)}</span></div>
      <label class="name-label">
        <span>人物昵称</span>
        <input class="text-field" type="text" value="${name}" maxlength="${NAME_RULES.character.maxLength}"
          aria-label="修改人物 ${index + 1} 的昵称" data-character-nickname="${id}">
      </label>
      <small class="hint">提示词引用 @${name}</small>
    </div>
  </article>`;
}

function productPictures({ name, items }: Product): Markup {
  const views = items
    .slice(0, SHOWN_VIEWS)
    .map(({ url }, index) => html`<img src="${url}" alt="${name} 参考角度 ${index + 1}">`);
  // Six pictures give four views and a "+2" mark; with four or fewer the difference is zero and
  // the mark is left out.
  const unshown = items.length - views.length;
  // The mosaic layout starts with the second picture, so a single one keeps the plain layout.
  return html`<div class="reference-pictures ${items.length > 1 && 'is-mosaic'}">
    ${views}${unshown > 0 && html`<span class="more-pictures">+${unshown}</span>`}
  </div>`;
}

/**
 * The button carries both the product's id and the trait, because the click handler needs the two
 * together to know what to toggle.
 */
function protectionToggle({ id, protections }: Product, trait: string): Markup {
  const protects = protections.includes(trait);
  return html`<button class="choice compact ${protects && 'active'}" type="button" aria-pressed="${protects}"
    data-product-protection="${id}" data-trait="${trait}">${trait}</button>`;
}

/**
 * The id is repeated on every control of the card, since each handler finds its product through
 * the hook it was triggered by. The name field holds the current name, which the commit later
 * compares with what was typed.
 */
function productCard(product: Product, index: number): Markup {
  const { id, name, primary, items } = product;
  return html`<article class="reference-card product-card ${primary && 'is-primary'}" data-reference="${id}">
    ${removeMark(`删除商品 ${name}`, html`data-remove-product="${id}"`)}
    ${productPictures(product)}
    <div class="reference-facts">
      <div class="reference-rank">
        <span class="eyebrow">商品 ${twoDigits(index + 1)}</span>
        <button class="primary-mark" type="button" aria-pressed="${primary}"
          data-primary-product="${id}">${primary ? '主商品' : '设为主商品'}</button>
      </div>
      <label class="name-label">
        <span>商品名称</span>
        <input class="text-field" type="text" value="${name}" maxlength="${NAME_RULES.product.maxLength}"
          aria-label="修改商品 ${index + 1} 的名称" data-product-name="${id}">
      </label>
    </div>
    <div class="product-options">
      <small class="hint">提示词引用 @${name} · ${items.length} 张参考图</small>
      <div class="protections">${defaultProductProtections.map((trait) => protectionToggle(product, trait))}</div>
      <label class="add-views">
        <input type="file" accept="${PICTURE_TYPES}" multiple data-product-views="${id}">
        <span>＋ 补充商品角度</span>
      </label>
    </div>
  </article>`;
}

/**
 * Media have no id of their own here, so the address identifies the card and is what its remove
 * button hands to the handler. The type becomes part of that hook's name, giving data-remove-video
 * or data-remove-audio.
 */
function mediaCard({ type, name, url }: ReferenceAsset): Markup {
  return html`<article class="reference-card media-card" data-reference="${url}">
    ${removeMark(`删除${name}`, html`data-remove-${type}="${url}"`)}
    <span class="media-kind">${type === 'video' ? 'Video' : 'Audio'}</span>
    <strong class="media-name" translate="no">${name}</strong>
  </article>`;
}

/**
 * Joins only the parts that apply. Two products with five pictures and one video give the product
 * and picture counts, the video count and the advice on mentions, with no word about audio. With
 * no references at all, the purpose's own empty text is used.
 */
function statusLine(set: ReferenceSet): string {
  const { image, video, audio } = set;
  if (allReferences(set).length === 0) return purposeTexts().noReferences;

  // For characters one picture is one person, so a single count is enough. Products may have
  // several pictures each, so groups and pictures are counted separately.
  const subjects =
    creative.easyVideoSpecialization === 'character'
      ? `人物 ${image.length} 位`
      : `商品 ${getProductGroups(image).length} 件 · 图片 ${image.length} 张`;
  // A part that does not apply is false and is filtered out before joining, which avoids stray
  // separators. The mention advice depends on pictures, because videos and audio are not offered
  // as mentions.
  const phrases = [
    image.length > 0 && subjects,
    video.length > 0 && `视频 ${video.length} 部`,
    audio.length > 0 && `音频 ${audio.length} 段`,
    image.length > 0 && purposeTexts().mentionAdvice,
  ];
  return phrases.filter(Boolean).join(' · ');
}

/**
 * Draws everything from the state and keeps nothing between calls, so it has to run again after
 * each change to the references or the purpose. Redrawing the strip also brings name fields back
 * to the stored names.
 */
export function renderReferences({ root, selected }: CreativeForm): void {
  const { referencesTitle, uploadTitle, uploadHelp } = purposeTexts();
  part(root, '[data-creative-reference-title]').textContent = referencesTitle;
  part(root, '[data-creative-image-title]').textContent = uploadTitle;
  part(root, '[data-creative-image-help]').textContent = uploadHelp;
  part(root, '[data-creative-asset-status]').textContent = statusLine(selected);

  const { image, video, audio } = selected;
  // Characters get a card for each picture, products a card for each group of pictures.
  const subjects =
    creative.easyVideoSpecialization === 'character'
      ? image.map(characterCard)
      : getProductGroups(image).map(productCard);
  // Subjects come first, then videos, then audio. Empty lists add nothing, so the strip is simply
  // empty when there are no references.
  redraw(part(root, '[data-creative-asset-strip]'), [subjects, video.map(mediaCard), audio.map(mediaCard)]);
}
