/*
 * Opens the bank transfer sheet and sends the confirmed transfer. Direction and amount stay in the
 * sheet's controls until confirmation, when sendTransfer reads them back, refuses amounts of zero
 * or less and posts the rest through runMutation.
 */
import { html } from '#runtime/markup.ts';
import { fieldValue } from '../../../shared/elements.ts';
import { yuan } from '../../../shared/format.ts';
import { asNumber } from '../../../shared/numbers.ts';
import { own, post } from '../../api.ts';
import { loadFundsData } from '../../data/services.ts';
import { runMutation } from '../../frame/mutation.ts';
import { activeChoice, openSheet } from '../../frame/sheet.ts';
import { type Choice, tabs, warning } from '../../kit/blocks.ts';
import { field, priceInput } from '../../kit/fields.ts';
import { state } from '../../state.ts';

const DEPOSIT = '1';
const DIRECTIONS: Choice[] = [
  [DEPOSIT, '资金转入'],
  ['2', '资金转出'],
];
const MOBILE_TERMINAL = 102;

/** The deposit limit and the available cash are the funds service's to check. */
function sendTransfer(): Promise<unknown> {
  // The active tab holds the direction; with no active tab the transfer counts as a deposit.
  const direction = activeChoice('data-transfer-direction') ?? DEPOSIT;
  const amount = asNumber(fieldValue('transfer-amount'));
  // Thrown before runMutation, so nothing is sent. The function is not async, so its caller meets
  // a direct throw here instead of a rejected promise.
  if (amount <= 0) throw new Error('请输入有效的转账金额');

  // The amount goes out as text with two decimals: 12.5 becomes "12.50".
  const transfer = own({
    terminal: MOBILE_TERMINAL,
    transfer_direction: direction,
    occur_balance: amount.toFixed(2),
    remark: '移动端本地联调',
  });
  // The funds reload is passed along only if the funds page is the current view at confirmation.
  return runMutation(
    () => post('/333000.htm', transfer, { idempotent: true }),
    direction === DEPOSIT ? '资金已转入' : '资金已转出',
    { reloadOwn: state.view === 'funds' ? loadFundsData : undefined },
  );
}

export function openTransfer(direction = DEPOSIT): void {
  openSheet({
    kicker: '银商转账',
    title: '资金转入 / 转出',
    body: html`
      ${tabs('data-transfer-direction', DIRECTIONS, direction)}
      ${field({
        label: '转账金额',
        hint: `可用 ${yuan(state.funds.available_balance)}`,
        control: priceInput({ id: 'transfer-amount', placeholder: '0.00' }),
      })}
      ${warning('当前使用北京银行本地测试通道，转账成功后将立即记入资产账本。')}`,
    confirm: '确认转账',
    onConfirm: sendTransfer,
  });
}
