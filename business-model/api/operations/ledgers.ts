/*
 * Binds commerce orders, settlement runs, reconciliation and the ledgers and balances around them
 * to their routes, with a separate set for binary settlement. Actions on an order or a run carry
 * its id in the path. Lists name their optional filters after the route, and callers pass the
 * values in that same order.
 */
import type { Evidence, PeriodBounds, Scope } from '../../domain/common-fields.ts';
import type {
  CommerceOrder,
  EarningLedgerEntry,
  OperationsOverview,
  ReconciliationRun,
  SettlementRun,
  VolumeLedgerEntry,
  WalletBalance,
} from '../../domain/ledgers.ts';
import { command, create, getList, list, step, summary, withQuery } from '../rows.ts';

/**
 * Price and volumes are per unit, so they are not multiplied by `quantity` beforehand. All three
 * volumes are required; one that does not apply is sent as 0.
 */
export interface NewOrderLine {
  sku: string;
  quantity: number;
  unitPriceMinor: number;
  unitVolumes: { RV: number; PV: number; BV: number };
}

/**
 * The buyer and the owner of the volume are separate required fields, so an order for oneself
 * names the same party twice.
 */
export interface NewCommerceOrder extends Scope {
  orderNo: string;
  buyerPartyId: string;
  volumeOwnerPartyId: string;
  /** Binary network projects only. */
  volumeOwnerPositionId?: string;
  currency: string;
  lines: NewOrderLine[];
}

/**
 * Lines are named by id with a quantity, so a part of an order can be refunded. The caller
 * supplies `idempotencyKey`, which has to stay the same when the same refund is sent again.
 */
export interface OrderRefund extends Scope {
  reason: string;
  idempotencyKey: string;
  lines: { orderLineId: string; quantity: number }[];
}

/**
 * Shared by the sponsor and management reward lists; reordering it would reorder the arguments of
 * both.
 */
const rewardFilters = ['settlementRunId', 'beneficiaryPartyId', 'sourcePartyId'];

/**
 * An empty string skips a filter: `earningLedger('t', 'p', '', 'b')` sends `beneficiaryPartyId=b`
 * and no `settlementRunId`.
 */
export const ledgerOperations = {
  operationsOverview: summary<OperationsOverview>('/api/operations/overview'),
  runFinanceReconciliation: create<Scope & PeriodBounds & Evidence>('/api/finance/reconciliation-runs'),
  financeReconciliationRuns: list<ReconciliationRun>('/api/finance/reconciliation-runs'),

  commerceOrders: list<CommerceOrder>('/api/commerce/orders'),
  createCommerceOrder: create<NewCommerceOrder>('/api/commerce/orders'),
  payOrder: step('/api/commerce/orders/{orderId}/pay'),
  deliverOrder: step('/api/commerce/orders/{orderId}/deliver'),
  confirmOrder: step('/api/commerce/orders/{orderId}/confirm'),
  refundOrder: command<OrderRefund>('/api/commerce/orders/{orderId}/refund'),
  volumeLedger: list<VolumeLedgerEntry>('/api/volume-ledger', 'orderId'),
  reversals: list('/api/reversals', 'orderId'),

  settlementRuns: list<SettlementRun>('/api/settlement-runs', 'planVersionId'),
  calculateSettlement: create<object>('/api/settlement-runs'),
  approveSettlement: step('/api/settlement-runs/{settlementRunId}/approve'),
  // The run is a required value here, so an empty one still travels as `settlementRunId=`, where
  // `list` would drop it.
  rankSnapshots: (tenantId: string, projectId: string, settlementRunId: string) =>
    getList(withQuery('/api/rank-snapshots', { tenantId, projectId, settlementRunId })),
  earningLedger: list<EarningLedgerEntry>('/api/earning-ledger', 'settlementRunId', 'beneficiaryPartyId'),
  ruleExecutionTraces: list('/api/rule-execution-traces', 'settlementRunId', 'reversalRecordId', 'partyId'),
  walletBalances: list<WalletBalance>('/api/wallet-balances'),
  walletLedger: list('/api/wallet-ledger', 'partyId'),
  earningClawbacks: list('/api/earning-clawbacks', 'beneficiaryPartyId'),

  calculateBinarySettlement: create<object>('/api/binary/settlement-runs'),
  binaryPairingEntries: list('/api/binary/pairing-entries', 'settlementRunId', 'positionId'),
  binarySponsorRewardEntries: list('/api/binary/sponsor-reward-entries', ...rewardFilters),
  binaryManagementRankSnapshots: list('/api/binary/management-rank-snapshots', 'settlementRunId', 'partyId'),
  binaryManagementRewardEntries: list('/api/binary/management-reward-entries', ...rewardFilters),
  binaryPlanTransitions: list('/api/binary/plan-transitions'),
  binaryLegBalances: list('/api/binary/leg-balances', 'settlementRunId', 'positionId', 'side'),
  binaryPairConsumptions: list('/api/binary/pair-consumptions', 'settlementRunId', 'pairingEntryId'),
};
