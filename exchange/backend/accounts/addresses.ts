/*
 * Stores the delivery addresses of accounts and returns them with region names and the owner's
 * name. Input passes through one table of aliases, is merged over the stored row and validated,
 * and then written in a transaction. Adding or updating a default first clears the account's other
 * defaults, and deleting one hands the flag on. Reads by id go through `storedAddress`, which also
 * checks ownership.
 */
import { Filter } from '../db/filter.ts';
import { execute, insertRow, queryList, queryNumber, queryOne, updateRows } from '../db/query.ts';
import type { CustomerAddressRow } from '../db/schema/accounts.ts';
import { inTransaction } from '../db/transaction.ts';
import type { ExchangeContext, Input } from '../domain/context.ts';
import { nowIso } from '../domain/dates.ts';
import { invariant } from '../domain/errors.ts';
import { booleanFlag, isBlank, textField, toFlag } from '../domain/input.ts';
import { type PageInput, readPage } from '../domain/paging.ts';
import { resolvedAccount, resolveFundAccount } from './accounts.ts';
import { type AliasedInput, isMobileNumber, readAliases, readRegionCodes } from './customer-fields.ts';
import { regionNames } from './regions.ts';

/**
 * For each field the first alias that is neither null nor undefined is taken. An empty text counts
 * as a value: `{ contactor: '', contector: '张三' }` yields the empty one, and a null `contactor`
 * would yield 张三.
 */
const FIELD_NAMES = {
  account: ['fundAccount', 'fund_account', 'stock_account', 'userId', 'user_id'],
  contactor: ['contactor', 'contector'],
  tel: ['tel', 'mobile'],
  province: ['provinceCode', 'province'],
  city: ['cityCode', 'city'],
  county: ['countyCode', 'county'],
  street: ['districtCode', 'districty'],
  isDefault: ['isDefault', 'is_default'],
} as const;

type AddressInput = AliasedInput<typeof FIELD_NAMES> & Input<'id' | 'address'>;
type DeliveryAddressView = ReturnType<typeof publicDeliveryAddress>;

interface NamedAddressRow extends CustomerAddressRow {
  user_name: string;
}

const MAX_ADDRESSES = 20;

/**
 * The inner join supplies `user_name`, so an address is found only while its account exists.
 */
const SELECT_ADDRESSES = `
  SELECT saved.*, accounts.user_name FROM customer_addresses saved JOIN accounts USING (fund_account)`;

/** The misspelt `contector` and `districty` are what the legacy pages read. */
function publicDeliveryAddress(row: NamedAddressRow) {
  // The names are spread last and include `region_path`, which goes straight in front of the
  // address text: 杭州市 and 1 号 give 杭州市1 号.
  const names = regionNames(row);
  return {
    ...row,
    contector: row.contactor,
    province: row.province_code,
    city: row.city_code,
    county: row.county_code,
    districty: row.district_code,
    ...names,
    all_address: names.region_path + row.address,
  };
}

/** When an owner is named, another account's address is refused like a missing one. */
function storedAddress(exchange: ExchangeContext, addressId: unknown, owner?: unknown): NamedAddressRow {
  // Ids may come as text: '2' becomes 2. An empty text or null becomes 0 and an absent id NaN, and
  // both are refused, as is 1.5.
  const id = Number(addressId);
  invariant(Number.isSafeInteger(id) && id > 0, 'INVALID_ADDRESS_ID', '收货地址编号无效');
  const row = queryOne<NamedAddressRow>(exchange.db, `${SELECT_ADDRESSES} WHERE id = ?`, id);
  // The owner may be given as a platform user id, so it is resolved before the comparison.
  const found = row && (owner === undefined || row.fund_account === resolveFundAccount(exchange, owner));
  invariant(found, 'ADDRESS_NOT_FOUND', `收货地址 ${id} 不存在`, 404);
  return row;
}

/**
 * Fields missing from the input fall back to `current`, and the checks run on the merged result.
 * When adding, `current` holds only the default flag, so contact, phone and address must come from
 * the input.
 */
function readAddress(input: AddressInput, current: Partial<CustomerAddressRow>) {
  const fields = readAliases(FIELD_NAMES, input);
  const contactor = textField(fields.contactor, current.contactor, 120);
  const tel = textField(fields.tel, current.tel, 20);
  const address = textField(input.address, current.address, 500);
  invariant(contactor, 'MISSING_CONTACTOR', '收件人不能为空');
  invariant(isMobileNumber(tel), 'INVALID_MOBILE', '联系电话必须为 11 位中国大陆测试号码');
  invariant(address, 'MISSING_ADDRESS', '收件地址不能为空');
  return {
    contactor,
    tel,
    ...readRegionCodes(fields, current),
    address,
    is_default: toFlag(booleanFlag(fields.isDefault, Boolean(current.is_default))),
    updated_at: nowIso(),
  };
}

