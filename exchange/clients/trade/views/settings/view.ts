/*
 * Draws the account settings page from the state: identity, font size, personal details and the
 * address book. Nothing here changes anything; the buttons carry data attributes that name the
 * action and, where one is needed, the address id or the font size.
 */
import { html, type Markup } from '#runtime/markup.ts';
import { FONT_SIZE_LABELS, type FontSize } from '../../../shared/font-size.ts';
import type { Address } from '../../answers.ts';
import { cancelButton, cardsOr, emptyState, rows, sectionHeading } from '../../kit/blocks.ts';
import { servicePage } from '../../kit/shell.ts';
import { contactOf } from '../../lookups.ts';
import { state } from '../../state.ts';
import { identityRow } from '../profile/identity.ts';

/**
 * The order here is the order of the buttons. The percentages are only text on them; what a button
 * passes on is the size name.
 */
const FONT_SCALES: [FontSize, string][] = [
  ['standard', '100%'],
  ['comfortable', '115%'],
  ['large', '130%'],
];

function fontSizeCard(): Markup {
  const options = FONT_SCALES.map(([size, scale]) => {
    // The chosen size is marked twice, by the `active` class for the eye and by `aria-pressed` for
    // assistive technology, where it is written out as 'true' or 'false'.
    const isChosen = size === state.fontSize;
    return html`
      <button class="${isChosen ? 'active' : ''}" data-font-size-option="${size}" aria-pressed="${isChosen}">
        <strong>${FONT_SIZE_LABELS[size]}</strong><small class="count">${scale}</small>
      </button>`;
  });
  return html`
    <section class="card">
      <header class="list-row">
        <div><strong>字体大小</strong><small>调整后同时应用于用户端、团队长端和管理后台</small></div>
        <span class="status-chip">${FONT_SIZE_LABELS[state.fontSize]}</span>
      </header>
      <div class="tabs">${options}</div>
    </section>`;
}

function details(): Markup {
  // The certificate number may sit under either spelling; `certNo` wins when both are filled.
  const { certNo, cert_no, full_address } = state.profile;
  return rows([
    ['实名认证', '已完成'],
    ['证件号码', certNo || cert_no || '未录入'],
    ['联系地址', full_address || '未填写'],
  ]);
}

/**
 * The full `all_address` is preferred. When it is empty the line is put together from
 * `region_path` and `address`, joined without a space.
 */
function addressCard(address: Address): Markup {
  return html`
    <article class="card address-card">
      <header class="list-row">
        <div><strong>${contactOf(address)}</strong><small>${address.tel}</small></div>
        ${address.is_default !== 0 && html`<span class="status-chip done">默认</span>`}
        <button class="small-button" data-edit-address="${address.id}">编辑</button>
      </header>
      <p>${address.all_address || address.region_path + address.address}</p>
      <footer class="card-footer">
        <small>${address.region_path || '本地测试地区'}</small>
        ${cancelButton('data-delete-address', address.id, '删除')}
      </footer>
    </article>`;
}

export function renderSettings(): Markup {
  // Built first because the heading below needs the count as well as the cards.
  const cards = state.addresses.map(addressCard);
  const edit = html`<button class="small-button" data-edit-profile>编辑</button>`;
  const add = html`<button class="small-button" data-add-address>新增地址</button>`;
  const content = html`
    <section class="card">${identityRow(edit, state.account)}</section>
    ${fontSizeCard()}
    <section class="card">${details()}</section>
    ${sectionHeading('收货地址', `${cards.length} 个地址，配送提货时可直接选择`, add)}
    ${cardsOr(cards, emptyState('址', '尚未保存收货地址', '新增地址后可用于配送提货'))}`;
  return servicePage('账户资料', content, 'profile');
}
