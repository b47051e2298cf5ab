/*
 * Keeps price alerts for accounts: sets, lists and cancels them, and triggers those that a price
 * has met. An alert starts active and ends as triggered or cancelled, and each such change goes
 * through changeActiveAlert, whose condition on the status lets only one of them win. Setting an
 * alert saves it, watches the instrument and then evaluates the last price, all inside one
 * command. A trigger also writes a message to the owner and announces both the alert and the
 * message.
 */
import { cutText } from '#runtime/text.ts';
import { account, resolvedAccount, resolveFundAccount } from '../accounts/accounts.ts';
import { namedInstrument } from '../accounts/instruments.ts';
import { insertMessage, MAX_SUBJECT_LENGTH, messagePublished } from '../accounts/messages.ts';
import { Filter } from '../db/filter.ts';
import { insertRow, queryAll, queryList, queryOne, updateRows } from '../db/query.ts';
import { rankSql } from '../db/rank.ts';
import type { PriceAlertDirection, PriceAlertRow } from '../db/schema/funds.ts';
import type { ExchangeContext, Input } from '../domain/context.ts';
import { nowIso } from '../domain/dates.ts';
import { invariant } from '../domain/errors.ts';
import { isOneOf, normalizeCode, trimmed, upperCased } from '../domain/input.ts';
import { escapeMessageHtml } from '../domain/message-rules.ts';
import { money, nonNegativeInteger, toMinorUnits } from '../domain/money.ts';
import { readPage } from '../domain/paging.ts';
import { makeId } from '../domain/record-numbers.ts';
import { runCommand } from '../ledger/commands.ts';
import { announce } from '../ledger/outbox.ts';
import { watch } from './watchlist.ts';

type PriceAlertInput = Input<'fundAccount' | 'stockCode' | 'direction' | 'targetPrice' | 'idempotencyKey'>;

/**
 * An alert joined with its instrument. last_price is the price at the time of reading, whereas
 * triggered_price on the row stays as it was when the alert fired.
 */
interface PriceAlertView extends PriceAlertRow {
  otc_name: string;
  last_price: number;
}

/**
 * The first three fields find the active alert to reuse, and target_price is what moves.
 */
type AlertRule = Pick<PriceAlertRow, 'fund_account' | 'stock_code' | 'direction' | 'target_price'>;

const DIRECTIONS: readonly PriceAlertDirection[] = ['ABOVE', 'BELOW'];
const STATUS_FILTERS = ['ALL', 'ACTIVE', 'TRIGGERED', 'CANCELLED'];

const SELECT_ALERTS = `
  SELECT alert.*, otc_name, last_price
  FROM price_alerts alert JOIN instruments ON instruments.stock_code = alert.stock_code`;

function ownAlert({ db }: ExchangeContext, fundAccount: string, alertNo: string): PriceAlertView {
  // The account is part of the condition, so another account's alert gives the same 404 as a
  // number that does not exist.
  const sql = `${SELECT_ALERTS} WHERE alert_no = ? AND fund_account = ?`;
  const alert = queryOne<PriceAlertView>(db, sql, alertNo, fundAccount);
  invariant(alert, 'PRICE_ALERT_NOT_FOUND', '价格提醒不存在或不属于当前账户', 404);
  return alert;
}

/** Only an active alert changes: triggered and cancelled are final. Tells whether it did. */
function changeActiveAlert({ db }: ExchangeContext, alertNo: string, changes: Partial<PriceAlertRow>): boolean {
  const where = { alert_no: alertNo, status: 'ACTIVE' } as const;
  // The changes come after the default updated_at and may replace it, which lets a trigger store
  // one instant in both triggered_at and updated_at. No updated row means that the alert was no
  // longer active.
  return updateRows<PriceAlertRow>(db, 'price_alerts', { updated_at: nowIso(), ...changes }, where) > 0;
}

