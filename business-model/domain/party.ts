export interface Party {
  id: string;
  /** "individual", "organization", "store" or "merchant". */
  type: string;
  displayName: string;
  status: string;
  externalRef?: string;
}

export interface Relationship {
  id: string;
  type: string;
  fromPartyId: string;
  toPartyId: string;
  reason: string;
  startsAt: string;
  /** Absent while the relationship is in force. */
  endsAt?: string;
  /** Customer attributions only. */
  protectedUntil?: string;
  createdAt: string;
}

/** The party's display name, or the id itself when the list lacks it. */
export function partyName(parties: readonly Party[], partyId: string): string {
  return parties.find((party) => party.id === partyId)?.displayName ?? partyId;
}

export interface BinaryPosition {
  id: string;
  label: string;
  ownerPartyId: string;
}

export type Side = 'LEFT' | 'RIGHT';

/** Where a position hangs in the placement tree. A root has neither parent nor side. */
export interface BinaryPlacement {
  id: string;
  positionId: string;
  parentPositionId?: string;
  side?: Side;
  /** How many levels below the wanted parent the first free place was. */
  spilloverDepth: number;
  placedAt: string;
}

/** A position's label, with the name of its owner. */
export function positionName(parties: readonly Party[], { label, ownerPartyId }: BinaryPosition): string {
  return `${label} · ${partyName(parties, ownerPartyId)}`;
}

/** Only active individuals take part in attributions and quality reviews. */
export function eligibleParties(parties: readonly Party[]): Party[] {
  return parties.filter(({ type, status }) => type === 'individual' && status === 'active');
}
