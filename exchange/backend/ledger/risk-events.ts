/*
 * Records failed commands as risk events and lists them with the newest first. Recording turns
 * whatever was thrown into a code and a message, masks the identity card number, cuts each text to
 * a fixed length and returns the stored row as a view. The level is not stored with the event but
 * worked out from its error code on request.
 */
import { cutText } from '#runtime/text.ts';
import { insertRow, queryList, queryRow } from '../db/query.ts';
import type { RiskEventRow } from '../db/schema/monitoring.ts';
import type { ExchangeContext, Input } from '../domain/context.ts';
import { nowIso } from '../domain/dates.ts';
import { failureOf } from '../domain/errors.ts';
import { maskSensitive, textOf } from '../domain/input.ts';
import { parseStoredJson, stableJson } from '../domain/json.ts';
import { type PageInput, readPage } from '../domain/paging.ts';

export type RiskLevel = 'HIGH' | 'MEDIUM' | 'LOW';

/** Which command failed, and for whom. */
export interface RiskSubject extends Input<'fundAccount' | 'stockCode' | 'referenceNo'> {
  operation: string;
}

export interface RiskEventView extends RiskEventRow {
  /** Its fields differ from command to command. Empty when the stored text was cut short. */
  request: Record<string, unknown>;
}

const HIGH_RISK_CODES = [
  'INSUFFICIENT_FUNDS',
  'INSUFFICIENT_POSITION',
  'ACCOUNT_TRADING_RESTRICTED',
  'TRADING_DISABLED',
  'BUSINESS_DAY_CLOSED',
  'INSTRUMENT_SUSPENDED',
];
const MEDIUM_RISK_CODES = ['PRICE_OUT_OF_RANGE', 'ORDER_AMOUNT_LIMIT', 'OUTSIDE_TRADING_SESSION'];

/**
 * Upper and lower case are alike here, and a code in neither list, even an unknown one, is LOW.
 */
export function riskEventLevel(errorCode: unknown): RiskLevel {
  const code = textOf(errorCode).toUpperCase();
  if (HIGH_RISK_CODES.includes(code)) return 'HIGH';
  return MEDIUM_RISK_CODES.includes(code) ? 'MEDIUM' : 'LOW';
}

export const riskEventView = (row: RiskEventRow): RiskEventView => ({
  ...row,
  request: parseStoredJson(row.request_json, {}),
});

/**
 * Masks a copy, so the caller's request keeps its number. The stored form looks like
 * 110**********1234.
 */
const withMaskedIdCard = (request: object) =>
  'idCard' in request && request.idCard ? { ...request, idCard: maskSensitive(request.idCard) } : request;

export function recordRiskEvent(
  { db }: ExchangeContext,
  event: RiskSubject & { error: unknown; request?: object },
): RiskEventView {
  // The defaults step in where the failure yields no code or message, as with an error of null.
  const { code = 'INTERNAL_ERROR', message = '交易请求失败' } = failureOf(event.error);
  // Masking comes before the cut. A request whose JSON exceeds 3000 characters is stored
  // incomplete, and its view then shows an empty request.
  const { lastInsertRowid } = insertRow<RiskEventRow>(db, 'risk_events', {
    operation: cutText(event.operation || 'UNKNOWN', 80),
    fund_account: cutText(textOf(event.fundAccount), 100),
    stock_code: cutText(textOf(event.stockCode), 100),
    reference_no: cutText(textOf(event.referenceNo), 160),
    error_code: cutText(code, 100),
    error_message: cutText(message, 500),
    request_json: cutText(stableJson(withMaskedIdCard(event.request ?? {})), 3000),
    created_at: nowIso(),
  });
  return riskEventView(queryRow(db, 'SELECT * FROM risk_events WHERE id = ?', lastInsertRowid));
}

/**
 * The id settles the order of events written at the same instant, so pages stay stable.
 */
export function listRiskEvents({ db }: ExchangeContext, input: PageInput = {}): RiskEventView[] {
  return queryList<RiskEventRow>(db, {
    select: 'SELECT * FROM risk_events',
    orderBy: 'created_at DESC, id DESC',
    page: readPage(input, 100, 500),
  }).map(riskEventView);
}
