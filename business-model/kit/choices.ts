// What a select offers, and which record it starts on.
import { type BinaryPosition, type Party, partyName, positionName } from '../domain/party.ts';
import type { Option } from './controls.tsx';

/** The wanted id while the list still holds it, else the fallback's; empty without either. */
export function keptId(items: readonly { id: string }[], wanted: string, fallback: { id: string } | undefined): string {
  return items.some(({ id }) => id === wanted) ? wanted : (fallback?.id ?? '');
}

export function partyOptions(parties: readonly Party[]): Option[] {
  return parties.map(({ id, displayName }) => ({ value: id, label: displayName }));
}

export function partyOptionsByIds(parties: readonly Party[], partyIds: readonly string[]): Option[] {
  return partyIds.map((value) => ({ value, label: partyName(parties, value) }));
}

export function positionOptions({ parties, positions }: { parties: Party[]; positions: BinaryPosition[] }): Option[] {
  return positions.map((position) => ({ value: position.id, label: positionName(parties, position) }));
}

/** A choice that has been made stays; an empty one takes the suggested record, if there is one. */
export function chosenOr(chosen: string, suggested?: { id: string }): string {
  return chosen || (suggested?.id ?? '');
}
