/*
 * Reports how much of a holding can be taken out, and records applications to take it. An
 * application runs as one member command: account, instrument, quantity and handover details are
 * checked first, then the quantity moves from the enabled to the frozen part of the position, and
 * last a PENDING row is inserted and announced. The identity number is checked in full but leaves
 * here only in its masked form, both in the request handed to the command and in the stored row.
 */
import { account } from '../accounts/accounts.ts';
import { isMobileNumber } from '../accounts/customer-fields.ts';
import { namedInstrument } from '../accounts/instruments.ts';
import { ensurePosition } from '../accounts/positions.ts';
import { execute, insertRow } from '../db/query.ts';
import type { PositionRow } from '../db/schema/instruments.ts';
import type { PickupApplicationRow } from '../db/schema/pickup.ts';
import type { ExchangeContext, Input } from '../domain/context.ts';
import { nowIso } from '../domain/dates.ts';
import { ensureChanged, invariant } from '../domain/errors.ts';
import { maskSensitive, normalizeCode, textField, textOf, trimmed } from '../domain/input.ts';
import { checkedMultiply, positiveInteger } from '../domain/money.ts';
import { normalizePickupDate, normalizePickupType } from '../domain/pickup-rules.ts';
import { makeId } from '../domain/record-numbers.ts';
import { withLedger } from '../ledger/asset-ledger.ts';
import { memberCommand } from '../ledger/commands.ts';
import { announcePickup, type PickupView } from './pickups.ts';

export type PickupInput = Input<
  | 'fundAccount'
  | 'stockCode'
  | 'amount'
  | 'pickingType'
  | 'pickingDate'
  | 'pickingAddress'
  | 'pickingName'
  | 'phoneCode'
  | 'idCard'
  | 'remark'
  | 'idempotencyKey'
>;

const IDENTITY_NUMBER = /^\d{17}[\dXx]$/;
const INSUFFICIENT = 'INSUFFICIENT_PICKUP_POSITION';

export function pickupAvailability(exchange: ExchangeContext, input: Input<'fundAccount' | 'stockCode'>) {
  const member = account(exchange, trimmed(input.fundAccount));
  const goods = namedInstrument(exchange, input.stockCode);
  const position = ensurePosition(exchange, member.fund_account, goods.stock_code);
  // Only the enabled part can be applied for. With 100 held and 4 frozen by an earlier
  // application, current_amount is 100, delivery_amount 96 and frozen_amount 4.
  return {
    fund_account: member.fund_account,
    user_name: member.user_name,
    stock_code: goods.stock_code,
    otc_code: goods.stock_code,
    otc_name: goods.otc_name,
    current_amount: position.current_amount,
    delivery_amount: position.enable_amount,
    frozen_amount: position.frozen_amount,
    min_pickup_num: 1,
    self_pick_min_amount: 1,
  };
}

/** The request as the idempotency record and a risk event keep it, so with the identity number masked. */
const requestRecord = (input: PickupInput) => ({
  fundAccount: trimmed(input.fundAccount),
  stockCode: normalizeCode(input.stockCode),
  amount: textOf(input.amount),
  pickingType: textOf(input.pickingType),
  pickingDate: textOf(input.pickingDate),
  pickingAddress: textOf(input.pickingAddress),
  pickingName: textOf(input.pickingName),
  phoneCode: textOf(input.phoneCode),
  idCard: maskSensitive(input.idCard),
  remark: textOf(input.remark),
});

/** How, when, where and to whom the goods go. */
function readHandover(input: PickupInput) {
  const type = normalizePickupType(input.pickingType);
  const date = normalizePickupDate(input.pickingDate);
  const address = textField(input.pickingAddress, '', 500);
  const name = textField(input.pickingName, '', 100);
  const phone = textField(input.phoneCode, '', 30);
  const idCard = textField(input.idCard, '', 30);
  invariant(address, 'PICKUP_ADDRESS_REQUIRED', '提货地址不能为空');
  invariant(name, 'PICKUP_NAME_REQUIRED', '提货人或收货人不能为空');
  invariant(isMobileNumber(phone), 'INVALID_PICKUP_PHONE', '联系电话格式不正确');
  // Only a self pickup must carry an identity number. The test needs the unmasked value: a masked
  // one lacks the 17 leading digits and is refused, so masking has to wait until the return below.
  invariant(type !== 'SELF' || IDENTITY_NUMBER.test(idCard), 'INVALID_PICKUP_ID_CARD', '自提身份证号码格式不正确');
  return {
    picking_type: type,
    picking_date: date,
    picking_address: address,
    picking_name: name,
    phone_code: phone,
    id_card: maskSensitive(idCard),
    remark: textField(input.remark),
  };
}

function freezeGoods(exchange: ExchangeContext, position: PositionRow, quantity: number, pickupNo: string): void {
  const { fund_account: fundAccount, stock_code: stockCode } = position;
  // The total in current_amount stays as it is; the quantity only changes sides, so 100 enabled
  // and 0 frozen become 96 and 4 for a quantity of 4. The last condition keeps enable_amount from
  // going below zero even if the position has changed since it was read.
  const sql = `
    UPDATE positions SET enable_amount = enable_amount - ?, frozen_amount = frozen_amount + ?
    WHERE fund_account = ? AND stock_code = ? AND enable_amount >= ?`;
  const batch = { eventType: 'PICKUP_APPLY', referenceNo: pickupNo, positions: [{ fundAccount, stockCode }] };
  withLedger(exchange, batch, () => {
    const { changes } = execute(exchange.db, sql, quantity, quantity, fundAccount, stockCode, quantity);
    // No changed row means that the condition on enable_amount failed, and the refusal ends the
    // command before an application is inserted.
    ensureChanged(changes, INSUFFICIENT, '可提货数量已发生变化，请刷新后重试');
  });
}

/** Applies to take goods out, and freezes them until that is decided. Trading status and hours play no part. */
export function createPickupApplication(exchange: ExchangeContext, input: PickupInput): PickupView {
  const request = requestRecord(input);
  const { fundAccount, stockCode } = request;
  const risk = { operation: 'PICKUP_APPLY', fundAccount, stockCode };
  return memberCommand(exchange, { scope: `PICKUP:${fundAccount}`, key: input.idempotencyKey, request, risk }, () => {
    account(exchange, fundAccount);
    const goods = namedInstrument(exchange, stockCode);
    const quantity = positiveInteger(input.amount, 'occur_amount');
    const handover = readHandover(input);
    const position = ensurePosition(exchange, fundAccount, goods.stock_code);
    const available = position.enable_amount;
    // Checked here as well as in the UPDATE, because this refusal can name the quantity that is
    // still available.
    invariant(available >= quantity, INSUFFICIENT, `可提货数量不足，当前可提 ${available}`, 409);

    // Made before the freeze, since the ledger batch and the application row must carry the same
    // number.
    const pickupNo = makeId('PCK');
    const now = nowIso();
    freezeGoods(exchange, position, quantity, pickupNo);
    // The handover fields arrive validated and masked. express_fee is last_price times the
    // quantity, fixed at the moment of application, so a later price change does not alter it.
    insertRow<PickupApplicationRow>(exchange.db, 'pickup_applications', {
      pickup_no: pickupNo,
      fund_account: fundAccount,
      stock_code: goods.stock_code,
      occur_amount: quantity,
      ...handover,
      express_fee: checkedMultiply(goods.last_price, quantity, 'pickupValue'),
      status: 'PENDING',
      created_at: now,
      updated_at: now,
    });
    // Reads the row back from the database, so it has to follow the insert.
    return announcePickup(exchange, 'pickup.submitted', pickupNo);
  });
}
