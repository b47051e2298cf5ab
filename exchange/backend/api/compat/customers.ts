/*
 * Answers the legacy endpoints for a member's own profile and delivery addresses, and for the
 * region lists. Whole profiles go through one mapper that gives them their legacy field names. The
 * writes that take a whole body merge it with the admitted account first, so the account that
 * reaches the service comes from the call and not from the client. Address writes answer with the
 * id alone.
 */
import { childRegions, topLevelRegions } from '../../accounts/regions.ts';
import { trimmed } from '../../domain/input.ts';
import type { ExchangeService } from '../../exchange-service.ts';
import { first } from '../request-fields.ts';
import { fieldsAndData, jsonData, success } from './envelope.ts';
import type { CompatRoutes, MemberCall } from './member-call.ts';
import { WAREHOUSE } from './pickups.ts';

/** The legacy surface calls the county "district" and the district "street". */
function h5CustomerProfile(profile: ReturnType<ExchangeService['customerProfile']>) {
  // Many values are repeated under several spellings, the user id under four, so a changed value
  // has to change in each of them. Certificate and bank numbers are taken only in masked form,
  // even under plain names such as certNo. Status has two outcomes: ACTIVE gives '3' and
  // everything else '4', which is also what closing the profile answers.
  return {
    fund_account: profile.fund_account,
    stock_account: profile.fund_account,
    user_id: profile.user_id,
    userId: profile.user_id,
    user_code: profile.user_id,
    userCode: profile.user_id,
    user_name: profile.user_name,
    part_full_name: profile.person_name,
    personName: profile.person_name,
    contactor: profile.person_name,
    mobile: profile.mobile,
    certNo: profile.cert_no_masked,
    cert_no: profile.cert_no_masked,
    bank_account: profile.bank_account_masked,
    bank_account_masked: profile.bank_account_masked,
    personAddr: profile.person_address,
    person_addr: profile.person_address,
    provinceCode: profile.province_code,
    province_code: profile.province_code,
    cityCode: profile.city_code,
    city_code: profile.city_code,
    districtCode: profile.county_code,
    district_code: profile.county_code,
    streetCode: profile.district_code,
    street_code: profile.district_code,
    full_address: profile.full_address,
    status: profile.profile_status === 'ACTIVE' ? '3' : '4',
    payType: '0',
    identity: 'ordinaryBidder',
    partCategories: 'ordinaryBidder',
  };
}

// The account goes last: the services prefer `fundAccount`, which a member could otherwise put into the body.
const ownBody = ({ body, fundAccount }: MemberCall) => ({ ...body, fund_account: fundAccount, fundAccount });

/**
 * The region lists and the fixed empty lists use no member data, yet they still run behind the
 * account check, because registration admits the member before it calls a handler.
 */
export const customerRoutes = {
  '/3001900024.htm': () => topLevelRegions(),
  '/3001900023.htm': ({ field }) => childRegions(field('parentCode', 'parent_code')),

  '/619820.htm': ({ service, fundAccount }) => fieldsAndData(h5CustomerProfile(service.customerProfile(fundAccount))),

  '/2001808208.htm': (call) => success(h5CustomerProfile(call.service.upsertCustomerProfile(ownBody(call)))),

  '/2001808428.htm': ({ service, fundAccount, body }) => {
    // The service would take an empty number as an order to erase the stored one.
    const { mobile, user_id } = service.upsertCustomerProfile({ fundAccount, mobile: first(trimmed(body.mobile)) });
    // Only the number was handed to the service, so other profile fields in the body have no
    // effect on this path. The number in the reply is read back from the profile the service
    // returned.
    return success({ mobile, user_id, userCode: user_id });
  },

  '/2001808426.htm': ({ service, fundAccount }) =>
    success({ status: '4', user_id: service.closeCustomerProfile(fundAccount).user_id }),

  '/314051.htm': ({ service, fundAccount, field }) =>
    jsonData([{ list: service.listDeliveryAddresses({ fundAccount, limit: field('page_size', 'pageSize') }) }]),

  '/314052.htm': (call) => success({ id: call.service.addDeliveryAddress(ownBody(call)).id }),

  '/314053.htm': (call) => success({ id: call.service.updateDeliveryAddress(call.body.id, ownBody(call)).id }),

  '/314054.htm': ({ service, fundAccount, body }) =>
    success({ id: String(service.deleteDeliveryAddress(body.id, fundAccount).id) }),

  '/310991.htm': () => jsonData([]),

  '/310996.htm': ({ service, fundAccount }) =>
    success({
      broker_code: 'LOCAL',
      part_name: WAREHOUSE.partFullName,
      ...h5CustomerProfile(service.customerProfile(fundAccount)),
    }),

  '/800116.htm': () => success({ list: [] }),
} satisfies CompatRoutes;