export function priceAlertForAccount(
  exchange: ExchangeContext,
  input: Input<'fundAccount' | 'alertNo'>,
): PriceAlertView {
  return ownAlert(exchange, resolvedAccount(exchange, input.fundAccount).fund_account, trimmed(input.alertNo));
}

export function listPriceAlerts(
  exchange: ExchangeContext,
  input: Input<'fundAccount' | 'status' | 'limit'>,
): PriceAlertView[] {
  const { fund_account } = resolvedAccount(exchange, input.fundAccount);
  // A blank status means ALL, which is no stored status and therefore adds no condition to the
  // filter below.
  const status = upperCased(input.status || 'ALL');
  invariant(STATUS_FILTERS.includes(status), 'INVALID_PRICE_ALERT_STATUS', '价格提醒状态无效');
  return queryList(exchange.db, {
    select: SELECT_ALERTS,
    filter: new Filter().equals('fund_account', fund_account).when(status !== 'ALL', 'status = ?', status),
    orderBy: `${rankSql('status', ['ACTIVE', 'TRIGGERED'])}, updated_at DESC, alert_no DESC`,
    page: readPage({ limit: input.limit }, 100, 500),
  });
}

function notifyOwner(exchange: ExchangeContext, alert: PriceAlertView, price: number): void {
  // The message text is HTML, so a name with a character such as & or < must be escaped before it
  // goes in.
  const goods = `${escapeMessageHtml(alert.otc_name)}（${escapeMessageHtml(alert.stock_code)}）`;
  const movement = alert.direction === 'ABOVE' ? '涨至' : '跌至';
  const message = insertMessage(exchange, {
    type: 'PERSONAL_MESSAGE',
    fundAccount: alert.fund_account,
    // A subject that is too long would be refused, and would take somebody else's fill down with it.
    subject: cutText(`价格提醒 · ${alert.otc_name}`, MAX_SUBJECT_LENGTH),
    text:
      `<p>${goods}已${movement}您的目标价 ${money(alert.target_price)} 元。</p>` +
      `<p>当前成交价：${money(price)} 元。提醒仅作行情辅助，请以交易确认页为准。</p>`,
    referenceNo: alert.alert_no,
    publishedBy: 'price-alert-engine',
  });
  announce(exchange, {
    topic: 'price_alert.triggered',
    aggregateType: 'PRICE_ALERT',
    aggregateId: alert.alert_no,
    payload: alert,
  });
  announce(exchange, messagePublished(message));
}

/** Triggers every active alert that the price meets, oldest first. It runs inside the caller's transaction. */
export function evaluatePriceAlerts(exchange: ExchangeContext, input: Input<'stockCode' | 'price'>): PriceAlertView[] {
  const { stock_code } = namedInstrument(exchange, input.stockCode);
  const price = nonNegativeInteger(input.price, 'INVALID_PRICE_ALERT_CURRENT_PRICE', '提醒检查价格无效');
  // The price is bound twice, once for each branch of the CASE. At a price of 1100, an ABOVE alert
  // with target 1050 is met (1100 >= 1050) and a BELOW alert with target 1050 is not. A price
  // equal to the target meets both directions.
  const met = queryAll<PriceAlertRow>(
    exchange.db,
    `SELECT * FROM price_alerts
     WHERE stock_code = ? AND status = 'ACTIVE'
       AND CASE direction WHEN 'ABOVE' THEN ? >= target_price ELSE ? <= target_price END
     ORDER BY created_at, alert_no`,
    stock_code,
    price,
    price,
  );

  const triggered: PriceAlertView[] = [];
  for (const { alert_no, fund_account } of met) {
    const now = nowIso();
    const outcome = { status: 'TRIGGERED', triggered_price: price, triggered_at: now, updated_at: now } as const;
    // An alert that is no longer active by now is passed over, so its owner gets no message for
    // it.
    if (!changeActiveAlert(exchange, alert_no, outcome)) continue;
    // Read again after the update, so that the event payload and the result show the triggered
    // status and price, not the row as it was selected.
    const alert = ownAlert(exchange, fund_account, alert_no);
    notifyOwner(exchange, alert, price);
    triggered.push(alert);
  }
  return triggered;
}

