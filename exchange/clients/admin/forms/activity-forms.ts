/*
 * Defines the dialogs for auction campaigns, for the accounts eligible to join them, and for
 * cancelling a reservation. The first two serve both new and existing records: their fields look
 * at the store's selection and fall back to defaults when it is empty. That is why they list their
 * selection, which the dialog clears for a new record and after a save. Cancelling works on a
 * selected reservation only and throws without one.
 */
import { controlValue } from '../../shared/elements.ts';
import { number } from '../../shared/format.ts';
import type { Choice } from '../../shared/select.ts';
import { dateTimeLocal } from '../../shared/time.ts';
import { accountChoices, instrumentChoices } from '../frame/records.ts';
import type { StateRow, Store } from '../frame/store.ts';
import { defineForm, selected } from './definition.ts';
import {
  choicesOf,
  hidden,
  hint,
  input,
  picture,
  recordNumber,
  select,
  summary,
  textArea,
  timeFromNow,
  WHOLE_NUMBER,
  YUAN,
  yesOrNo,
  yuanText,
} from './fields.ts';

const PARTICIPATION_MODES = choicesOf({ OPEN: '开放参与', DIRECTIONAL: '白名单定向' });

/**
 * Any other mode than DIRECTIONAL counts as open. The eligibility form uses this both to label the
 * campaigns and to pick its default.
 */
const isDirectional = (activity: StateRow<'auctionActivities'>) => activity.participation_mode === 'DIRECTIONAL';

/**
 * Builds one set of fields for creating and editing. The fallbacks differ on purpose of the value:
 * ?? keeps a stored 0, which is a meaningful limit, while || also replaces an empty category,
 * source or picture path with the default.
 */
function activityFields(store: Store) {
  // Read directly and not through selected(), because an empty selection is valid here and means a
  // new campaign.
  const activity = store.selectedActivity;
  const start = activity ? dateTimeLocal(activity.gmt_start) : timeFromNow(1);
  // A new campaign runs from 1 hour to 7 * 24 = 168 hours from now, so the proposed window lasts
  // 167 hours. An existing one keeps its stored times.
  const end = activity ? dateTimeLocal(activity.gmt_end) : timeFromNow(7 * 24);
  // The stored share price is in fen and the field takes yuan: 12345 is shown as 123.45. The
  // default of 100.00 is already in yuan and must not pass through yuanText, which would turn 100
  // into 1.00.
  return [
    recordNumber('activityId', '活动编号', activity?.activity_id),
    select('stockCode', '关联拍品', instrumentChoices(store), { required: true, value: activity?.stock_code }),
    yesOrNo('enabled', '活动状态', ['启用', '暂停'], activity?.enabled),
    select('participationMode', '参与模式', PARTICIPATION_MODES, { value: activity?.participation_mode }),
    input('perAccountLimit', '每账户预约上限', {
      ...WHOLE_NUMBER,
      min: 0,
      value: activity?.per_account_limit ?? 0,
      note: '0 表示以活动总量为上限',
    }),
    input('name', '活动名称', {
      required: true,
      full: true,
      value: activity?.activity_name,
      placeholder: '例如：名家书画限量拍卖专场',
    }),
    input('sortName', '拍品类别', { required: true, value: activity?.sort_name || '艺术藏品' }),
    input('stockSource', '拍品来源', { required: true, value: activity?.stock_source || '拍卖交易系统' }),
    input('sharePrice', '预拍单价（元）', { ...YUAN, value: activity ? yuanText(activity.share_price) : '100.00' }),
    input('shareNum', '活动总量', { ...WHOLE_NUMBER, min: 1, value: activity?.share_num ?? 100 }),
    input('startAt', '开始时间', { type: 'datetime-local', required: true, value: start }),
    input('endAt', '结束时间', { type: 'datetime-local', required: true, value: end }),
    picture('listImage', '列表图片', activity?.list_image, 'paimaizhuanchang.png'),
    picture('descImage', '详情图片', activity?.desc_image, 'info_bg.png'),
    textArea('patchInfo', '活动介绍（支持简单 HTML）', { value: activity?.patch_info, placeholder: '拍品与活动介绍' }),
    textArea('buyKnow', '参与须知（支持简单 HTML）', {
      value: activity?.buy_know,
      placeholder: '预拍参与规则与风险提示',
    }),
    hint(
      '活动会同步展示到 H5 的预拍和预展页面。白名单定向模式只允许有效资格账户参与；账户独立上限可在资格名单中覆盖活动默认值。',
    ),
  ];
}

