/*
 * Reads everything the channel pages show about a project as one object of lists and derives small
 * lookups from it. The snapshot's type is inferred from the loader, so the set of requests defines
 * its shape. Pages receive it inside a workspace, and the helpers below take the whole snapshot
 * and pick the lists they need.
 */
import { api } from '../../api/api.ts';
import type { Project } from '../../domain/project.ts';
import { partyOptionsByIds } from '../../kit/choices.ts';
import type { Option } from '../../kit/controls.tsx';
import { readAll } from '../../kit/use-loader.ts';
import type { Workspace } from '../commercial/workspace.ts';

export function loadChannelSnapshot({ tenantId, id }: Project) {
  return readAll({
    parties: api.parties(tenantId, id),
    plans: api.channelPlanVersions(tenantId, id),
    simulations: api.channelPlanSimulations(tenantId, id),
    approvals: api.channelPlanApprovals(tenantId, id),
    partners: api.channelPartners(tenantId, id),
    authorizations: api.channelAuthorizations(tenantId, id),
    deals: api.channelDeals(tenantId, id),
    quotes: api.channelQuotes(tenantId, id),
    sales: api.channelSales(tenantId, id),
    mdfClaims: api.channelMdfClaims(tenantId, id),
    rebates: api.channelRebateEntries(tenantId, id),
    clawbacks: api.channelClawbacks(tenantId, id),
  });
}

export type ChannelSnapshot = Awaited<ReturnType<typeof loadChannelSnapshot>>;

export interface ChannelPage {
  workspace: Workspace<ChannelSnapshot>;
}

/**
 * Typed as the full snapshot, so a list added to the loader must be added here too or the code
 * stops compiling.
 */
export const emptySnapshot: ChannelSnapshot = {
  parties: [],
  plans: [],
  simulations: [],
  approvals: [],
  partners: [],
  authorizations: [],
  deals: [],
  quotes: [],
  sales: [],
  mdfClaims: [],
  rebates: [],
  clawbacks: [],
};

export function partnerOptions({ partners, parties }: ChannelSnapshot): Option[] {
  return partyOptionsByIds(
    parties,
    partners.map(({ partnerPartyId }) => partnerPartyId),
  );
}

/**
 * Gives undefined when no deal has this id, so callers must handle a missing one.
 */
export function findDeal({ deals }: ChannelSnapshot, dealId: string) {
  return deals.find(({ id }) => id === dealId);
}