/** An account has one active alert for an instrument and direction; setting it again moves its target. */
function saveAlert(exchange: ExchangeContext, rule: AlertRule): string {
  const active = queryOne<PriceAlertRow>(
    exchange.db,
    `SELECT * FROM price_alerts
     WHERE fund_account = ? AND stock_code = ? COLLATE NOCASE AND direction = ? AND status = 'ACTIVE'`,
    rule.fund_account,
    rule.stock_code,
    rule.direction,
  );
  if (active) {
    changeActiveAlert(exchange, active.alert_no, { target_price: rule.target_price });
    return active.alert_no;
  }
  // The insert names no status, so the row takes the column's default. The evaluation that follows
  // looks only at ACTIVE rows.
  const alertNo = makeId('ALR');
  const now = nowIso();
  insertRow<PriceAlertRow>(exchange.db, 'price_alerts', {
    ...rule,
    alert_no: alertNo,
    created_at: now,
    updated_at: now,
  });
  return alertNo;
}

/** Also puts the instrument on the watchlist. A target that the last price already meets triggers at once. */
export function setPriceAlert(exchange: ExchangeContext, input: PriceAlertInput): PriceAlertView {
  const fundAccount = resolveFundAccount(exchange, input.fundAccount);
  const direction = upperCased(input.direction || 'ABOVE');
  invariant(isOneOf(DIRECTIONS, direction), 'INVALID_PRICE_ALERT_DIRECTION', '提醒方向必须为涨至或跌至');
  const targetPrice = toMinorUnits(input.targetPrice, 'target_price');
  invariant(targetPrice > 0, 'INVALID_PRICE_ALERT_PRICE', '目标价格必须大于 0');
  // Built from the resolved account, the normalized code and the parsed price, so that the same
  // wish spelled differently makes an equal request.
  const request = { fundAccount, stockCode: normalizeCode(input.stockCode), direction, targetPrice };

  return runCommand(exchange, { scope: `PRICE_ALERT_SET:${fundAccount}`, key: input.idempotencyKey, request }, () => {
    const { fund_account } = account(exchange, fundAccount);
    const { stock_code, last_price } = namedInstrument(exchange, request.stockCode);
    // The order matters: the alert must be saved before the evaluation can see it, and it is read
    // back last to show the outcome. With a last price of 1100, a new ABOVE alert at 1050 is
    // returned as already triggered. The evaluation covers the whole instrument, so other active
    // alerts that this price meets fire too.
    const alertNo = saveAlert(exchange, { fund_account, stock_code, direction, target_price: targetPrice });
    watch(exchange, fund_account, stock_code);
    evaluatePriceAlerts(exchange, { stockCode: stock_code, price: last_price });
    return ownAlert(exchange, fund_account, alertNo);
  });
}

export function cancelPriceAlert(
  exchange: ExchangeContext,
  input: Input<'fundAccount' | 'alertNo' | 'idempotencyKey'>,
): PriceAlertView & { already_cancelled: boolean } {
  const request = { fundAccount: resolveFundAccount(exchange, input.fundAccount), alertNo: trimmed(input.alertNo) };
  const scope = `PRICE_ALERT_CANCEL:${request.fundAccount}`;
  return runCommand(exchange, { scope, key: input.idempotencyKey, request }, () => {
    // The status is taken before the change, so already_cancelled tells whether an earlier call
    // did the work. An active alert gives false and a cancelled one true. A triggered alert stays
    // triggered and gives false.
    const { alert_no, fund_account, status } = priceAlertForAccount(exchange, request);
    changeActiveAlert(exchange, alert_no, { status: 'CANCELLED' });
    return { ...ownAlert(exchange, fund_account, alert_no), already_cancelled: status === 'CANCELLED' };
  });
}
