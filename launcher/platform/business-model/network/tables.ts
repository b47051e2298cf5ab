import type { BinaryPlacement, BinaryPosition, Party, Relationship } from '#business-model/domain/party.ts';
import { defineTable } from '../frame/store.ts';

export const parties = defineTable<Party>('party', '业务主体');
/** A SPONSOR relationship runs from the sponsor to the sponsored party. */
export const relationships = defineTable<Relationship>('relationship', '业务关系');
export const positions = defineTable<BinaryPosition>('position', '经营位置');
export const placements = defineTable<BinaryPlacement>('placement', '安置记录');
