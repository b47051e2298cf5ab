/*
 * Holds the types and wording for execution batches that the audit table and the evidence dialog
 * share, so both describe a batch alike.
 */
import type { Markup } from '#runtime/markup.ts';
import { number } from '../../../shared/format.ts';
import { type Status, twoLines } from '../../../shared/pieces.ts';
import type { Answer } from '../../frame/api.ts';
import { money } from '../../frame/format.ts';

export type BatchReport = Answer<'GET /api/admin/execution-batches'>;
export type Batch = BatchReport['batches'][number];

export const PLAN_STATUSES: Record<Batch['plan_status'], Status> = {
  VERIFIED: ['指纹有效', 'success'],
  INVALID: ['指纹异常', 'denied'],
  LEGACY: ['历史批次', 'pending'],
};

/**
 * Any side other than BUY reads as a sale.
 */
export const takerSide = ({ side }: Batch): Status => (side === 'BUY' ? ['主动买入', 'buy'] : ['主动卖出', 'sell']);

export const fillPath = (batch: Batch): string =>
  `${number(batch.executed_amount)} 份 · ${number(batch.trade_count)} 笔`;

/**
 * Asks for just the two amounts, so that batches and single fills both fit.
 */
export function turnoverCell({ balance, settlement_amount }: { balance: number; settlement_amount: number }): Markup {
  return twoLines(money(balance), `结算 ${money(settlement_amount)}`);
}
