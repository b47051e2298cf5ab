/*
 * Shows and edits customer profiles, joined with the account each belongs to. Reads fill the gaps
 * of an account that has no profile row, and region names are worked out on the way out. An edit
 * starts from that same view: it resolves the account, merges the named fields over the current
 * values, checks the result, writes the full row and reads it back. Closing is an edit of the
 * status alone.
 */
import { Filter } from '../db/filter.ts';
import { queryList, queryOne, queryRow, upsertRow } from '../db/query.ts';
import type { AccountRow, CustomerProfileRow } from '../db/schema/accounts.ts';
import type { ExchangeContext, Input } from '../domain/context.ts';
import { nowIso } from '../domain/dates.ts';
import { invariant } from '../domain/errors.ts';
import { maskSensitive, textField, upperCased } from '../domain/input.ts';
import { type PageInput, readPage } from '../domain/paging.ts';
import { resolvedAccount } from './accounts.ts';
import { type AliasedInput, isMobileNumber, readAliases, readRegionCodes } from './customer-fields.ts';
import { regionNames } from './regions.ts';

/**
 * Lists the accepted spellings of each field. `userId` stands under two of them, since it can both
 * find the account and be the value to store. The masked names are accepted too, so a form may
 * send back what it was shown.
 */
const FIELD_NAMES = {
  account: ['fundAccount', 'fund_account', 'userId', 'user_id'],
  userId: ['userId', 'user_id'],
  personName: ['personName', 'person_name', 'part_full_name'],
  certNo: ['certNo', 'cert_no', 'certNoMasked', 'cert_no_masked'],
  bankAccount: ['bankAccount', 'bank_account', 'bankAccountMasked', 'bank_account_masked'],
  province: ['provinceCode', 'province_code'],
  city: ['cityCode', 'city_code'],
  county: ['countyCode', 'county_code', 'districtCode', 'district_code'],
  street: ['streetCode', 'street_code', 'districty'],
  address: ['personAddress', 'person_address', 'personAddr'],
  status: ['profileStatus', 'profile_status'],
} as const;

type ProfileInput = AliasedInput<typeof FIELD_NAMES> & Input<'mobile'>;
type CustomerProfileView = ReturnType<typeof profileView>;

/**
 * The profile's timestamps are renamed because `accounts` has a `created_at` of its own.
 */
interface JoinedProfileRow
  extends Pick<AccountRow, 'user_name' | 'trading_status'>,
    Omit<CustomerProfileRow, 'created_at' | 'updated_at'> {
  profile_created_at: string;
  profile_updated_at: string;
  address_count: number;
}

/**
 * Shared by the select and the status filter, so that filtering for ACTIVE also finds accounts
 * without a profile, whose raw column is null.
 */
const PROFILE_STATUS = "COALESCE(profile_status, 'ACTIVE')";

// An account without a profile is shown as if it had the default one.
const SELECT_PROFILES = `
  SELECT accounts.fund_account, user_name, trading_status,
    COALESCE(user_id, accounts.fund_account) AS user_id,
    COALESCE(person_name, user_name) AS person_name,
    COALESCE(mobile, '') AS mobile,
    COALESCE(cert_no_masked, '') AS cert_no_masked,
    COALESCE(bank_account_masked, '') AS bank_account_masked,
    COALESCE(province_code, '') AS province_code,
    COALESCE(city_code, '') AS city_code,
    COALESCE(county_code, '') AS county_code,
    COALESCE(district_code, '') AS district_code,
    COALESCE(person_address, '') AS person_address,
    ${PROFILE_STATUS} AS profile_status,
    COALESCE(profile.created_at, accounts.created_at) AS profile_created_at,
    COALESCE(profile.updated_at, accounts.created_at) AS profile_updated_at,
    (SELECT COUNT(*) FROM customer_addresses WHERE fund_account = accounts.fund_account) AS address_count
  FROM accounts LEFT JOIN customer_profiles profile USING (fund_account)`;

/**
 * Region names are looked up on each read, and an unknown code adds nothing to the path. Codes
 * 110000, 110100, 110105 and 110105001 give "北京市北京市朝阳区建外街道", followed by the personal address.
 */
function profileView(row: JoinedProfileRow) {
  const names = regionNames(row);
  return { ...row, ...names, full_address: names.region_path + row.person_address };
}

/** Takes a fund account or a platform user id. */
export function customerProfile(exchange: ExchangeContext, identifier: unknown): CustomerProfileView {
  // Resolved first, as the query below matches the fund account only.
  const { fund_account } = resolvedAccount(exchange, identifier);
  return profileView(queryRow(exchange.db, `${SELECT_PROFILES} WHERE accounts.fund_account = ?`, fund_account));
}

