import { tonedChange } from '../../../shared/pieces.ts';
import type { Answer } from '../../frame/api.ts';
import { money } from '../../frame/format.ts';

export type OperatingReport = Answer<'GET /api/admin/operating-report'>;
export type ReportDay = OperatingReport['days'][number];

/** The sign stands before the currency sign, and is a true minus. */
export const signedMoney = (fen: number): string => (fen < 0 ? '−' : '+') + money(Math.abs(fen));

export const netInflow = ({ net_fund_inflow: fen }: ReportDay) => tonedChange(fen, signedMoney(fen));
