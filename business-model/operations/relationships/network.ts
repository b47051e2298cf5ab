/*
 * Loads the parties, relationships and binary positions of a project as one network, and holds the
 * label tables that the forms and tables read. The page table links a page id to the relationship
 * type that both filters its list and preselects its form, so an entry changed there affects both.
 */
import { api } from '../../api/api.ts';
import type { Project } from '../../domain/project.ts';
import { newestFirst } from '../../kit/lists.ts';
import { readAll } from '../../kit/use-loader.ts';
import type { Desk } from '../shared/use-desk.ts';

export const partyTypeLabels: Record<string, string> = {
  individual: '个人',
  organization: '企业/区域',
  store: '门店',
  merchant: '商户',
};

export const relationshipLabels: Record<string, string> = {
  SPONSOR: '推荐',
  PLACEMENT: '安置',
  ADVISOR: '顾问服务',
  STORE_SERVICE: '门店服务',
  QUALIFIED_MARKET: '合格市场',
  TERRITORY: '区域归属',
  CHANNEL_ACCOUNT: '渠道账户',
  DEAL_OWNER: '项目归属',
  BD_MERCHANT: 'BD 商户',
  CUSTOMER_ATTRIBUTION: '客户归因',
};

/** The relationships that a page is about. A page without a row shows all of them. */
export const pageDefaultRelationship: Record<string, string> = {
  'sponsor-tree': 'SPONSOR',
  'service-ownership': 'STORE_SERVICE',
  'qualified-market-tree': 'QUALIFIED_MARKET',
  'community-ownership': 'ADVISOR',
  'placement-tree': 'PLACEMENT',
  'channel-hierarchy': 'CHANNEL_ACCOUNT',
  regions: 'TERRITORY',
  merchants: 'BD_MERCHANT',
  consumers: 'CUSTOMER_ATTRIBUTION',
};

export function loadNetwork({ tenantId, id, modelType }: Project) {
  // Positions and placements are requested for this model type alone. Other projects get empty
  // lists, which keeps the shape of the network the same for its readers.
  const binary = modelType === 'binary_network';
  return readAll({
    parties: api.parties(tenantId, id),
    relationships: api.relationships(tenantId, id).then(newestFirst),
    positions: binary ? api.binaryPositions(tenantId, id) : [],
    placements: binary ? api.binaryPlacements(tenantId, id) : [],
  });
}

export type Network = Awaited<ReturnType<typeof loadNetwork>>;

export const emptyNetwork: Network = { parties: [], relationships: [], positions: [], placements: [] };

export interface NetworkSection {
  project: Project;
  desk: Desk<Network>;
}
