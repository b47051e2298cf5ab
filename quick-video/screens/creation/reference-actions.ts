/** What the upload cards and the controls on the reference cards do. */
import { creative } from '../../domain/creative-state.ts';
import { removeMention, replaceMention } from '../../domain/mentions.ts';
import {
  checkNewName,
  removeProduct,
  removeReferences,
  setPrimaryProduct,
  toggleProtection,
} from '../../domain/reference-edits.ts';
import {
  pictureUploadRefusal,
  uploadPictures,
  uploadProductViews,
  uploadVideos,
} from '../../domain/reference-uploads.ts';
import {
  getCharacterNickname,
  getProductGroups,
  getSubjectNames,
  type Product,
  type ReferenceAsset,
} from '../../domain/references.ts';
import { COMMIT_EVENTS, delegate } from '../elements.ts';
import { showToast } from '../toast.ts';
import type { CreativeForm } from './creative-form.ts';

/**
 * Refreshes the form even without news, so a silent result still leaves the page in step with the
 * state.
 */
function finishChange(form: CreativeForm, news: string | undefined): void {
  form.referencesChanged();
  if (news) showToast(news);
}

/** The input is emptied, so that picking the same files again is a change too. */
function takeFiles(input: HTMLInputElement): File[] {
  // Copied into an array first, because emptying the input also empties its own file list.
  const files = [...(input.files ?? [])];
  input.value = '';
  return files;
}

/** Runs before the subject is removed, while its name still counts among the known ones. */
function dropMentions(form: CreativeForm, name: string): void {
  form.outline.edit((outline) => removeMention(outline, `@${name}`, form.knownMentions));
}

/** Checks what was typed into a name field and carries it into the outline. Answers the new name, if there is one. */
function commitName(form: CreativeForm, field: HTMLInputElement, oldName: string): string | undefined {
  // A field may report more than once that it was left, and a name that is set is not cleaned again.
  if (field.value === oldName) return undefined;
  // The purpose decides both which names are already taken and which naming rules apply.
  const specialization = creative.easyVideoSpecialization;
  // The subject's own name is left out, or it would clash with itself.
  const otherNames = getSubjectNames(form.selected.image, specialization).filter((name) => name !== oldName);
  const checked = checkNewName(specialization, field.value, otherNames);
  // A refused entry falls back to the old name, and an accepted one shows its checked form, so the
  // field never keeps text that was not taken over.
  field.value = 'refusal' in checked ? oldName : checked.name;
  if ('refusal' in checked) {
    showToast(checked.refusal);
    return undefined;
  }
  // The check may turn the entry back into the old name, in which case neither the outline nor the
  // pictures need a change.
  if (checked.name === oldName) return undefined;
  // Happens while the subject still bears the old name; the caller stores the new one only after
  // this returns. Setting it earlier would take the old mention out of the known ones before it is
  // replaced.
  form.outline.edit((outline) => replaceMention(outline, `@${oldName}`, `@${checked.name}`, form.knownMentions));
  return checked.name;
}

function commitProductName(form: CreativeForm, field: HTMLInputElement, product: Product): string | undefined {
  const name = commitName(form, field, product.name);
  if (!name) return undefined;
  // The name is stored on the pictures, so each picture of the product has to receive it.
  for (const picture of product.items) picture.productName = name;
  return `商品名称已改为“${name}”。`;
}

/**
 * Takes the old nickname separately, because the one on display is worked out from the picture and
 * its position and need not be stored on the picture.
 */
function commitCharacterNickname(
  form: CreativeForm,
  field: HTMLInputElement,
  picture: ReferenceAsset,
  oldNickname: string,
): string | undefined {
  const nickname = commitName(form, field, oldNickname);
  if (!nickname) return undefined;
  picture.nickname = nickname;
  return `人物昵称已改为“${nickname}”。`;
}

function bindUploads(form: CreativeForm): void {
  delegate<HTMLInputElement>(form.root, 'change', 'data-creative-upload', (kind, input) => {
    // The files are taken before any refusal, so the input is empty again even when the pictures
    // are turned down.
    const files = takeFiles(input);
    if (kind === 'video') return finishChange(form, uploadVideos(form.selected, files));

    // Refused pictures change nothing, so only a toast is shown and the form is not refreshed.
    const refusal = pictureUploadRefusal(form.selected, creative.easyVideoSpecialization);
    if (refusal) showToast(refusal);
    else finishChange(form, uploadPictures(form.selected, creative.easyVideoSpecialization, files));
  });
}

