/*
 * Admits the parties of the merchant programme in sequence: a region under a plan, a BD profile
 * within that region, then a merchant account that names both. Each step checks the records left
 * by the one before, and payments later look the account up through accountOf.
 */
import type {
  NewMerchantAccount,
  NewMerchantBdProfile,
  NewMerchantRegion,
} from '#business-model/api/operations/merchant.ts';
import { ensure } from '../../refusal.ts';
import type { ProjectCall, Unscoped } from '../frame/routes.ts';
import type { ProjectRecords } from '../frame/store.ts';
import { parties } from '../network/tables.ts';
import { type Account, accounts, bdProfiles, plans, regions } from './tables.ts';

/**
 * Finds the account by its merchant party, not by its own id, and refuses when there is none.
 */
export function accountOf(records: ProjectRecords, merchantPartyId: string): Account {
  const [account] = records.where(accounts, { merchantPartyId });
  ensure(account, '该商户尚未通过准入');
  return account;
}

export function approveRegion({ records }: ProjectCall, body: Unscoped<NewMerchantRegion>) {
  records.find(plans, body.planVersionId);
  ensure(records.find(parties, body.regionPartyId).type === 'organization', '区域运营商必须是企业主体');
  ensure(body.shareRateBps <= 10_000, '区域分成不能超过 100%', 400);
  const rivals = records.where(regions, { territoryCode: body.territoryCode });
  // Exclusivity works both ways: an exclusive contract blocks any newcomer in its territory, and
  // an exclusive newcomer is blocked by any contract there. Several non-exclusive ones can
  // coexist.
  ensure(!rivals.some((rival) => rival.exclusive || body.exclusive), '该区域存在独家冲突');
  return records.add(regions, { ...body, status: 'ACTIVE' });
}

export function createBdProfile({ records }: ProjectCall, body: Unscoped<NewMerchantBdProfile>) {
  records.find(regions, body.regionContractId);
  ensure(records.find(parties, body.bdPartyId).type === 'individual', 'BD 必须是实名个人');
  return records.add(bdProfiles, { ...body, status: 'ACTIVE' });
}

export function onboardAccount({ records }: ProjectCall, body: Unscoped<NewMerchantAccount>) {
  const { bdPartyId, regionContractId } = body;
  const plan = records.find(plans, body.planVersionId);
  ensure(records.find(parties, body.merchantPartyId).type === 'merchant', '商户账户必须属于商户主体');
  // Both ids must match in one profile, so a BD of another region is refused.
  ensure(records.has(bdProfiles, { bdPartyId, regionContractId }), '该 BD 不属于所选区域');
  // Strictly below 100%, so that the merchant keeps something of each payment: 300 and 200 basis
  // points leave 95%.
  ensure(body.concessionRateBps + plan.serviceFeeRateBps < 10_000, '让利与服务费合计必须低于 100%', 400);
  // The account stays APPROVED until its first effective payment makes it ACTIVE, which redeeming
  // points requires.
  return records.add(accounts, { ...body, status: 'APPROVED' });
}
