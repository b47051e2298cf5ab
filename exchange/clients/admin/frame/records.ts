/** What several views need to know of the exchange's records. */

import type { Choice } from '../../shared/select.ts';
import type { StateRow, Store } from './store.ts';

/** Listed, and filled in part. */
const ACTIVE_STATUS = [2, 7];

export function isActive(order: StateRow<'entrusts'>): boolean {
  return ACTIVE_STATUS.includes(order.entrust_status) && order.remaining_amount > 0;
}

export function instrumentMap(store: Store): Map<string, StateRow<'instruments'>> {
  return new Map(store.state.instruments.map((instrument) => [instrument.stock_code, instrument]));
}

export const accountChoice = ({ fund_account, user_name }: StateRow<'accounts'>): Choice => [
  fund_account,
  `${fund_account} · ${user_name}`,
];

export const accountChoices = (store: Store): Choice[] => store.state.accounts.map(accountChoice);

export const accountFilterChoices = (store: Store): Choice[] => [['', '全部账户'], ...accountChoices(store)];

export function instrumentChoices(store: Store): Choice[] {
  return store.state.instruments.map(({ stock_code, otc_name }) => [stock_code, `${stock_code} · ${otc_name}`]);
}
