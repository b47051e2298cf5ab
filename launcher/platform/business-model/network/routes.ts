/*
 * Declares the network's HTTP routes, the body each write accepts, and the seed for a new project.
 * The readers settle the shape of a body; rules that depend on stored records are left to the
 * functions the routes call. Only the creation of a party is handled here in full.
 */
import { ensure } from '../../refusal.ts';
import { oneOf, optional, text, time } from '../frame/readers.ts';
import { listing, OPERATE, type Topic, write } from '../frame/routes.ts';
import { createPosition, placePosition } from './placements.ts';
import { createRelationship, endRelationship } from './relationships.ts';
import { seedNetwork } from './seed.ts';
import { parties, placements, positions, relationships } from './tables.ts';

const newParty = {
  type: oneOf('individual', 'organization', 'store', 'merchant'),
  displayName: text,
  externalRef: optional(text),
};

/**
 * `createRelationship` gives two of these types rules of their own: SPONSOR is checked for a
 * single sponsor and for loops, and CUSTOMER_ATTRIBUTION may receive a protection end.
 */
const newRelationship = {
  type: oneOf(
    'SPONSOR',
    'PLACEMENT',
    'ADVISOR',
    'STORE_SERVICE',
    'QUALIFIED_MARKET',
    'TERRITORY',
    'CHANNEL_ACCOUNT',
    'DEAL_OWNER',
    'BD_MERCHANT',
    'CUSTOMER_ATTRIBUTION',
  ),
  fromPartyId: text,
  toPartyId: text,
  reason: text,
  startsAt: optional(time),
};

const newPosition = { ownerPartyId: text, label: text };
/**
 * Parent and side are each optional here because a root has neither; `placePosition` refuses one
 * without the other.
 */
const newPlacement = { positionId: text, parentPositionId: optional(text), side: optional(oneOf('LEFT', 'RIGHT')) };

export const network: Topic = {
  routes: [
    listing('/parties', parties),
    write('/parties', OPERATE, newParty, ({ records }, body) => {
      const { externalRef } = body;
      // Parties without an external reference are not compared, so many may lack one.
      ensure(!externalRef || !records.has(parties, { externalRef }), '外部编号已被其他主体使用');
      return records.add(parties, { ...body, status: 'active' });
    }),
    listing('/relationships', relationships, 'type'),
    write('/relationships', OPERATE, newRelationship, ({ records }, body) => createRelationship(records, body)),
    write('/relationships/:id/end', OPERATE, {}, ({ records, id }) => endRelationship(records, id)),
    listing('/binary/positions', positions, 'ownerPartyId'),
    write('/binary/positions', OPERATE, newPosition, ({ records }, body) => createPosition(records, body)),
    listing('/binary/placements', placements),
    write('/binary/placements', OPERATE, newPlacement, ({ records }, body) => placePosition(records, body)),
  ],
  seed: seedNetwork,
};
