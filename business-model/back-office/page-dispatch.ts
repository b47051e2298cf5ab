/*
 * Decides which panel shows a page, from an ordered table of conditions on page id, page kind and
 * model type. Since order decides, a row bound to a model type must stand before the general row
 * for the same id. The panel names are derived from the table, so a new name here also needs a
 * component in the record of RuntimePage.
 */
import type { ManifestPage, ModelType } from '../domain/project.ts';

/**
 * A condition left out holds for any page. One match within a list is enough, but all conditions
 * given must hold together.
 */
interface DispatchRow {
  panel: string;
  ids?: readonly string[];
  kinds?: readonly string[];
  modelType?: ModelType;
}

/** Which panel serves a page. The first row whose conditions all hold wins. */
const dispatch = [
  { panel: 'access', ids: ['roles'] },
  { panel: 'dashboard', kinds: ['dashboard'] },
  { panel: 'finance', ids: ['settlement-runs'] },
  { panel: 'audit', ids: ['audit'] },
  { panel: 'ledger', ids: ['orders', 'volume-ledger', 'earning-ledger'] },
  {
    panel: 'channel',
    modelType: 'channel_project',
    ids: ['plan-versions', 'partners', 'authorizations', 'deal-registration', 'cpq-pricing', 'rebates-mdf'],
  },
  {
    panel: 'merchant',
    modelType: 'merchant_points',
    ids: ['plan-versions', 'merchant-funnel', 'transaction-split', 'points-liability', 'merchant-risk'],
  },
  {
    panel: 'relationships',
    ids: [
      'customers',
      'service-ownership',
      'advisors',
      'community-ownership',
      'positions',
      'sponsor-tree',
      'qualified-market-tree',
      'placement-tree',
      'channel-hierarchy',
      'regions',
      'merchants',
      'consumers',
    ],
  },
  { panel: 'binaryPlans', modelType: 'binary_network', ids: ['plan-versions'] },
  { panel: 'modelPlans', ids: ['plan-versions'] },
  { panel: 'tree', kinds: ['tree'] },
  { panel: 'settings', kinds: ['form', 'settings'] },
] as const satisfies DispatchRow[];

/**
 * The table's 'as const' keeps the names as literals, which makes this a union. 'table' is added
 * by hand because no row carries it.
 */
export type PanelName = (typeof dispatch)[number]['panel'] | 'table';

export function panelOf(page: Pick<ManifestPage, 'id' | 'kind'>, type: string): PanelName {
  const holds = ({ ids, kinds, modelType }: DispatchRow) =>
    (!ids || ids.includes(page.id)) && (!kinds || kinds.includes(page.kind)) && (!modelType || modelType === type);
  // A 'partners' page of kind tree in a merchant_points project fails the channel row on its model
  // type and ends at the tree row; with kind list it fits no row and gets 'table'.
  return dispatch.find(holds)?.panel ?? 'table';
}
