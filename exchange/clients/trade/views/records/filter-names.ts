/*
 * Maps the codes of the record filters to the Chinese names shown for them.
 */
import { PROOF_LABELS } from '../../../../shared/record-filter.ts';

export const TYPE_NAMES = { ALL: '全部记录', ENTRUSTS: '委托记录', TRADES: '成交记录', BATCHES: '原子批次' };
export const SIDE_NAMES = { ALL: '全部方向', BUY: '买入', SELL: '卖出' };
export const PROOF_NAMES = { ALL: '全部凭证', ...PROOF_LABELS };
