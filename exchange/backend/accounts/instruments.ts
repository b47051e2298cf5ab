/*
 * Saves instruments, looks them up by code and derives the commission view from a row. Request
 * values are converted to a complete set of columns, with the commission as whole parts per
 * million, before anything is written. A save then reads the row back, announces it on the event
 * bus if there is one, and returns it.
 */
import { queryAll, queryOne, upsertRow } from '../db/query.ts';
import type { InstrumentRow } from '../db/schema/instruments.ts';
import type { ExchangeContext, Input } from '../domain/context.ts';
import { invariant } from '../domain/errors.ts';
import { booleanFlag, normalizeCode, textOf, toFlag } from '../domain/input.ts';
import { positiveInteger, toMinorUnits } from '../domain/money.ts';

type InstrumentInput = Input<
  'stockCode' | 'name' | 'lastPrice' | 'commissionRate' | 'minFee' | 'otcPercent' | 'maxOrderAmount' | 'enabled'
>;

interface CommissionView {
  commissionRate: string;
  /** In fen, unlike the other amounts that the legacy pages get. */
  miniPoundage: string;
}

/**
 * Scale between the decimal rate in requests and the whole number in the row: 0.003 is stored as
 * 3000.
 */
const PARTS_PER_MILLION = 1_000_000;

/** Finds the code in any letter case; the row carries the spelling that every other table uses. */
export function instrument({ db }: ExchangeContext, stockCode: unknown, { requireEnabled = true } = {}): InstrumentRow {
  const code = textOf(stockCode);
  const row = queryOne<InstrumentRow>(db, 'SELECT * FROM instruments WHERE stock_code = ?', code);
  invariant(row, 'STOCK_NOT_FOUND', `藏品 ${code} 不存在`, 404);
  // Checked after existence, so an unknown code gives 404 and a suspended one 409.
  invariant(row.enabled || !requireEnabled, 'INSTRUMENT_SUSPENDED', `藏品 ${code} 已停牌`, 409);
  return row;
}

export const listInstruments = ({ db }: ExchangeContext): InstrumentRow[] =>
  queryAll<InstrumentRow>(db, 'SELECT * FROM instruments ORDER BY stock_code');

/** The instrument that a request names, suspended or not. */
export const namedInstrument = (exchange: ExchangeContext, stockCode: unknown): InstrumentRow =>
  instrument(exchange, normalizeCode(stockCode), { requireEnabled: false });

function readInstrument(input: InstrumentInput) {
  // These defaults replace undefined only; a null rate goes on to `Number(null)`, which is 0.
  const { commissionRate = 0.003, minFee = '1.00', otcPercent = 0.03, maxOrderAmount = 10_000 } = input;
  const code = normalizeCode(input.stockCode);
  const price = toMinorUnits(input.lastPrice, 'lastPrice');
  // Rounding removes binary fraction noise and anything finer than one part per million.
  const feeRate = Math.round(Number(commissionRate) * PARTS_PER_MILLION);
  const band = Number(otcPercent);
  const maxQuantity = positiveInteger(maxOrderAmount, 'maxOrderAmount');
  // The safe-integer test also refuses NaN and Infinity, which text such as "abc" would produce.
  invariant(Number.isSafeInteger(feeRate) && feeRate >= 0, 'INVALID_COMMISSION', '佣金比例不能为负数');
  invariant(band >= 0 && band <= 1, 'INVALID_OTC_PERCENT', '价格浮动比例必须在 0 至 1 之间');
  // One price fills last, close and open, so overwriting an instrument resets all three.
  return {
    stock_code: code,
    otc_name: textOf(input.name || code),
    last_price: price,
    last_close_price: price,
    open_price: price,
    commission_rate_ppm: feeRate,
    min_fee: toMinorUnits(minFee, 'minFee'),
    otc_percent: band,
    max_order_amount: maxQuantity,
    enabled: toFlag(booleanFlag(input.enabled)),
  };
}

/** Creates an instrument or overwrites one, which keeps its totals and moves its price band at once. */
export function createInstrument(exchange: ExchangeContext, input: InstrumentInput): InstrumentRow {
  const columns = readInstrument(input);
  upsertRow<InstrumentRow>(exchange.db, 'instruments', columns, { key: ['stock_code'] });
  // Read without the enabled check, because the instrument may just have been saved as suspended.
  const row = namedInstrument(exchange, columns.stock_code);
  exchange.eventBus?.publish('instrument.updated', { stock_code: row.stock_code, enabled: Boolean(row.enabled) });
  return row;
}

/**
 * Turns the stored rate back into a decimal, 3000 into "0.003", but leaves the minimum fee in
 * minor units.
 */
export function commissionOf({ commission_rate_ppm, min_fee }: InstrumentRow): CommissionView {
  return { commissionRate: String(commission_rate_ppm / PARTS_PER_MILLION), miniPoundage: String(min_fee) };
}

/**
 * Uses the default lookup, so a suspended instrument is refused here.
 */
export const commission = (exchange: ExchangeContext, stockCode: unknown): CommissionView =>
  commissionOf(instrument(exchange, stockCode));
