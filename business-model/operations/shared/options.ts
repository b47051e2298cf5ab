import { type BinaryPosition, type Party, positionName } from '../../domain/party.ts';
import type { Option } from '../../kit/controls.tsx';

export function partyChoices(parties: Party[]): Option[] {
  return parties.map(({ id, displayName }) => ({ value: id, label: displayName }));
}

export function positionChoices({ parties, positions }: { parties: Party[]; positions: BinaryPosition[] }): Option[] {
  return positions.map((position) => ({ value: position.id, label: positionName(parties, position) }));
}

/** A choice that has been made stays; an empty one takes the suggested record, if there is one. */
export function chosenOr(chosen: string, suggested?: { id: string }): string {
  return chosen || (suggested?.id ?? '');
}
