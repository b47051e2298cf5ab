/*
 * Defines the dialogs for a customer's profile, for delivery addresses and for publishing
 * messages. Profile and address both contain the linked region selects: regionFields renders them,
 * and bind attaches their listeners once the markup is in the page. The two steps find each other
 * by an id prefix, which must be the same in both. The address dialog also picks between creating
 * and updating by whether an address is selected.
 */
import { number } from '../../shared/format.ts';
import { accountChoices } from '../frame/records.ts';
import type { Store } from '../frame/store.ts';
import { defineForm, selected } from './definition.ts';
import { choicesOf, hidden, hint, input, MOBILE, select, summary, textArea } from './fields.ts';
import { bindRegionSelectors, regionFields } from './regions.ts';

/**
 * Shared by both address text areas. Only the delivery address adds required, so a profile may be
 * saved without a street address.
 */
const STREET_ADDRESS = { maxlength: 500, placeholder: '门牌号、楼栋、房间等本地测试信息' };
const PROFILE_STATUSES = choicesOf({ ACTIVE: '正常', CLOSED: '已注销' });
/**
 * The keys become the texts "false" and "true", which is what the address form compares its flag
 * with after String(Boolean(...)).
 */
const ADDRESS_KINDS = choicesOf({ false: '普通地址', true: '设为默认' });
const MESSAGE_TYPES = choicesOf({ NEWS_ANNOUNCE: '平台公告', PERSONAL_MESSAGE: '个人消息', APPLY_MESSAGE: '申请消息' });

/**
 * Needs a selected customer and throws without one. An empty person name falls back to the
 * account's user name, because || also passes over an empty text. The profile itself is handed to
 * regionFields, which reads the stored region codes from it.
 */
function profileFields(store: Store) {
  const profile = selected(store, 'selectedCustomer');
  return [
    summary(
      ['资金账户', profile.fund_account],
      ['账户名称', profile.user_name],
      ['地址簿', `${number(profile.address_count)} 个地址`],
    ),
    input('userId', '用户编号', { maxlength: 80, required: true, value: profile.user_id }),
    input('personName', '客户姓名', {
      maxlength: 120,
      required: true,
      value: profile.person_name || profile.user_name,
    }),
    input('mobile', '手机号', { ...MOBILE, value: profile.mobile, placeholder: '仅填写本地测试号码' }),
    select('profileStatus', '资料状态', PROFILE_STATUSES, { value: profile.profile_status }),
    input('certNoMasked', '证件号（仅保存脱敏值）', {
      maxlength: 80,
      value: profile.cert_no_masked,
      placeholder: '例如 310***********0021',
    }),
    input('bankAccountMasked', '银行卡（仅保存脱敏值）', {
      maxlength: 80,
      value: profile.bank_account_masked,
      placeholder: '例如 6217********8888',
    }),
    regionFields(store, 'profile', profile),
    textArea('personAddress', '详细联系地址', { ...STREET_ADDRESS, value: profile.person_address }),
    hint(
      '该资料会同步给 H5 个人中心和手机号编辑页面。请勿录入真实身份证、银行卡、手机号或住址；证件与银行卡字段即使输入完整号码也只会落库为脱敏值。',
    ),
  ];
}

/**
 * An existing address keeps its owner, shown as text and sent as a hidden field. For a new one the
 * owner is chosen, with the selected customer preselected if there is one. The address is tested
 * first, so a customer still selected from earlier has no effect while an address is edited.
 */
function addressOwnerFields(store: Store) {
  const { selectedAddress: address, selectedCustomer: customer } = store;
  if (!address) {
    const settings = { required: true, full: true, value: customer?.fund_account };
    return select('fundAccount', '所属账户', accountChoices(store), settings);
  }
  return [
    summary(['所属账户', address.fund_account], ['账户名称', address.user_name]),
    hidden('fundAccount', address.fund_account),
  ];
}