export function listCustomerProfiles(
  { db }: ExchangeContext,
  input: PageInput & Input<'query' | 'status'> = {},
): CustomerProfileView[] {
  // The status is upper-cased to match the stored form, so "closed" finds CLOSED. Names are added
  // after paging, for the rows of the page alone.
  return queryList<JoinedProfileRow>(db, {
    select: SELECT_PROFILES,
    filter: new Filter()
      .search(['accounts.fund_account', 'user_name', 'user_id', 'person_name', 'mobile'], input.query)
      .equals(PROFILE_STATUS, upperCased(input.status)),
    orderBy: 'accounts.fund_account',
    page: readPage(input, 1000, 2000),
  }).map(profileView);
}

function readFields(input: ProfileInput) {
  const fields = readAliases(FIELD_NAMES, input);
  // The legacy pages call the county "district"; only beside `countyCode` does `districtCode` name the street.
  const hasCountyCode = input.countyCode !== undefined && input.countyCode !== null;
  // With `countyCode` 110105 and `districtCode` 110105001, the second is the street. The final `??
  // undefined` turns null into "not named", which keeps the stored street.
  const street = hasCountyCode ? (fields.street ?? input.districtCode ?? undefined) : fields.street;
  return { ...fields, street, mobile: input.mobile };
}

/**
 * Merges the input over the current view and returns a complete row except for its timestamps.
 * Nothing is written here, so a refusal leaves the profile as it was.
 */
function changedProfile(fields: ReturnType<typeof readFields>, current: CustomerProfileView) {
  const mobile = textField(fields.mobile, current.mobile, 20);
  const status = textField(fields.status, current.profile_status, 20).toUpperCase();
  const userId = textField(fields.userId, current.user_id, 80);
  // An empty number is allowed, as a customer may have none on record.
  invariant(!mobile || isMobileNumber(mobile), 'INVALID_MOBILE', '手机号必须为 11 位中国大陆测试号码');
  invariant(
    status === 'ACTIVE' || status === 'CLOSED',
    'INVALID_PROFILE_STATUS',
    '客户资料状态必须为 ACTIVE 或 CLOSED',
  );
  invariant(userId, 'MISSING_USER_ID', '用户编号不能为空');
  // The account comes from the current view, never from the input. An unnamed certificate or bank
  // number is copied as it is, already masked; a named one goes through masking even if it arrives
  // masked.
  return {
    fund_account: current.fund_account,
    user_id: userId,
    person_name: textField(fields.personName, current.person_name, 120),
    mobile,
    cert_no_masked: fields.certNo === undefined ? current.cert_no_masked : maskSensitive(fields.certNo, 3, 4),
    bank_account_masked:
      fields.bankAccount === undefined ? current.bank_account_masked : maskSensitive(fields.bankAccount, 4, 4),
    ...readRegionCodes(fields, current),
    person_address: textField(fields.address, current.person_address, 500),
    profile_status: status,
  } as const;
}

/** A field that the input does not name keeps its value. Identity and bank numbers are stored masked only. */
export function upsertCustomerProfile(exchange: ExchangeContext, input: ProfileInput): CustomerProfileView {
  const fields = readFields(input);
  // For an account without a profile, the current values are the defaults of the select. Its first
  // save therefore stores the fund account as user id and the account's name as person name,
  // unless the input names others.
  const profile = changedProfile(fields, customerProfile(exchange, fields.account));
  // The customer's own row is excluded, so saving an unchanged user id is no conflict.
  const rival = queryOne(
    exchange.db,
    'SELECT 1 FROM customer_profiles WHERE user_id = ? AND fund_account <> ?',
    profile.user_id,
    profile.fund_account,
  );
  invariant(!rival, 'USER_ID_CONFLICT', `用户编号 ${profile.user_id} 已绑定其他资金账号`, 409);

  const now = nowIso();
  // Both times are set to now, but `keep` preserves the first `created_at` when the row already
  // exists.
  upsertRow<CustomerProfileRow>(
    exchange.db,
    'customer_profiles',
    { ...profile, created_at: now, updated_at: now },
    { key: ['fund_account'], keep: ['created_at'] },
  );
  // Read again to return the derived names and address count along with the saved values.
  return customerProfile(exchange, profile.fund_account);
}

/**
 * All other fields keep their values. An account that had no profile gets one, stored as CLOSED.
 */
export const closeCustomerProfile = (exchange: ExchangeContext, identifier: unknown): CustomerProfileView =>
  upsertCustomerProfile(exchange, { fundAccount: identifier, profileStatus: 'CLOSED' });