const namedAccount = (input: AddressInput) => readAliases(FIELD_NAMES, input).account;

/**
 * Must run before the new default is written, or it would clear that one too. It stamps all
 * addresses of the account, not just the former default.
 */
function clearDefault({ db }: ExchangeContext, fundAccount: string, now: string): void {
  const changes = { is_default: 0, updated_at: now };
  updateRows<CustomerAddressRow>(db, 'customer_addresses', changes, { fund_account: fundAccount });
}

export function listDeliveryAddresses(
  exchange: ExchangeContext,
  input: PageInput & Input<'fundAccount' | 'query'> = {},
): DeliveryAddressView[] {
  // Groups by account with the default first; the id comes last so that rows with equal times keep
  // a fixed order between pages.
  return queryList<NamedAddressRow>(exchange.db, {
    select: SELECT_ADDRESSES,
    filter: new Filter()
      .when(input.fundAccount, 'saved.fund_account = ?', resolveFundAccount(exchange, input.fundAccount))
      .search(['saved.fund_account', 'contactor', 'tel', 'address'], input.query),
    orderBy: 'saved.fund_account, is_default DESC, updated_at DESC, id DESC',
    page: readPage(input, 1000, 2000),
  }).map(publicDeliveryAddress);
}

/** An account's first address becomes its default unless the input says otherwise. */
export function addDeliveryAddress(exchange: ExchangeContext, input: AddressInput): DeliveryAddressView {
  const { db } = exchange;
  const { fund_account } = resolvedAccount(exchange, namedAccount(input));
  const count = queryNumber(db, 'SELECT COUNT(*) FROM customer_addresses WHERE fund_account = ?', fund_account);
  // The flag counts as the current value, so an explicit `isDefault` in the input still overrides
  // it. Invalid fields are reported before the limit.
  const columns = readAddress(input, { is_default: toFlag(count === 0) });
  // With 19 saved the new one is accepted as the 20th; with 20 saved it is refused.
  invariant(count < MAX_ADDRESSES, 'ADDRESS_LIMIT_EXCEEDED', '每个账户最多保存 20 个收货地址');

  return inTransaction(db, () => {
    if (columns.is_default) clearDefault(exchange, fund_account, columns.updated_at);
    const row = { ...columns, fund_account, created_at: columns.updated_at };
    const { lastInsertRowid } = insertRow<CustomerAddressRow>(db, 'customer_addresses', row);
    // Read back because the view needs the new id and the joined `user_name`.
    return publicDeliveryAddress(storedAddress(exchange, lastInsertRowid));
  });
}

export function updateDeliveryAddress(
  exchange: ExchangeContext,
  addressId: unknown,
  input: AddressInput = {},
): DeliveryAddressView {
  // `input.id` is used only when `addressId` is null or undefined; an empty `addressId` is refused
  // instead.
  const current = storedAddress(exchange, addressId ?? input.id, namedAccount(input));
  const columns = readAddress(input, current);
  return inTransaction(exchange.db, () => {
    // An edited default that says nothing about the flag keeps it: this clears it to 0, and the
    // update below writes 1 again.
    if (columns.is_default) clearDefault(exchange, current.fund_account, columns.updated_at);
    updateRows<CustomerAddressRow>(exchange.db, 'customer_addresses', columns, { id: current.id });
    return publicDeliveryAddress(storedAddress(exchange, current.id));
  });
}

/** When the default goes, the address that was changed last takes its place. */
export function deleteDeliveryAddress(exchange: ExchangeContext, addressId: unknown, fundAccount?: unknown) {
  const { db } = exchange;
  // A blank account counts as none named. Passed on as it is, it would be compared as an owner and
  // match no address.
  const owner = isBlank(fundAccount) ? undefined : fundAccount;
  const { id, fund_account, is_default } = storedAddress(exchange, addressId, owner);
  inTransaction(db, () => {
    // The row must be gone before the successor is chosen, or the subquery could pick the deleted
    // address itself.
    execute(db, 'DELETE FROM customer_addresses WHERE id = ?', id);
    if (!is_default) return;
    // If no address is left the subquery gives NULL, which equals no id, so nothing is updated.
    execute(
      db,
      `UPDATE customer_addresses SET is_default = 1, updated_at = ?
       WHERE id = (SELECT id FROM customer_addresses WHERE fund_account = ? ORDER BY updated_at DESC, id DESC LIMIT 1)`,
      nowIso(),
      fund_account,
    );
  });
  return { ok: true, id, fund_account };
}
