/*
 * Admits partners to a channel, grants them territories and takes their claims for campaigns.
 * Admission comes first: both other steps look up the partner record it creates and refuse a party
 * without one. All checks precede the insert, so a refused request adds nothing.
 */
import type {
  NewChannelAuthorization,
  NewChannelMdfClaim,
  NewChannelPartner,
} from '#business-model/api/operations/channel.ts';
import { ensure } from '../../refusal.ts';
import type { ProjectCall, Unscoped } from '../frame/routes.ts';
import type { ProjectRecords } from '../frame/store.ts';
import { parties } from '../network/tables.ts';
import { authorizations, mdfClaims, type Partner, partners, plans } from './tables.ts';

/**
 * Takes the first record if a party was admitted more than once.
 */
function partnerOf(records: ProjectRecords, partnerPartyId: string): Partner {
  const [partner] = records.where(partners, { partnerPartyId });
  ensure(partner, '该主体尚未完成渠道准入');
  return partner;
}

export function onboardPartner({ records }: ProjectCall, body: Unscoped<NewChannelPartner>) {
  const { tiers } = records.find(plans, body.planVersionId);
  ensure(records.find(parties, body.partnerPartyId).type === 'organization', '渠道伙伴必须是企业主体');
  ensure(
    tiers.some(({ code }) => code === body.tierCode),
    '制度中没有该伙伴等级',
  );
  ensure(body.evidenceRefs.length >= 3, '准入需要 KYC、信用和培训三项证据');
  // Uniqueness is checked on the agreement, not on the party.
  ensure(!records.has(partners, { agreementRef: body.agreementRef }), '合同编号已被使用');
  return records.add(partners, { ...body, status: 'ACTIVE' });
}

export function grantAuthorization({ records }: ProjectCall, body: Unscoped<NewChannelAuthorization>) {
  const { territoryCode, productLineCode, partnerPartyId } = body;
  const { regionalExclusivity } = records.find(plans, body.planVersionId);
  const { agreementEndsAt, certificationExpiresAt } = partnerOf(records, partnerPartyId);
  ensure(
    body.validUntil <= agreementEndsAt && body.validUntil <= certificationExpiresAt,
    '授权有效期不得超过合同和认证',
  );
  // With no holder the loop is skipped and even an exclusive grant passes. With a holder,
  // exclusivity on any side blocks it: the plan's, the existing grant's or the requested one's.
  for (const held of records.where(authorizations, { territoryCode, productLineCode })) {
    ensure(held.partnerPartyId !== partnerPartyId, '该伙伴已获得此区域与产品线的授权');
    ensure(!(regionalExclusivity || held.exclusive || body.exclusive), '该区域与产品线存在独家冲突');
  }
  return records.add(authorizations, { ...body, status: 'ACTIVE' });
}

export function submitMdfClaim({ records }: ProjectCall, body: Unscoped<NewChannelMdfClaim>) {
  records.find(plans, body.planVersionId);
  // Called for its refusal alone; the record is not needed.
  partnerOf(records, body.partnerPartyId);
  ensure(body.campaignStartsAt < body.campaignEndsAt, '活动结束时间必须晚于开始时间', 400);
  return records.add(mdfClaims, { ...body, status: 'SUBMITTED' });
}
