import { formatMoney } from '../../kit/format.ts';

/** Both commercial models create their plans in this currency, and show every amount in it. */
export const PLAN_CURRENCY = 'USD';

/** Whole dollars. */
export const money = (minor: number) => formatMoney(minor, PLAN_CURRENCY, 0);

/** 1250 gives "12.5%". */
export const rate = (bps: number) => `${bps / 100}%`;

export const exclusivity = (exclusive: boolean) => (exclusive ? '独家' : '非独家');