/**
 * Answers the fields that say which account in which campaign is meant. An existing entry shows
 * the pair as text and sends it through hidden fields, so it cannot be picked anew; a new entry
 * offers two selects. Both branches must use the names activityId and fundAccount, since the route
 * receives the same body either way.
 */
function eligibilitySubjectFields(store: Store) {
  const entry = store.selectedEligibility;
  if (entry) {
    return [
      summary(['活动', entry.activity_name], ['资金账户', `${entry.fund_account} · ${entry.user_name}`]),
      hidden('activityId', entry.activity_id),
      hidden('fundAccount', entry.fund_account),
    ];
  }

  const activities = store.state.auctionActivities;
  // Each choice is a pair of the value sent and the text shown. The mode is part of the text
  // because the list only restricts participation in whitelist campaigns.
  const choices = activities.map(
    (activity): Choice => [
      activity.activity_id,
      `${activity.activity_name} · ${isDirectional(activity) ? '白名单' : '开放'}`,
    ],
  );
  // A non-empty value of the eligibility-activity control, which is not part of this form, comes
  // first, even if that campaign is open. Otherwise the first whitelist campaign is proposed: with
  // an open A followed by a directional B, that is B. With neither, the value is undefined and no
  // campaign is preselected.
  const value = controlValue('eligibility-activity') || activities.find(isDirectional)?.activity_id;
  return [
    select('activityId', '拍卖活动', choices, { required: true, value }),
    select('fundAccount', '资金账户', accountChoices(store), { required: true }),
  ];
}

/**
 * Nests the subject fields as an array within the array of fields. A limit of 0 is a real setting,
 * meaning the campaign's own limit applies, so a missing entry also starts at 0. A missing flag
 * makes yesOrNo start at valid.
 */
function eligibilityFields(store: Store) {
  const entry = store.selectedEligibility;
  return [
    eligibilitySubjectFields(store),
    input('maxQuantity', '独立预约上限', {
      ...WHOLE_NUMBER,
      min: 0,
      value: entry?.configured_max_quantity ?? 0,
      note: '0 表示沿用活动默认上限',
    }),
    yesOrNo('enabled', '名单状态', ['有效', '停用'], entry?.whitelist_enabled),
    textArea('note', '运营备注', { maxlength: 500, value: entry?.note, placeholder: '资格来源、审批单号或客户说明' }),
    hint('只有活动设为“白名单定向”时名单才会限制 H5 参与资格。资格接口会返回当前账户扣除既有有效预约后的可预约数量。'),
  ];
}

/**
 * Only the reason is sent in the body; the reservation's number travels in the path. The quantity
 * is formatted once and used in both the summary and the hint, so that the two agree on what
 * returns to stock.
 */
function cancellationFields(store: Store) {
  const order = selected(store, 'selectedPreAuction');
  const quantity = number(order.trade_num);
  return [
    summary(
      ['预拍单号', order.pre_auction_no],
      ['活动', order.activity_name],
      ['账户 / 数量', `${order.fund_account} · ${quantity} 份`],
    ),
    textArea('reason', '取消原因', {
      maxlength: 500,
      required: true,
      value: '客户申请取消',
      placeholder: '例如：客户申请取消、重复预约或运营纠错',
    }),
    hint(
      `确认后预约状态会变为已取消，并在同一个数据库事务中恢复 ${quantity} 份活动库存。该操作不会影响交易资金或持仓账本。`,
    ),
  ];
}

export const activityForms = {
  activity: defineForm({
    kicker: 'AUCTION CAMPAIGN',
    title: '新建或编辑拍卖活动',
    submit: '保存拍卖活动',
    selections: ['selectedActivity'],
    route: 'POST /api/admin/auction-activities',
    fields: activityFields,
  }),

  eligibility: defineForm({
    kicker: 'PARTICIPATION CONTROL',
    title: '配置活动资格账户',
    submit: '保存参与资格',
    selections: ['selectedEligibility'],
    route: 'POST /api/admin/auction-eligibility',
    fields: eligibilityFields,
  }),

  cancelPreAuction: defineForm({
    kicker: 'RESERVATION CONTROL',
    title: '取消预拍预约',
    submit: '确认取消并恢复库存',
    route: 'POST /api/admin/pre-auction-orders/:preAuctionNo/cancel',
    // Read from the store on sending, so the selection has to stay unchanged while the dialog is
    // open.
    params: (store) => [selected(store, 'selectedPreAuction').pre_auction_no],
    // The quantity is taken from the answer, not from the row that was selected.
    success: (order) => `预约已取消，${number(order.trade_num)} 份库存已恢复`,
    fields: cancellationFields,
  }),
};
