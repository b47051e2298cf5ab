/*
 * Lists customers' delivery addresses with a search and an account filter, and lets an admin edit
 * or delete one. Both buttons carry the address id, and both actions look the row up in the store
 * again when clicked. Editing goes through the deliveryAddress form, which the customers view also
 * opens for new addresses, while deleting asks for confirmation first.
 */
import { setText } from '../../../shared/elements.ts';
import { delegateClicks } from '../../../shared/events.ts';
import { filterRows } from '../../../shared/filters.ts';
import { longText, pill, rowButton, twoLines } from '../../../shared/pieces.ts';
import { refillSelect } from '../../../shared/select.ts';
import { type Columns, drawTable } from '../../../shared/table.ts';
import { openRecordForm } from '../../forms/form-dialog.ts';
import { api } from '../../frame/api.ts';
import { confirmedCommand } from '../../frame/commands.ts';
import type { ConfirmationRequest } from '../../frame/confirmation.ts';
import type { AdminContext, AdminView } from '../../frame/context.ts';
import { dateTime } from '../../frame/format.ts';
import { accountCell, accountFilterChoices } from '../../frame/records.ts';
import { bindFilters } from '../../frame/render.ts';
import type { StateRow } from '../../frame/store.ts';
import { toastError } from '../../frame/toast.ts';

/**
 * Shared by edit and delete, as either click can name an address that has left the store since the
 * table was drawn.
 */
const ADDRESS_GONE = '收货地址已变化，请刷新后重试';

const COLUMNS: Columns<StateRow<'customerAddresses'>> = {
  账户: accountCell,
  '收件人 / 电话': (row) => twoLines(row.contactor, row.tel),
  省市区街道: (row) => row.region_path || '—',
  详细地址: (row) => longText(row.address),
  默认: (row) => (row.is_default ? pill('默认', 'success') : pill('普通')),
  更新时间: (row) => dateTime(row.updated_at),
  操作: (row) => [
    rowButton('编辑', { 'data-edit-customer-address': row.id }),
    rowButton('删除', { 'data-delete-customer-address': row.id }, 'danger'),
  ],
};

function renderAddresses({ store }: AdminContext): void {
  // Refilled on every draw, before the rows are filtered by this same select, so its choices
  // follow the accounts in the store.
  refillSelect('customer-address-account', accountFilterChoices(store));
  const rows = filterRows(store.state.customerAddresses, {
    search: [
      'customer-address-search',
      (row) => [row.fund_account, row.user_name, row.contactor, row.tel, row.all_address],
    ],
    selects: { 'customer-address-account': (row) => row.fund_account },
  });
  setText('customer-address-count', `${rows.length} 个地址`);
  drawTable('customer-address-table', { columns: COLUMNS, rows, empty: '没有匹配的收货地址' });
}

/**
 * The id comes from a data attribute as text, hence the conversion; an unknown id gives undefined,
 * which both callers provide for.
 */
const findAddress = ({ store }: AdminContext, id: string) =>
  store.state.customerAddresses.find((address) => address.id === Number(id));

function openDeliveryAddress(admin: AdminContext, id: string): void {
  // The customers view sets selectedCustomer when it opens this form for a new address. Clearing
  // it keeps that customer from lingering while an existing address is edited.
  admin.store.selectedCustomer = undefined;
  openRecordForm(admin, 'deliveryAddress', 'selectedAddress', findAddress(admin, id), ADDRESS_GONE);
}

function deleteDeliveryAddress(admin: AdminContext, id: string): void {
  const address = findAddress(admin, id);
  // Checked before the confirmation is built, because its fields are read from the address.
  if (!address) {
    toastError(ADDRESS_GONE);
    return;
  }

  // Shows the contact, account, phone and full address, so that the admin can tell apart several
  // addresses of one account.
  const confirmation: ConfirmationRequest = {
    kicker: 'ADDRESS REMOVAL',
    title: '删除收货地址',
    summary: '请确认该地址已不再用于提货配送。',
    objects: [
      ['联系人', address.contactor],
      ['资金账户', address.fund_account],
      ['联系电话', address.tel],
      ['收货地址', address.all_address],
    ],
    impact: '删除后不能从管理端恢复；既有提货单中的地址快照不受影响。',
    tone: 'danger',
    confirmLabel: '确认删除',
  };
  // The delete call sits in the callback handed over with the confirmation, and the text it
  // returns reports the success. The id is taken from the row found above, the same one whose
  // details are shown.
  confirmedCommand(admin, confirmation, async () => {
    await api(admin, 'DELETE /api/admin/customer-addresses/:id', { params: [address.id] });
    return '收货地址已删除';
  });
}

export const addressesView: AdminView = {
  id: 'customers',
  render: renderAddresses,
  bind(admin) {
    bindFilters(admin, ['customer-address-search', 'customer-address-account'], renderAddresses);
    delegateClicks('customer-address-table', {
      'data-edit-customer-address': (id) => openDeliveryAddress(admin, id),
      'data-delete-customer-address': (id) => deleteDeliveryAddress(admin, id),
    });
  },
};
