import type { Party } from '../../domain/party.ts';
import type { Option } from '../../kit/controls.tsx';

/** The wanted id while the list still holds it, else the fallback's; empty without either. */
export function keptId(items: readonly { id: string }[], wanted: string, fallback: { id: string } | undefined): string {
  return items.some(({ id }) => id === wanted) ? wanted : (fallback?.id ?? '');
}

/** Only active individuals take part in attributions and quality reviews. */
export function eligibleParties(parties: readonly Party[]): Party[] {
  return parties.filter(({ type, status }) => type === 'individual' && status === 'active');
}

export function partyOptions(parties: readonly Party[]): Option[] {
  return parties.map(({ id, displayName }) => ({ value: id, label: displayName }));
}

/** A reversed copy of a list that the server gives oldest first. */
export function latestFirst<Row>(rows: readonly Row[]): Row[] {
  return [...rows].reverse();
}

/** A copy with the largest row first; equal rows keep the server's order. */
export function largestFirst<Row>(rows: readonly Row[], sizeOf: (row: Row) => number): Row[] {
  return [...rows].sort((a, b) => sizeOf(b) - sizeOf(a));
}
