/*
 * Fills a new project of a seeded model with sample parties, sponsor links and, for the binary
 * model, placed positions. It uses the same creation functions as the routes for links and
 * positions, so seeded ones meet the same checks.
 */
import type { ModelType } from '#business-model/domain/project.ts';
import type { ProjectRecords } from '../frame/store.ts';
import { createPosition, placePosition } from './placements.ts';
import { createRelationship } from './relationships.ts';
import { parties } from './tables.ts';

/**
 * Order matters: the first becomes the root of the tree.
 */
const PEOPLE = ['王悦', '李航', '赵敏', '孙杰', '吴桐', '郑岚'];

/** The two commercial models start empty: their parties come in through their own onboarding. */
const SEEDED_MODELS: ModelType[] = ['experience_partner', 'health_community', 'binary_network'];

/** Joins each id but the first to an earlier one, so that they fill a binary tree level by level. */
function treeLinks(ids: string[]) {
  // The children of index i sit at 2i + 1 and 2i + 2. With six ids, 0 gets 1 and 2, 1 gets 3 and
  // 4, and 2 gets 5; later slices are empty.
  return ids.flatMap((parent, index) =>
    ids.slice(2 * index + 1, 2 * index + 3).map((child, leg) => ({ parent, child, leg })),
  );
}

function seedPlacements(records: ProjectRecords, partyIds: string[]): void {
  const ids = partyIds.map((ownerPartyId) => createPosition(records, { ownerPartyId, label: '主位置' }).id);
  // The root must be placed first, since a parent has to be placed before its children.
  // `treeLinks` keeps that order below it.
  placePosition(records, { positionId: ids[0] ?? '' });
  for (const { parent, child, leg } of treeLinks(ids)) {
    placePosition(records, { positionId: child, parentPositionId: parent, side: leg === 0 ? 'LEFT' : 'RIGHT' });
  }
}

export function seedNetwork(records: ProjectRecords): void {
  const { modelType } = records.project;
  if (!SEEDED_MODELS.includes(modelType)) return;
  const partyIds = PEOPLE.map((displayName, index) => {
    const externalRef = `M-${1001 + index}`;
    return records.add(parties, { type: 'individual', displayName, externalRef, status: 'active' }).id;
  });
  // Sponsors and positions are linked by the same function, so both trees have the same shape.
  for (const { parent, child } of treeLinks(partyIds)) {
    createRelationship(records, { type: 'SPONSOR', fromPartyId: parent, toPartyId: child, reason: '入会推荐' });
  }
  if (modelType === 'binary_network') seedPlacements(records, partyIds);
  else records.add(parties, { type: 'store', displayName: '滨江体验店', externalRef: 'S-01', status: 'active' });
}
