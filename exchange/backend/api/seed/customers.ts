/*
 * Seeds customer profiles, delivery addresses and messages for the demo accounts, which must
 * already exist because their profiles are read first. Each kind of data has its own guard: a
 * profile is filled only while it is untouched, addresses and messages only while their table is
 * empty. Both exported functions return whether they wrote anything.
 */
import type { ExchangeService } from '../../exchange-service.ts';
import { hasRows, SEED_ACTOR } from './common.ts';
import { MEMBER } from './market.ts';

/**
 * Shared by the member's profile, the member's default address and the demo pickup application, so
 * that the three agree.
 */
export const MEMBER_MOBILE = '13800001001';

/**
 * The codes narrow from province to district, and the last extends the one before it: 310115
 * becomes 310115004.
 */
const region = (provinceCode: string, cityCode: string, countyCode: string, districtCode: string) => ({
  provinceCode,
  cityCode,
  countyCode,
  districtCode,
});

/**
 * These two have names because a profile and a delivery address of the same person both use them.
 */
const PUDONG = region('310000', '310100', '310115', '310115004');
const XIHU = region('330000', '330100', '330106', '330106002');

const PROFILES = [
  {
    fundAccount: MEMBER,
    userId: MEMBER,
    personName: '林先生（演示）',
    mobile: MEMBER_MOBILE,
    certNo: '310***********1001',
    bankAccount: '6217********8888',
    ...PUDONG,
    personAddress: '世纪大道 100 号（演示）',
  },
  {
    fundAccount: 'DEMOSELL1',
    personName: '沈女士（演示）',
    mobile: '13800001002',
    ...XIHU,
    personAddress: '北山街 18 号（演示）',
  },
  {
    fundAccount: 'DEMOSELL2',
    personName: '陈先生（演示）',
    mobile: '13800001003',
    ...region('440000', '440300', '440305', '440305007'),
    personAddress: '科苑路 66 号（演示）',
  },
  {
    fundAccount: 'DEMOBUY2',
    personName: '周女士（演示）',
    mobile: '13800001004',
    ...region('110000', '110100', '110105', '110105001'),
    personAddress: '建国路 88 号（演示）',
  },
];

/**
 * The member has two addresses, of which one is the default.
 */
const ADDRESSES = [
  {
    fundAccount: MEMBER,
    contactor: '林先生',
    tel: MEMBER_MOBILE,
    ...PUDONG,
    address: '世纪大道 100 号（演示）',
    isDefault: true,
  },
  {
    fundAccount: MEMBER,
    contactor: '测试收货人',
    tel: '13900001001',
    ...region('330000', '330100', '330106', '330106010'),
    address: '文三路 28 号（演示）',
    isDefault: false,
  },
  {
    fundAccount: 'DEMOSELL1',
    contactor: '沈女士',
    tel: '13800001002',
    ...XIHU,
    address: '北山街 18 号（演示）',
    isDefault: true,
  },
];

/**
 * The announcement names no account, while the other two messages are addressed to the member. The
 * keys are fixed, so a repeated run sends the same ones.
 */
const MESSAGES = [
  {
    type: 'NEWS_ANNOUNCE',
    subject: '拍卖交易系统本地联调公告',
    text: '<p>当前为本地测试环境，行情、资金与成交均为演示数据，不涉及真实资金。</p>',
    referenceNo: 'LOCAL-V019',
    idempotencyKey: 'seed-message-announcement-v019',
  },
  {
    type: 'PERSONAL_MESSAGE',
    fundAccount: MEMBER,
    subject: '账户服务已启用',
    text: '<p>演示账户已开通交易、资金划转与提货服务，欢迎体验。</p>',
    referenceNo: MEMBER,
    idempotencyKey: 'seed-message-personal-v019',
  },
  {
    type: 'APPLY_MESSAGE',
    fundAccount: MEMBER,
    subject: '提货申请待运营审核',
    text: '<p>演示账户的提货申请已提交，审核与配送进度将通过消息通知。</p>',
    referenceNo: 'PICKUP-DEMO',
    idempotencyKey: 'seed-message-apply-v019',
  },
];

/** As it was opened with the account: it has the account's name and nothing else. */
function isUntouched(profile: ReturnType<ExchangeService['customerProfile']>): boolean {
  // Someone who clears a profile also moves its update time, so an emptied profile does not count
  // as untouched and is not filled again.
  return profile.profile_updated_at === profile.profile_created_at && profile.person_name === profile.user_name;
}

export function seedCustomers(service: ExchangeService): boolean {
  const untouched = PROFILES.filter(({ fundAccount }) => isUntouched(service.customerProfile(fundAccount)));
  for (const profile of untouched) service.upsertCustomerProfile(profile);

  // Existing addresses end the work here, but the result still reports profiles that were filled
  // just above.
  if (hasRows(service, 'customer_addresses')) return untouched.length > 0;
  for (const address of ADDRESSES) service.addDeliveryAddress(address);
  return true;
}

export function seedMessages(service: ExchangeService): boolean {
  // One message of any kind is enough to skip this section, so a step that sends messages itself
  // has to run later.
  if (hasRows(service, 'user_messages')) return false;
  for (const message of MESSAGES) service.publishMessage({ ...message, publishedBy: SEED_ACTOR });
  return true;
}
