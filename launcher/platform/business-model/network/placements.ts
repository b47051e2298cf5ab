/*
 * Creates positions for parties and places them in a binary tree. A position is first created,
 * then placed once, either as a root or under a position that already has a place. The tree exists
 * only as placement rows, each naming its parent and side, and a free place is found by following
 * those rows.
 */
import type { NewBinaryPlacement, NewBinaryPosition } from '#business-model/api/operations/network.ts';
import type { Side } from '#business-model/domain/party.ts';
import { ensure } from '../../refusal.ts';
import type { Unscoped } from '../frame/routes.ts';
import type { ProjectRecords } from '../frame/store.ts';
import { parties, placements, positions } from './tables.ts';

export function createPosition(records: ProjectRecords, fields: Unscoped<NewBinaryPosition>) {
  const { modelType, config } = records.project;
  ensure(modelType === 'binary_network', '只有二叉网络模型可以创建经营位置');
  const owner = records.find(parties, fields.ownerPartyId);
  const held = records.where(positions, { ownerPartyId: owner.id }).length;
  // With a limit of 3, a party holding 2 gets a third and is then refused. A missing limit becomes
  // NaN, which refuses every position.
  ensure(held < Number(config.maxPositionsPerIdentity), '该主体的经营位置已达上限');
  return records.add(positions, fields);
}

/** Walks down the outer edge of one leg. */
function firstFreePlace(records: ProjectRecords, parentPositionId: string, side: Side, spilloverDepth = 0) {
  // If B holds A's left and B's left is free, a request for A's left returns B, left, depth 1.
  const [occupant] = records.where(placements, { parentPositionId, side });
  if (!occupant) return { parentPositionId, side, spilloverDepth };
  ensure(records.project.config.spillover, '该区位已被占用');
  return firstFreePlace(records, occupant.positionId, side, spilloverDepth + 1);
}

export function placePosition(records: ProjectRecords, fields: Unscoped<NewBinaryPlacement>) {
  const { positionId, parentPositionId, side } = fields;
  const isPlaced = (id: string) => records.has(placements, { positionId: id });
  records.find(positions, positionId);
  // Together with the check that the parent is placed, this keeps the tree free of loops: a
  // position being placed cannot be its own parent or stand above it.
  ensure(!isPlaced(positionId), '该位置已经安置，安置不可变更');
  ensure(!parentPositionId === !side, '上级位置与左右区必须同时给出', 400);
  ensure(!parentPositionId || isPlaced(parentPositionId), '上级位置尚未安置');
  const place = parentPositionId && side ? firstFreePlace(records, parentPositionId, side) : { spilloverDepth: 0 };
  return records.add(placements, { positionId, ...place, placedAt: records.store.now() });
}
