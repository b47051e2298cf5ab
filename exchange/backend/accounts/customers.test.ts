/*
 * Checks customer profiles and delivery addresses through the service of a fresh test exchange.
 * The profile tests cover masking, partial edits, region codes and accounts without a profile row.
 * The address tests follow the default flag from one address to the next, then the limit and the
 * ownership check.
 */
import { describe, expect, test } from 'vitest';
import { BUYER, createTestExchange, refusalOf, SELLER } from '../testing/exchange-fixture.ts';

describe('profiles', () => {
  test('stores numbers masked and keeps what a later edit does not name', () => {
    const { service } = createTestExchange();
    // Without a county code, `districtCode` names the county and `streetCode` the street.
    service.upsertCustomerProfile({
      fund_account: BUYER,
      cert_no: '110101199001011234',
      bankAccount: '6217000012345678888',
      provinceCode: '330000',
      cityCode: '330100',
      districtCode: '330106',
      streetCode: '330106002',
      personAddr: '1 号',
    });
    // This edit finds the same account by its user id. The null name counts as not given, so 买家
    // stays, and the numbers and address stored before remain.
    expect(service.upsertCustomerProfile({ userId: BUYER, mobile: '13800000000', personName: null })).toMatchObject({
      person_name: '买家',
      cert_no_masked: '110**********1234',
      bank_account_masked: '6217**********8888',
      full_address: '浙江省杭州市西湖区西湖街道1 号',
    });
    expect(service.listCustomerProfiles({ query: '1380' })).toMatchObject([{ fund_account: BUYER }]);
  });

  test('beside a county code the district code is the street', () => {
    const { service } = createTestExchange();
    // The same `districtCode` field now fills the street level, because `countyCode` already names
    // the county.
    const profile = service.upsertCustomerProfile({
      fundAccount: BUYER,
      countyCode: '110105',
      districtCode: '110105024',
    });
    expect(profile).toMatchObject({ county_name: '朝阳区', district_name: '望京街道' });
  });

  test('an account without a profile shows the defaults and can be closed', () => {
    const { db, service } = createTestExchange();
    // Only the profile rows go; the accounts stay and must still be listed.
    db.exec('DELETE FROM customer_profiles');
    expect(service.closeCustomerProfile(SELLER)).toMatchObject({ user_id: SELLER, profile_status: 'CLOSED' });
    // The closed seller drops out, while the buyer, still without a row, counts as active. The
    // filter accepts lower case.
    expect(service.listCustomerProfiles({ status: 'active' })).toMatchObject([
      { user_id: BUYER, person_name: '买家', mobile: '', address_count: 0 },
    ]);
  });

  // Each case is spread over an otherwise valid request for the buyer. The last one conflicts
  // because the seller's id already serves as another profile's user id.
  test.each([
    [{ mobile: '23800000000' }, 'INVALID_MOBILE', 400],
    [{ profileStatus: 'GONE' }, 'INVALID_PROFILE_STATUS', 400],
    [{ userId: ' ' }, 'MISSING_USER_ID', 400],
    [{ userId: SELLER }, 'USER_ID_CONFLICT', 409],
  ])('%j is refused with %s', (input, code, statusCode) => {
    const { service } = createTestExchange();
    const refusal = refusalOf(() => service.upsertCustomerProfile({ fundAccount: BUYER, ...input }));
    expect(refusal).toMatchObject({ code, statusCode });
  });
});

describe('delivery addresses', () => {
  // Uses the alternative field names on purpose, so the alias table is tested along with each
  // call.
  const ADDRESS = { stock_account: BUYER, contector: '张三', mobile: '13800000000', city: '330100', address: '1 号' };

  test('an account has one default, which passes on when it is deleted', () => {
    const { service } = createTestExchange();
    // Pairs of id and flag in list order, which puts the default first.
    const defaults = () => service.listDeliveryAddresses({ fundAccount: BUYER }).map((row) => [row.id, row.is_default]);
    expect(service.addDeliveryAddress(ADDRESS)).toMatchObject({ is_default: 1, all_address: '杭州市1 号' });
    expect(service.addDeliveryAddress(ADDRESS).is_default).toBe(0);

    // The id is passed as text, and the fields left out must keep their values. Making address 2
    // the default takes the flag from address 1.
    expect(service.updateDeliveryAddress('2', { isDefault: true })).toMatchObject({
      contactor: '张三',
      city: '330100',
    });
    expect(defaults()).toEqual([
      [2, 1],
      [1, 0],
    ]);
    expect(service.deleteDeliveryAddress(2, BUYER)).toEqual({ ok: true, id: 2, fund_account: BUYER });
    expect(defaults()).toEqual([[1, 1]]);
  });

  test("refuses the 21st address, and another account's as missing", () => {
    const { service } = createTestExchange();
    for (let count = 0; count < 20; count++) service.addDeliveryAddress(ADDRESS);
    expect(refusalOf(() => service.addDeliveryAddress(ADDRESS)).code).toBe('ADDRESS_LIMIT_EXCEEDED');
    // Address 1 exists but belongs to the buyer, so the seller gets the same code as for a missing
    // one.
    expect(refusalOf(() => service.updateDeliveryAddress(1, { fundAccount: SELLER })).code).toBe('ADDRESS_NOT_FOUND');
    expect(refusalOf(() => service.deleteDeliveryAddress(1, SELLER)).code).toBe('ADDRESS_NOT_FOUND');
    expect(refusalOf(() => service.deleteDeliveryAddress(1.5)).code).toBe('INVALID_ADDRESS_ID');
  });
});
