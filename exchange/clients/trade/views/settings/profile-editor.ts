/*
 * Edits the contact details of the account's profile. The sheet is filled from `state.profile`,
 * and confirming reads the fields back from the page, checks them and posts them together with the
 * region codes still held in the state.
 */
import { html } from '#runtime/markup.ts';
import { fieldValue } from '../../../shared/elements.ts';
import { own, post } from '../../api.ts';
import { runMutation } from '../../frame/mutation.ts';
import { openSheet } from '../../frame/sheet.ts';
import { warning } from '../../kit/blocks.ts';
import { mobileField, requireMobile, textField } from '../../kit/fields.ts';
import { state } from '../../state.ts';

function saveProfile(): Promise<unknown> {
  const name = fieldValue('profile-name');
  const mobile = fieldValue('profile-mobile');
  const personAddr = fieldValue('profile-address');
  // The throw comes before the request, so an empty name or address sends nothing.
  if (!name || !personAddr) throw new Error('姓名和联系地址不能为空');
  requireMobile(mobile);

  // The editor has no region controls; the codes go back as they came.
  const { province_code, city_code, district_code, street_code } = state.profile;
  // The name is sent as `part_full_name` although the profile holds it as `personName`; the
  // address keeps one name both ways.
  const profile = { part_full_name: name, mobile, personAddr, province_code, city_code, district_code, street_code };
  return runMutation(() => post('/2001808208.htm', own(profile)), '账户资料已更新');
}

export function openProfileEditor(): void {
  const { personName, mobile, personAddr } = state.profile;
  openSheet({
    kicker: '账户资料',
    title: '编辑联系资料',
    body: html`
      ${textField('姓名', '本地实名展示名称', { id: 'profile-name', maxlength: 30, value: personName })}
      ${mobileField('手机号', 'profile-mobile', mobile)}
      ${textField('联系地址', '街道门牌信息', { id: 'profile-address', maxlength: 160, value: personAddr })}
      ${warning('仅修改本地联调数据库，不会提交真实实名认证或联系外部机构。')}`,
    confirm: '保存资料',
    tone: 'green',
    onConfirm: saveProfile,
  });
}
