// The arithmetic that the sandboxes of binary plans and of policies share.

import { ratioBps, total } from '../frame/figures.ts';
import type { ProjectRecords } from '../frame/store.ts';
import type { Earning } from '../ledgers/settlements.ts';
import { type Order, volumeEntries } from '../ledgers/tables.ts';

export const amountOf = (lines: readonly Earning[]) => total(lines, (line) => line.amountMinor);

export const earningKey = (line: Earning) => `${line.beneficiaryPartyId}:${line.earningCode}`;

export function earning(beneficiaryPartyId: string, earningCode: string, amountMinor: number): Earning {
  return { beneficiaryPartyId, earningCode, amountMinor };
}

/** One line for each beneficiary and earning code, and none for nothing. */
export function merged(lines: readonly Earning[]): Earning[] {
  const sums = new Map<string, Earning>();
  for (const line of lines) {
    const earlier = sums.get(earningKey(line))?.amountMinor ?? 0;
    sums.set(earningKey(line), { ...line, amountMinor: earlier + line.amountMinor });
  }
  return [...sums.values()].filter((line) => line.amountMinor !== 0);
}

/** Each beneficiary's lines are paid in their order until the cap is reached. A cap of 0 is none. */
export function capped(lines: readonly Earning[], capMinor: number): Earning[] {
  const paid = new Map<string, number>();
  const cut = lines.map((line) => {
    const earlier = paid.get(line.beneficiaryPartyId) ?? 0;
    const amountMinor = capMinor > 0 ? Math.min(line.amountMinor, capMinor - earlier) : line.amountMinor;
    paid.set(line.beneficiaryPartyId, earlier + amountMinor);
    return { ...line, amountMinor };
  });
  return merged(cut);
}

/** The volume of these orders, net of refunds. It is counted in whole currency units. */
export function volumeOf(records: ProjectRecords, sold: readonly Order[], volumeType: string): number {
  const entries = sold.flatMap(({ id }) => records.where(volumeEntries, { orderId: id, volumeType }));
  return total(entries, (entry) => entry.amount);
}

export function payoutGate(earningsMinor: number, basisMinor: number, maximumPayoutBps: number) {
  const payoutBps = ratioBps(earningsMinor, basisMinor);
  const warnings: string[] = [];
  if (basisMinor <= 0) warnings.push('该周期没有有效订单，拨出率基数为 0');
  if (payoutBps > maximumPayoutBps) warnings.push('实际拨出率超过制度门槛');
  return { passed: warnings.length === 0, payoutBps, maximumPayoutBps, warnings };
}
