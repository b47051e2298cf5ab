/*
 * Shows the customer profiles with figures on how complete they are, and opens the forms for
 * editing a profile or adding a delivery address. The table follows the search and status
 * controls, while the figures cover all profiles and addresses in the store. Row buttons carry the
 * fund account, which is the key for finding the profile again. The selection left in the store
 * tells the form which record it is working on.
 */
import { html } from '#runtime/markup.ts';
import { setText } from '../../../shared/elements.ts';
import { delegateClicks } from '../../../shared/events.ts';
import { filterRows } from '../../../shared/filters.ts';
import { number } from '../../../shared/format.ts';
import { drawMetrics, pill, rowButton, twoLines } from '../../../shared/pieces.ts';
import { type Columns, drawTable } from '../../../shared/table.ts';
import { openForm, openRecordForm } from '../../forms/form-dialog.ts';
import type { AdminContext, AdminView } from '../../frame/context.ts';
import { dateTime } from '../../frame/format.ts';
import { bindFilters } from '../../frame/render.ts';
import type { State, StateRow } from '../../frame/store.ts';

type Profile = StateRow<'customerProfiles'>;

/**
 * Any status other than ACTIVE is shown as closed, and it is left out of the count of normal
 * accounts.
 */
const isOpen = (profile: Profile) => profile.profile_status === 'ACTIVE';

const COLUMNS: Columns<Profile> = {
  '资金账户 / 用户编号': (row) => twoLines(row.fund_account, row.user_id),
  // The user name stands in when no person name is recorded, so both lines then show the same
  // text.
  客户姓名: (row) => twoLines(row.person_name || row.user_name, row.user_name),
  手机号: (row) => row.mobile || '未填写',
  '脱敏证件 / 银行卡': (row) => twoLines(row.cert_no_masked || '未填写', row.bank_account_masked || '未绑定'),
  联系地址: (row) =>
    twoLines(row.region_path || '未选择地区', row.person_address || '未填写详细地址', row.person_address),
  地址簿: (row) => `${number(row.address_count)} 个`,
  '状态 / 更新时间': (row) => [
    isOpen(row) ? pill('正常', 'success') : pill('已注销', 'denied'),
    html`<small>${dateTime(row.profile_updated_at)}</small>`,
  ],
  操作: (row) => [
    rowButton('编辑资料', { 'data-edit-customer': row.fund_account }),
    rowButton('新增地址', { 'data-add-customer-address': row.fund_account }),
  ],
};

function renderMetrics({ customerProfiles: profiles, customerAddresses: addresses }: State): void {
  // The divisor is at least 1, so an empty list gives 0% instead of NaN. With 3 profiles and 2
  // mobiles, 2 / 3 * 100 rounds to 67%.
  const completeness = (count: number) => `${Math.round((count / Math.max(1, profiles.length)) * 100)}% 完整率`;
  const open = profiles.filter(isOpen).length;
  const withMobile = profiles.filter((profile) => profile.mobile).length;
  // Both the region and the street part must be filled in; one alone does not count as a contact
  // address.
  const withAddress = profiles.filter((profile) => profile.person_address && profile.region_path).length;
  // Counts distinct accounts: five addresses spread over three accounts give 3 owners.
  const owners = new Set(addresses.map((address) => address.fund_account)).size;
  drawMetrics('customer-metric-grid', [
    { label: '客户账户', value: number(profiles.length), note: `${number(open)} 个正常`, icon: '客' },
    { label: '手机完整', value: number(withMobile), note: completeness(withMobile), icon: '机' },
    { label: '联系地址', value: number(withAddress), note: completeness(withAddress), icon: '址' },
    { label: '地址簿', value: number(addresses.length), note: `${number(owners)} 个账户已维护`, icon: '簿' },
  ]);
}

function renderCustomers({ store: { state } }: AdminContext): void {
  const rows = filterRows(state.customerProfiles, {
    search: [
      'customer-search',
      (row) => [row.fund_account, row.user_id, row.user_name, row.person_name, row.mobile, row.full_address],
    ],
    selects: { 'customer-status': (row) => row.profile_status },
  });
  // Given the full state and not the filtered rows, so typing in the search leaves the figures
  // unchanged.
  renderMetrics(state);
  setText('customer-count', `${rows.length} 位客户`);
  drawTable('customer-table', { columns: COLUMNS, rows, empty: '没有匹配的客户资料' });
}

/**
 * Returns undefined when the account is no longer in the store.
 */
const findProfile = ({ store }: AdminContext, fundAccount: string) =>
  store.state.customerProfiles.find(({ fund_account }) => fund_account === fundAccount);

function openCustomerProfile(admin: AdminContext, fundAccount: string): void {
  const profile = findProfile(admin, fundAccount);
  // The profile may be undefined here; the message passed along is meant for that case.
  openRecordForm(admin, 'customerProfile', 'selectedCustomer', profile, '客户资料已变化，请刷新后重试');
}

function addDeliveryAddress(admin: AdminContext, fundAccount: string): void {
  // An address left over from an earlier edit would otherwise remain selected while a new one is
  // entered. The addresses view does the reverse and clears the customer before an edit.
  admin.store.selectedAddress = undefined;
  // Set before the form opens, so that the new address has its customer from the start.
  admin.store.selectedCustomer = findProfile(admin, fundAccount);
  openForm(admin, 'deliveryAddress');
}

export const customersView: AdminView = {
  id: 'customers',
  render: renderCustomers,
  bind(admin) {
    bindFilters(admin, ['customer-search', 'customer-status'], renderCustomers);
    delegateClicks('customer-table', {
      'data-edit-customer': (account) => openCustomerProfile(admin, account),
      'data-add-customer-address': (account) => addDeliveryAddress(admin, account),
    });
  },
};
