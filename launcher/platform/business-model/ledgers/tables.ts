import type { NewOrderLine } from '#business-model/api/operations/ledgers.ts';
import type {
  CommerceOrder,
  EarningLedgerEntry,
  OrderLine,
  ReconciliationRun,
  SettlementRun,
  VolumeLedgerEntry,
} from '#business-model/domain/ledgers.ts';
import { defineTable } from '../frame/store.ts';

export interface Order extends CommerceOrder {
  volumeOwnerPositionId?: string;
  lines: (OrderLine & NewOrderLine)[];
  refundedMinor: number;
  /** Absent until the order has been confirmed. */
  effectiveAt?: string;
}

export interface Run extends SettlementRun {
  planVersionId: string;
  currency: string;
}

interface Reversal {
  orderId: string;
  reason: string;
  idempotencyKey: string;
  amountMinor: number;
}

/** One side of a double entry. The platform's side names no party. */
export interface WalletEntry {
  partyId?: string;
  currency: string;
  amountMinor: number;
  /** The run, execution or refund that moved the money. */
  sourceId: string;
}

export const orders = defineTable<Order>('order', '订单');
export const reversals = defineTable<Reversal>('reversal', '冲回记录');
/** Reversals are negative, so a plain sum is the net volume. */
export const volumeEntries = defineTable<VolumeLedgerEntry & { positionId?: string }>('volume', '业绩流水');
export const settlementRuns = defineTable<Run>('run', '结算批次');
export const earnings = defineTable<EarningLedgerEntry>('earning', '收益明细');
export const walletEntries = defineTable<WalletEntry>('wallet', '钱包流水');
export const reconciliationRuns = defineTable<ReconciliationRun>('reconciliation', '对账记录');
