/*
 * Keeps wallets as an append-only list of paired entries and derives balances by summing them, so
 * no balance is stored anywhere.
 */
import type { WalletBalance } from '#business-model/domain/ledgers.ts';
import type { ProjectRecords } from '../frame/store.ts';
import { type WalletEntry, walletEntries } from './tables.ts';

/** Credits a party and debits the platform; a negative amount claws money back. */
export function postToWallet(records: ProjectRecords, { partyId, ...entry }: Required<WalletEntry>): void {
  // Taking partyId out of the entry is what leaves the second row without a party. A credit of 500
  // writes 500 and -500, so both rows sum to zero.
  records.add(walletEntries, { ...entry, partyId });
  records.add(walletEntries, { ...entry, amountMinor: -entry.amountMinor });
}

export function walletBalances(records: ProjectRecords): WalletBalance[] {
  const balances = new Map<string, WalletBalance>();
  for (const { partyId, currency, amountMinor } of records.all(walletEntries)) {
    // Skips the platform's side of each pair.
    if (!partyId) continue;
    const key = `${partyId}:${currency}`;
    // Balances are kept apart by currency, and clawbacks can take one below zero.
    balances.set(key, { partyId, currency, availableMinor: (balances.get(key)?.availableMinor ?? 0) + amountMinor });
  }
  return [...balances.values()];
}
