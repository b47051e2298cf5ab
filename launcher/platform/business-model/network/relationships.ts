/*
 * Creates, ends and looks up relationships between parties. Ending one only stamps `endsAt`, so
 * the row stays available for questions about the past, such as which attribution held when an
 * order was created. The checks on new SPONSOR links keep each party to one sponsor in force,
 * which lets `uplineOf` follow a single chain to its top.
 */
import type { NewRelationship } from '#business-model/api/operations/network.ts';
import type { Relationship } from '#business-model/domain/party.ts';
import { ensure } from '../../refusal.ts';
import { daysAfter } from '../frame/figures.ts';
import type { Unscoped } from '../frame/routes.ts';
import type { ProjectRecords } from '../frame/store.ts';
import { parties, relationships } from './tables.ts';

/**
 * In force means having no end; `startsAt` is not consulted.
 */
export function inForce(records: ProjectRecords, filter: Partial<Relationship>): Relationship[] {
  return records.where(relationships, filter).filter(({ endsAt }) => !endsAt);
}

/** The party's sponsors, the direct one first. */
export function uplineOf(records: ProjectRecords, partyId: string): string[] {
  const [link] = inForce(records, { type: 'SPONSOR', toPartyId: partyId });
  return link ? [link.fromPartyId, ...uplineOf(records, link.fromPartyId)] : [];
}

function protectionEnd({ project }: ProjectRecords, type: string, startsAt: string): string | undefined {
  // `??` falls back only when the first setting is absent, so an explicit 0 switches protection
  // off instead of using the referral window.
  const days = Number(project.config.customerProtectionDays ?? project.config.referralWindowDays);
  return type === 'CUSTOMER_ATTRIBUTION' && days > 0 ? daysAfter(startsAt, days) : undefined;
}

export function createRelationship(records: ProjectRecords, fields: Unscoped<NewRelationship>): Relationship {
  const { type, fromPartyId, toPartyId, startsAt = records.store.now() } = fields;
  records.find(parties, fromPartyId);
  records.find(parties, toPartyId);
  ensure(fromPartyId !== toPartyId, '来源主体与目标主体不能相同', 400);
  ensure(inForce(records, { type, fromPartyId, toPartyId }).length === 0, '相同的关系已经生效');
  if (type === 'SPONSOR') {
    ensure(uplineOf(records, toPartyId).length === 0, '目标主体已有生效的推荐人');
    // If A sponsors B and B sponsors C, C's upline is [B, A], so C cannot sponsor A. A loop would
    // make `uplineOf` recurse without end.
    ensure(!uplineOf(records, fromPartyId).includes(toPartyId), '推荐关系不能形成循环');
  }
  // `startsAt` follows the spread so that the default replaces an undefined value from the
  // request.
  return records.add(relationships, { ...fields, startsAt, protectedUntil: protectionEnd(records, type, startsAt) });
}

export function endRelationship(records: ProjectRecords, id: string): Relationship {
  const relationship = records.find(relationships, id);
  ensure(!relationship.endsAt, '该关系已经结束');
  relationship.endsAt = records.store.now();
  return relationship;
}