function bindProductCards(form: CreativeForm): void {
  /** `change` answers with its news, or with nothing when it has changed nothing. */
  function onProduct<Control extends HTMLElement>(
    types: string | string[],
    hook: string,
    change: (product: Product, control: Control) => string | undefined,
  ): void {
    delegate<Control>(form.root, types, hook, (productId, control) => {
      // The product is looked up afresh for every event, so a handler works with the current name
      // and pictures. An id that no longer exists does nothing.
      const product = getProductGroups(form.selected.image).find(({ id }) => id === productId);
      const news = product && change(product, control);
      // Without news there is no refresh. A second commit event for the same rename ends here,
      // since the field by then equals the product's name.
      if (news) finishChange(form, news);
    });
  }

  onProduct('click', 'data-remove-product', (product) => {
    // The mentions go first, then the product. The news can still use the name, as the product
    // object is already in hand.
    dropMentions(form, product.name);
    removeProduct(form.selected, product);
    return `已删除商品“${product.name}”及大纲中的引用。`;
  });
  onProduct('click', 'data-primary-product', (product) => {
    setPrimaryProduct(form.selected, product);
    return `已将“${product.name}”设为主商品。`;
  });
  onProduct('click', 'data-product-protection', (product, toggle) => {
    // The toggle button carries the trait's text itself, which serves both as the key of the
    // protection and as the wording of the toast.
    const trait = toggle.dataset.trait ?? '';
    return toggleProtection(product, trait) ? `${trait}保护已开启。` : `${trait}保护已关闭。`;
  });
  onProduct<HTMLInputElement>('change', 'data-product-views', (product, input) =>
    uploadProductViews(form.selected, product, takeFiles(input)),
  );
  onProduct<HTMLInputElement>(COMMIT_EVENTS, 'data-product-name', (product, field) =>
    commitProductName(form, field, product),
  );
}

function bindCharacterCards(form: CreativeForm): void {
  /** `change` answers as for a product. */
  function onCharacter<Control extends HTMLElement>(
    types: string | string[],
    hook: string,
    change: (picture: ReferenceAsset, nickname: string, control: Control) => string | undefined,
  ): void {
    delegate<Control>(form.root, types, hook, (id, control) => {
      // The position is needed as well as the picture, because the nickname is derived from both.
      // An unknown id gives -1, which finds no picture, and the handler stops.
      const index = form.selected.image.findIndex(({ characterId }) => characterId === id);
      const picture = form.selected.image[index];
      const news = picture && change(picture, getCharacterNickname(picture, index), control);
      if (news) finishChange(form, news);
    });
  }

  onCharacter('click', 'data-remove-character', (picture, nickname) => {
    // Uses the nickname as displayed, since that is what the outline mentions, and runs before the
    // removal shifts the positions of later pictures.
    dropMentions(form, nickname);
    removeReferences(form.selected, [picture]);
    return `已删除人物“${nickname}”及大纲中的引用。`;
  });
  onCharacter<HTMLInputElement>(COMMIT_EVENTS, 'data-character-nickname', (picture, nickname, field) =>
    commitCharacterNickname(form, field, picture, nickname),
  );
}

/**
 * Video and audio cards are identified by their address, and the hook is put together from the
 * kind just as the card's markup does it. They have no mentions to drop from the outline.
 */
function bindMediaCards(form: CreativeForm): void {
  for (const kind of ['video', 'audio'] as const) {
    delegate(form.root, 'click', `data-remove-${kind}`, (address) => {
      const reference = form.selected[kind].find(({ url }) => url === address);
      if (!reference) return;
      removeReferences(form.selected, [reference]);
      finishChange(form, '已删除该参考素材。');
    });
  }
}

/** Enter leaves a name field, and leaving it commits. */
function bindEnterKey(form: CreativeForm): void {
  for (const hook of ['data-product-name', 'data-character-nickname']) {
    delegate(form.root, 'keydown', hook, (_subject, field, event) => {
      if ((event as KeyboardEvent).key !== 'Enter') return;
      // Keeps Enter from also submitting a surrounding form; the blur then brings about the same
      // commit as leaving the field by mouse or Tab.
      event.preventDefault();
      field.blur();
    });
  }
}

/**
 * The handlers are delegated from the form's root, so cards can be redrawn freely without binding
 * them again. Binding the same root twice would run each action twice.
 */
export function bindReferenceActions(form: CreativeForm): void {
  bindUploads(form);
  bindProductCards(form);
  bindCharacterCards(form);
  bindMediaCards(form);
  bindEnterKey(form);
}
