/*
 * Opens the sheets that add, edit or delete a delivery address, and sends the outcome. For the
 * editor the region lists are loaded into the state first, then the form is drawn from them. On
 * confirming, the text fields are read back from the page while the four region codes come from
 * `state.addressRegion`. Saving and deleting both run as mutations that name `loadSettingsData` as
 * their reload.
 */
import { html, type Markup } from '#runtime/markup.ts';
import { byId, fieldValue } from '../../../shared/elements.ts';
import type { Address } from '../../answers.ts';
import { own, post } from '../../api.ts';
import { loadSettingsData } from '../../data/services.ts';
import { runMutation } from '../../frame/mutation.ts';
import { loadThenOpen, openSheet } from '../../frame/sheet.ts';
import { rows, warning } from '../../kit/blocks.ts';
import { mobileField, requireMobile, textField, tickBox } from '../../kit/fields.ts';
import { contactOf } from '../../lookups.ts';
import { state } from '../../state.ts';
import { initializeAddressRegion, regionFields } from './regions.ts';

/**
 * Ids are compared as text because callers pass a string. An undefined id matches nothing, since
 * `String` never returns undefined.
 */
const findAddress = (id?: string) => state.addresses.find((address) => String(address.id) === id);

function addressForm(edited?: Address): Markup {
  const { profile, addresses } = state;
  const contact = contactOf(edited) || profile.personName;
  return html`
    ${textField('收件人', '用于配送核验', { id: 'address-contact', maxlength: 30, value: contact })}
    ${mobileField('联系电话', 'address-phone', edited?.tel || profile.mobile)}
    ${regionFields()}
    ${textField('详细地址', '楼栋、单元和门牌号', {
      id: 'address-detail',
      maxlength: 160,
      value: edited?.address,
      placeholder: '例如：世纪大道 100 号 2 栋 301',
    })}
    ${tickBox('address-default', '设为默认收货地址', Boolean(edited?.is_default) || addresses.length === 0)}`;
}

function typedAddress() {
  const contector = fieldValue('address-contact');
  const tel = fieldValue('address-phone');
  const address = fieldValue('address-detail');
  const { province, city, county, street } = state.addressRegion;
  // Throwing here stops the save before any request is built.
  if (!contector || !address) throw new Error('收件人和详细地址不能为空');
  if (!province || !city || !county || !street) throw new Error('请选择完整的省、市、区县和街道');
  requireMobile(tel);

  const is_default = byId<HTMLInputElement>('address-default').checked ? 1 : 0;
  // The street code travels as `districty`, the same field from which the region selects are
  // filled when an address is edited.
  return { contector, tel, address, province, city, county, districty: street, is_default };
}

function saveAddress(edited?: Address): Promise<unknown> {
  const address = own({ ...typedAddress(), id: edited?.id });
  return runMutation(
    () => post(edited ? '/314053.htm' : '/314052.htm', address, { idempotent: true }),
    edited ? '收货地址已更新' : '收货地址已新增',
    { reloadOwn: loadSettingsData },
  );
}

/** Without the id of a known address it makes a new one. */
export function openAddressEditor(id?: string): Promise<void> {
  const edited = findAddress(id);
  return loadThenOpen(async () => {
    // Has to finish before `addressForm` runs, because the form draws its region options straight
    // from the state that this fills.
    await initializeAddressRegion(edited);
    return {
      kicker: '地址簿',
      title: edited ? '编辑收货地址' : '新增收货地址',
      body: addressForm(edited),
      confirm: edited ? '保存修改' : '新增地址',
      tone: 'green',
      onConfirm: () => saveAddress(edited),
    };
  });
}

export function confirmDeleteAddress(id: string): void {
  const address = findAddress(id);
  // An id that is no longer in the list opens no sheet and shows no message.
  if (!address) return;
  openSheet({
    kicker: '地址簿',
    title: '删除收货地址',
    body: html`
      ${rows([
        ['收件人', contactOf(address)],
        ['联系电话', address.tel],
        ['地址', address.all_address],
      ])}
      ${warning('删除后不能恢复；已经提交的历史提货申请不会受到影响。')}`,
    confirm: '确认删除',
    onConfirm: () =>
      runMutation(() => post('/314054.htm', own({ id }), { idempotent: true }), '收货地址已删除', {
        reloadOwn: loadSettingsData,
      }),
  });
}
