/** What several views need to know of the exchange's records. */

import { html, type Markup } from '#runtime/markup.ts';
import { pill, type Status, statusPill, twoLines } from '../../shared/pieces.ts';
import type { Choice } from '../../shared/select.ts';
import type { StateRow, Store } from './store.ts';

/** Listed, and filled in part. */
const ACTIVE_STATUS = [2, 7];

const TRADING_STATUSES: Record<string, Status> = {
  ACTIVE: ['正常', 'success'],
  BUY_ONLY: ['只买', 'pending'],
  SELL_ONLY: ['只卖', 'pending'],
  SUSPENDED: ['暂停', 'denied'],
};

export function isActive(order: StateRow<'entrusts'>): boolean {
  return ACTIVE_STATUS.includes(order.entrust_status) && order.remaining_amount > 0;
}

export function instrumentMap(store: Store): Map<string, StateRow<'instruments'>> {
  return new Map(store.state.instruments.map((instrument) => [instrument.stock_code, instrument]));
}

export const totalCash = (account: StateRow<'accounts'>): number => account.cash_available + account.cash_frozen;

export const accountChoice = ({ fund_account, user_name }: StateRow<'accounts'>): Choice => [
  fund_account,
  `${fund_account} · ${user_name}`,
];

export const accountChoices = (store: Store): Choice[] => store.state.accounts.map(accountChoice);

export const accountFilterChoices = (store: Store): Choice[] => [['', '全部账户'], ...accountChoices(store)];

export function instrumentChoices(store: Store): Choice[] {
  return store.state.instruments.map(({ stock_code, otc_name }) => [stock_code, `${stock_code} · ${otc_name}`]);
}

/** Looks up display names; a code without a loaded instrument stands for itself. */
export function instrumentNames(store: Store): (stockCode: string) => string {
  const instruments = instrumentMap(store);
  return (stockCode) => instruments.get(stockCode)?.otc_name ?? stockCode;
}

export const accountCell = (row: { fund_account: string; user_name: string }): Markup =>
  twoLines(row.fund_account, row.user_name);

export const instrumentCell = (row: { otc_name: string; stock_code: string }): Markup =>
  twoLines(row.otc_name, row.stock_code);

export const tradingStatusPill = (status: string): Markup => statusPill(TRADING_STATUSES, status, 'pending');

/** The outcome of one of the backend's integrity checks. */
export function auditStatus(audit: { ok: boolean; issues: readonly unknown[] } | undefined, passed: string): Status {
  return audit?.ok ? [passed, 'success'] : [`${audit?.issues.length ?? 0} 项异常`, 'denied'];
}

/** A report's own check, for a container of the class `audit-verdict`. */
export function auditVerdict(status: Status, headline: string, note: string): Markup {
  return html`${pill(...status)}${twoLines(headline, note)}`;
}

/** Puts a record in the place of the one with the same key, or at the head of the list. */
export function putRecord<Row>(rows: Row[], record: NoInfer<Row>, key: keyof Row): void {
  const index = rows.findIndex((row) => row[key] === record[key]);
  if (index < 0) rows.unshift(record);
  else rows[index] = record;
}
