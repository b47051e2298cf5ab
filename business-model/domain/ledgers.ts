// The books that every model type shares. Amounts are minor units, times ISO-8601 UTC text.

export type OrderStatus = 'created' | 'paid' | 'delivered' | 'effective' | 'partially_refunded' | 'refunded';

export interface OrderLine {
  id: string;
  sku: string;
  quantity: number;
  refundedQuantity: number;
}

export interface CommerceOrder {
  id: string;
  orderNo: string;
  buyerPartyId: string;
  volumeOwnerPartyId: string;
  currency: string;
  grossAmountMinor: number;
  status: OrderStatus;
  lines: OrderLine[];
  createdAt: string;
  updatedAt: string;
}

export interface VolumeLedgerEntry {
  id: string;
  partyId: string;
  orderId: string;
  orderLineId: string;
  volumeType: string;
  /** "POST" for a posting; anything else is a reversal, whose amount may come with either sign. */
  direction: string;
  amount: number;
  idempotencyKey: string;
  effectiveAt: string;
  createdAt: string;
}

export interface EarningLedgerEntry {
  id: string;
  beneficiaryPartyId: string;
  earningCode: string;
  amountMinor: number;
  planVersionId: string;
  settlementRunId: string;
  createdAt: string;
}

export type SettlementStatus = 'calculated' | 'approved' | 'voided';

export interface SettlementRun {
  id: string;
  modelType: string;
  periodStart: string;
  periodEnd: string;
  totalEarningsMinor: number;
  poolBudgetMinor: number;
  periodCapLossMinor: number;
  status: SettlementStatus;
  createdAt: string;
}

/** One for each party and currency. */
export interface WalletBalance {
  partyId: string;
  currency?: string;
  availableMinor: number;
}

export interface ReconciliationCheck {
  code: string;
  message: string;
  /** Anything but "FAILED" counts as passed. */
  status: string;
  deltaMinor: number;
}

export interface ReconciliationRun {
  /** "MATCHED" when every check passed. */
  status: string;
  checks: ReconciliationCheck[];
  createdAt: string;
}

export interface CurrencySummary {
  currency: string;
  grossMinor: number;
  refundedMinor: number;
  earningsMinor: number;
  walletAvailableMinor: number;
}

export interface OperationsOverview {
  generatedAt: string;
  partyCount: number;
  activePartyCount: number;
  transactionCount: number;
  /** The first one is the project's primary currency. */
  currencySummaries: CurrencySummary[];
  settlementRunCount: number;
  approvedSettlementCount: number;
  pendingApprovalCount: number;
  riskAlertCount: number;
  /** Newest first. */
  recentSettlementRuns: SettlementRun[];
  activePlanVersion?: number;
  volumeByType: Record<string, number>;
  pointLiabilityMinor: number;
  /** Absent while no points are outstanding. */
  pointCoverageBps?: number;
}
