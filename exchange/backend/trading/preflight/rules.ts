import { resolvedAccount, statusAllows } from '../../accounts/accounts.ts';
import { namedInstrument } from '../../accounts/instruments.ts';
import type { AccountRow } from '../../db/schema/accounts.ts';
import type { InstrumentRow } from '../../db/schema/instruments.ts';
import type { ExchangeContext, Input } from '../../domain/context.ts';
import { DomainError } from '../../domain/errors.ts';
import { checkedMultiply, toMinorUnits } from '../../domain/money.ts';
import type { Side } from '../../domain/sides.ts';
import { calculateFee, priceBand } from '../pricing.ts';
import { type AtInstant, marketRefusal, marketSession, tradingSchedule } from '../trading-hours.ts';
import { SIDE_NAMES } from '../views.ts';

export interface BlockingReason {
  code: string;
  message: string;
  details?: unknown;
}

export interface Preflight {
  member: AccountRow;
  goods: InstrumentRow;
  blockers: Blockers;
}

export type PreflightInput = Input<'fundAccount' | 'stockCode' | 'amount'> & AtInstant;

/** Where a command stops at the first rule that fails, a preflight collects them all, one for each code. */
export class Blockers {
  readonly reasons: BlockingReason[] = [];

  get allowed(): boolean {
    return this.reasons.length === 0;
  }

  add(code: string, message: string, details?: unknown): void {
    if (this.reasons.some((reason) => reason.code === code)) return;
    this.reasons.push(details === undefined ? { code, message } : { code, message, details });
  }

  require(condition: unknown, code: string, message: string, details?: unknown): void {
    if (!condition) this.add(code, message, details);
  }

  /** Runs a step that may refuse. A refusal becomes a reason, and gives no result. */
  attempt<Result>(step: () => Result): Result | undefined {
    try {
      return step();
    } catch (error) {
      if (!(error instanceof DomainError)) throw error;
      this.add(error.code, error.message);
      return undefined;
    }
  }
}

/** An unknown account or instrument is the only thing that a preflight fails on. */
export function startPreflight(exchange: ExchangeContext, input: PreflightInput): Preflight {
  return {
    member: resolvedAccount(exchange, input.fundAccount),
    goods: namedInstrument(exchange, input.stockCode),
    blockers: new Blockers(),
  };
}

export const restrictionOf = (holder: AccountRow) => ({
  trading_status: holder.trading_status,
  reason: holder.status_reason,
});

function checkMarket(exchange: ExchangeContext, { blockers }: Preflight, instant: Date | undefined) {
  const schedule = tradingSchedule(exchange, instant);
  const refusal = marketRefusal(schedule);
  if (refusal) blockers.add(refusal.code, refusal.message, refusal.details);
  return { open: !refusal, ...marketSession(schedule) };
}

function checkAccount({ member, blockers }: Preflight, side: Side) {
  const allowed = statusAllows(member.trading_status, side);
  const message = `账户当前状态 ${member.trading_status}，不允许${SIDE_NAMES[side]}`;
  blockers.require(allowed, 'ACCOUNT_TRADING_RESTRICTED', message, restrictionOf(member));
  return {
    trading_status: member.trading_status,
    status_reason: member.status_reason,
    side_allowed: allowed,
    cash_available: member.cash_available,
  };
}

function checkInstrument({ goods, blockers }: Preflight) {
  blockers.require(goods.enabled, 'INSTRUMENT_SUSPENDED', '该拍品当前已停牌');
  const band = priceBand(goods);
  return {
    otc_name: goods.otc_name,
    enabled: Boolean(goods.enabled),
    last_price: goods.last_price,
    last_close_price: goods.last_close_price,
    lower_price: band.lower,
    upper_price: band.upper,
    max_order_amount: goods.max_order_amount,
    commission_rate_ppm: goods.commission_rate_ppm,
    min_fee: goods.min_fee,
  };
}

/** The first rules of every preflight, and the groups of the answer that describe them. */
export function checkConditions(exchange: ExchangeContext, preflight: Preflight, side: Side, instant?: Date) {
  const market = checkMarket(exchange, preflight, instant);
  const account = checkAccount(preflight, side);
  return { market, instrument: checkInstrument(preflight), account };
}

/** The quantity, or 0 when it is not a positive whole number. One above the order limit is still estimated. */
export function checkQuantity(
  { goods, blockers }: Preflight,
  amount: unknown,
  messages: { notInteger: string; overLimit: string },
): number {
  const quantity = Number(amount);
  if (!Number.isSafeInteger(quantity) || quantity <= 0) {
    blockers.add('INVALID_INTEGER', messages.notInteger);
    return 0;
  }
  const limit = goods.max_order_amount;
  blockers.require(quantity <= limit, 'ORDER_AMOUNT_LIMIT', `${messages.overLimit} ${limit}`);
  return quantity;
}

/** The price in minor units, or 0 when it cannot be read. */
export function checkPrice({ blockers }: Preflight, value: unknown, field: string, whenZero: string): number {
  const price = blockers.attempt(() => toMinorUnits(value, field));
  blockers.require(price !== 0, 'INVALID_PRICE', whenZero);
  return price ?? 0;
}

/** Both figures are 0 when there is nothing to price, or when the product overflows. */
export function estimateFill({ goods, blockers }: Preflight, price: number, quantity: number, label: string) {
  const notional = blockers.attempt(() => checkedMultiply(price, quantity, label)) ?? 0;
  return { notional, fee: notional > 0 ? calculateFee(notional, goods) : 0 };
}

export function checkHolding({ blockers }: Preflight, quantity: number, available: number, details?: unknown): void {
  const message = `可用持仓不足，当前最多可卖 ${available} 份`;
  blockers.require(quantity <= available, 'INSUFFICIENT_POSITION', message, details);
}