/**
 * Works with or without a selected address; without one the inputs start empty and the address is
 * not a default. A stored is_default of 1 becomes "true", while 0 or a missing record becomes
 * "false", matching the keys of ADDRESS_KINDS.
 */
function addressFields(store: Store) {
  const address = store.selectedAddress;
  return [
    addressOwnerFields(store),
    input('contactor', '收件人', { maxlength: 120, required: true, value: address?.contactor }),
    input('tel', '联系电话', { ...MOBILE, required: true, value: address?.tel }),
    regionFields(store, 'delivery', address),
    textArea('address', '详细收货地址', { ...STREET_ADDRESS, required: true, value: address?.address }),
    select('isDefault', '默认地址', ADDRESS_KINDS, { full: true, value: String(Boolean(address?.is_default)) }),
    hint('保存后 H5 地址管理页会立即读取同一条记录，字段兼容原前端的 contector、province、county 与 districty 命名。'),
  ];
}

export const customerForms = {
  customerProfile: defineForm({
    kicker: 'CUSTOMER PROFILE',
    title: '编辑客户资料',
    submit: '保存客户资料',
    route: 'POST /api/admin/customers/:fundAccount',
    // The account is shown in the summary but is not a field, so this path parameter alone tells
    // the backend whose profile is saved.
    params: (store) => [selected(store, 'selectedCustomer').fund_account],
    success: (profile) => `客户资料已更新：${profile.fund_account}`,
    fields: profileFields,
    // The prefix has to equal the one in profileFields: the listeners look for ids such as
    // profile-city.
    bind: (store) => bindRegionSelectors(store, 'profile'),
  }),

  deliveryAddress: defineForm<'POST /api/admin/customer-addresses' | 'POST /api/admin/customer-addresses/:id'>({
    kicker: 'DELIVERY ADDRESS',
    title: '新增或编辑收货地址',
    submit: '保存收货地址',
    selections: ['selectedAddress', 'selectedCustomer'],
    // Decided on sending, from the store. Both routes are named in the type argument because the
    // answer and the success text have to fit either.
    route: ({ selectedAddress }) =>
      selectedAddress ? 'POST /api/admin/customer-addresses/:id' : 'POST /api/admin/customer-addresses',
    // Must test the same condition as route: the path for updating has an :id to fill, the one for
    // creating has none. An address with id 7 gives [7], a new one gives an empty list.
    params: ({ selectedAddress }) => (selectedAddress ? [selectedAddress.id] : []),
    // The id comes from the answer, since a new address has none in the store.
    success: (address) => `收货地址已保存：#${address.id}`,
    fields: addressFields,
    bind: (store) => bindRegionSelectors(store, 'delivery'),
  }),

  messagePublish: defineForm({
    kicker: 'MESSAGE OPERATIONS',
    title: '发布运营消息',
    submit: '确认发布',
    route: 'POST /api/admin/messages',
    success: (message) => `消息已发布：${message.message_no}`,
    // The account select is not required, because an announcement ignores it, as its label says.
    // It stays visible whatever type is chosen, and its value is sent along with the others.
    fields: (store) => [
      select('type', '消息类型', MESSAGE_TYPES, { required: true }),
      select('fundAccount', '接收账户（公告忽略）', accountChoices(store)),
      input('subject', '消息标题', {
        maxlength: 160,
        required: true,
        full: true,
        placeholder: '例如：拍卖专场开拍提醒',
      }),
      textArea('text', '消息正文（支持简单 HTML）', {
        rows: 6,
        maxlength: 20000,
        required: true,
        placeholder: '请输入面向用户展示的消息内容',
      }),
      input('referenceNo', '关联业务编号（可选）', {
        maxlength: 160,
        full: true,
        placeholder: '活动编号、申请单号或其他可追溯标识',
      }),
      hint(
        '平台公告向所有用户公开，不计入个人未读数；个人与申请消息必须定向到资金账户。成交回报只能由成交事务自动生成，不能在管理端伪造。',
      ),
    ],
  }),
};
