/*
 * Defines three dialogs for fund accounts: saving an account, moving money between bank and
 * account, and changing what an account may trade. Each is a plain definition passed to
 * defineForm. Its fields are rendered when the dialog opens, while route, params and success come
 * into play once it is submitted. The status form needs a selected row: it reads selectedAccount
 * for its fields on opening and again for the path on sending.
 */
import { number } from '../../shared/format.ts';
import { money } from '../frame/format.ts';
import { accountChoices } from '../frame/records.ts';
import type { Store } from '../frame/store.ts';
import { defineForm, requestFiled, selected } from './definition.ts';
import { choicesOf, hint, input, recordPreview, select, textArea, YUAN } from './fields.ts';

const DIRECTIONS = choicesOf({ DEPOSIT: '充值入账', WITHDRAWAL: '提现出账' });

const TRADING_STATUSES = choicesOf({
  ACTIVE: '正常交易',
  BUY_ONLY: '只允许买入',
  SELL_ONLY: '只允许卖出',
  SUSPENDED: '暂停全部交易',
});

/**
 * Throws through selected() when no account is chosen, which happens before the dialog is shown.
 * The select starts at the account's present status, so a form sent untouched repeats that status.
 * The preview shows the raw code, such as BUY_ONLY, and not its label. The account number is not
 * among the fields, as params puts it in the path.
 */
function accountStatusFields(store: Store) {
  const { fund_account, user_name, trading_status, cash_frozen, status_reason } = selected(store, 'selectedAccount');
  return [
    recordPreview(
      '资金账户',
      `${fund_account} · ${user_name}`,
      `当前状态：${trading_status} · 冻结资金 ${money(cash_frozen)}`,
    ),
    select('status', '交易状态', TRADING_STATUSES, { required: true, value: trading_status }),
    input('reason', '限制原因', { maxlength: 500, value: status_reason, placeholder: '限制账户时必填' }),
    hint(
      '切换为“只买”“只卖”或“暂停”时，系统会在同一事务内撤销不再允许的活动委托并释放冻结资产；恢复正常时原因会自动清空。',
    ),
  ];
}

export const accountForms = {
  account: defineForm({
    kicker: 'CAPITAL ACCOUNT',
    title: '新增或更新资金账户',
    submit: '保存账户',
    route: 'POST /api/admin/accounts',
    success: requestFiled,
    // The undefined min must come after the spread, where it overrides the 0.01 of YUAN, so that a
    // balance of 0.00 is not below a lower bound. The step of 0.01 and the required flag stay.
    fields: () => [
      input('fundAccount', '资金账号', { required: true, placeholder: '例如 TESTBUY01' }),
      input('userName', '账户名称', { required: true, placeholder: '测试买方' }),
      input('balance', '可用资金（元）', { ...YUAN, min: undefined, placeholder: '100000.00', full: true }),
    ],
  }),

  fundTransfer: defineForm({
    kicker: 'BANK EXCHANGE TRANSFER',
    title: '模拟银商资金划转',
    submit: '确认并立即入账',
    route: 'POST /api/admin/fund-transfers',
    // Direction, amount and number come from the answer and not from what was typed, so the
    // message shows the transfer as the backend returned it.
    success: (transfer) =>
      `${transfer.transfer_direction_name} ${money(transfer.occur_balance)} 已入账，单号 ${transfer.transfer_no}`,
    // The amount is in yuan as typed, from 0.01 to 30000 in steps of 0.01. These bounds are fixed
    // when the form is rendered and do not follow the chosen direction.
    fields: (store) => [
      select('fundAccount', '资金账户', accountChoices(store), { required: true }),
      select('direction', '划转方向', DIRECTIONS, { required: true }),
      input('amount', '划转金额（元）', { ...YUAN, max: 30000, placeholder: '1000.00', full: true }),
      textArea('remark', '运营备注', {
        maxlength: 500,
        value: '管理端本地银商划转测试',
        placeholder: '例如：本地联调充值、提现功能验收',
      }),
      hint(
        '本地联调会立即改变账户可用资金并写入哈希链账本。充值单笔不超过 30,000 元；提现不能超过当前可用资金，不会保存支付密码或接触真实银行。',
      ),
    ],
  }),

  accountStatus: defineForm({
    kicker: 'ACCOUNT RISK CONTROL',
    title: '设置账户交易状态',
    submit: '确认状态变更',
    route: 'POST /api/admin/accounts/:fundAccount/trading-status',
    // Fills :fundAccount from the store at sending time, so selectedAccount must still be the
    // record shown in the preview. No selections are listed for this form, so a save leaves it in
    // place.
    params: (store) => [selected(store, 'selectedAccount').fund_account],
    success: (account) => `账户状态已更新，自动撤销 ${number(account.cancelled_entrust_count)} 笔委托`,
    fields: accountStatusFields,
  }),
};
