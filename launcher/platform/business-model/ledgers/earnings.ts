import type { EarningLedgerEntry } from '#business-model/domain/ledgers.ts';

/** One line of a settlement, before it is booked. */
export type Earning = Pick<EarningLedgerEntry, 'beneficiaryPartyId' | 'earningCode' | 'amountMinor'>;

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
