/*
 * Tests whether a project's ledgers agree with one another and stores the outcome as a
 * reconciliation run. Each check reduces its tables to one signed difference, where 0 means
 * agreement. The run matches when all differences are 0; otherwise it is stored as mismatched, and
 * the request still succeeds.
 */
import type { Evidence, PeriodBounds } from '#business-model/domain/common-fields.ts';
import { amountOf, checkPeriod, total } from '../frame/figures.ts';
import type { ProjectCall } from '../frame/routes.ts';
import type { ProjectRecords } from '../frame/store.ts';
import { earnings, reconciliationRuns, settlementRuns, volumeEntries, walletEntries } from '../ledgers/tables.ts';
import { walletBalances } from '../ledgers/wallets.ts';
import { pointEconomics, standingPart } from '../merchant/points.ts';
import { clawbacks, liabilities, payables, payments, redemptions } from '../merchant/tables.ts';
import { turnoverOf } from './overview.ts';

interface Check {
  code: string;
  message: string;
  /** 0 when the books agree. */
  difference(records: ProjectRecords): number;
}

const runTotals = (rows: { totalEarningsMinor: number }[]) => total(rows, (run) => run.totalEarningsMinor);

const CHECKS: Check[] = [
  {
    code: 'WALLET_DOUBLE_ENTRY',
    message: '钱包分录借贷相等',
    // Entries are signed, so a transfer booked as -500 and +500 sums to 0.
    difference: (records) => amountOf(records.all(walletEntries)),
  },
  {
    code: 'SETTLEMENT_EARNINGS',
    message: '收益明细合计等于结算批次总额',
    difference: (records) => amountOf(records.all(earnings)) - runTotals(records.all(settlementRuns)),
  },
  {
    code: 'SETTLEMENT_BUDGET',
    message: '各批次收益不超过拨款预算',
    // Taken run by run so that an underspent run cannot hide an overspent one: 300 over and 500
    // under gives 300, not -200.
    difference: (records) =>
      total(records.all(settlementRuns), (run) => Math.max(0, run.totalEarningsMinor - run.poolBudgetMinor)),
  },
  {
    code: 'WALLET_BALANCES',
    message: '钱包余额等于已入账收益减去追缴',
    // Runs that await approval are left out, so their earnings must not show in the balances yet.
    difference(records) {
      const due = runTotals(records.where(settlementRuns, { status: 'approved' })) - amountOf(records.all(clawbacks));
      return total(walletBalances(records), (balance) => balance.availableMinor) - due;
    },
  },
  {
    code: 'MERCHANT_PAYABLES',
    message: '商户应付等于未退款分账加积分承兑',
    // A payment counts with the part that standingPart leaves of its payable, a redemption with
    // its full value.
    difference(records) {
      const fromPayments = total(records.all(payments), (payment) =>
        standingPart(payment, payment.merchantPayableMinor),
      );
      const fromPoints = total(records.all(redemptions), (redemption) => redemption.valueMinor);
      return amountOf(records.all(payables)) - fromPayments - fromPoints;
    },
  },
  {
    code: 'POINT_LIABILITY',
    message: '积分流水合计等于未履约负债',
    // Rows of kind POINT_DEBT are excluded from the movements, so adding one does not change this
    // difference.
    difference(records) {
      const movements = records.all(liabilities).filter(({ kind }) => kind !== 'POINT_DEBT');
      return amountOf(movements) - pointEconomics(records).pointLiabilityMinor;
    },
  },
  {
    code: 'POINT_FUNDING',
    message: '积分专项资金覆盖未履约负债',
    // A surplus passes. Funding of 800 against a liability of 1,000 gives -200.
    difference(records) {
      const { pointFundingMinor, pointLiabilityMinor } = pointEconomics(records);
      return Math.min(0, pointFundingMinor - pointLiabilityMinor);
    },
  },
  {
    code: 'REFUND_LIMITS',
    message: '退款不超过原交易金额',
    difference: (records) =>
      total(turnoverOf(records), (entry) => Math.max(0, entry.refundedMinor - entry.grossAmountMinor)),
  },
  {
    code: 'IDEMPOTENCY_KEYS',
    message: '业绩与积分流水的幂等键唯一',
    // Both tables share one key space, so a key used once in each counts as a duplicate. Three
    // rows with the same key give 2; this delta is a count, not an amount.
    difference(records) {
      const keys = [...records.all(volumeEntries), ...records.all(liabilities)].map((entry) => entry.idempotencyKey);
      return keys.length - new Set(keys).size;
    },
  },
];

/** Compares the books as they stand; the period and the evidence are only recorded. */
export function reconcile({ records }: ProjectCall, body: PeriodBounds & Evidence) {
  checkPeriod(body);
  // Destructuring detaches difference from its check, so an implementation must not use "this".
  const checks = CHECKS.map(({ code, message, difference }) => {
    const deltaMinor = difference(records);
    return { code, message, deltaMinor, status: deltaMinor === 0 ? 'PASSED' : 'FAILED' };
  });
  const status = checks.every(({ deltaMinor }) => deltaMinor === 0) ? 'MATCHED' : 'MISMATCHED';
  return records.add(reconciliationRuns, { ...body, status, checks });
}
