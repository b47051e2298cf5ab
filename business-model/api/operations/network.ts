/*
 * Binds parties, their relationships and the binary positions to their routes. A position comes
 * about in two requests: it is first created for an owner, and then placed by its id.
 */
import type { Scope } from '../../domain/common-fields.ts';
import type { BinaryPlacement, BinaryPosition, Party, Relationship, Side } from '../../domain/party.ts';
import { create, list, step } from '../rows.ts';

interface NewParty extends Scope {
  type: string;
  displayName: string;
  externalRef?: string;
}

/**
 * The relationship has a direction, so swapping the two parties states something else. It is ended
 * by its own id, not by naming the parties.
 */
export interface NewRelationship extends Scope {
  type: string;
  fromPartyId: string;
  toPartyId: string;
  reason: string;
  startsAt?: string;
}

export interface NewBinaryPosition extends Scope {
  ownerPartyId: string;
  label: string;
}

/**
 * Parent and side are both optional, so `positionId` alone places a position without a parent.
 */
export interface NewBinaryPlacement extends Scope {
  positionId: string;
  parentPositionId?: string;
  /** Only with a parent. */
  side?: Side;
}

export const networkOperations = {
  parties: list<Party>('/api/parties'),
  createParty: create<NewParty, Party>('/api/parties'),
  relationships: list<Relationship>('/api/relationships', 'type'),
  createRelationship: create<NewRelationship, Relationship>('/api/relationships'),
  endRelationship: step('/api/relationships/{relationshipId}/end'),

  binaryPositions: list<BinaryPosition>('/api/binary/positions', 'ownerPartyId'),
  createBinaryPosition: create<NewBinaryPosition, BinaryPosition>('/api/binary/positions'),
  binaryPlacements: list<BinaryPlacement>('/api/binary/placements'),
  placeBinaryPosition: create<NewBinaryPlacement>('/api/binary/placements'),
};
