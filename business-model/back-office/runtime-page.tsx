/*
 * Turns the panel name that panelOf gives for a page into a component and renders it with the
 * props from the back office. The components share one props type, so any of them can be put in
 * without a special case. The page's id is added here as pageId, which callers do not pass.
 */
import type { ComponentType } from 'react';
import { BinaryPlanGovernance } from '../governance/binary/binary-plan-governance.tsx';
import { ModelPlanDesigner } from '../governance/designer/model-plan-designer.tsx';
import { AccessControlPanel } from '../operations/access/access-control-panel.tsx';
import { SecurityAuditPanel } from '../operations/access/security-audit-panel.tsx';
import { ChannelCommercialPanel } from '../operations/channel/channel-commercial-panel.tsx';
import { OperationsDashboard } from '../operations/dashboard/operations-dashboard.tsx';
import { FinanceOperationsPanel } from '../operations/finance/finance-operations-panel.tsx';
import { BusinessLedgerPanel } from '../operations/ledger/business-ledger-panel.tsx';
import { MerchantCommercialPanel } from '../operations/merchant/merchant-commercial-panel.tsx';
import { RelationshipOperationsPanel } from '../operations/relationships/relationship-operations-panel.tsx';
import { GeneratedSettings, GeneratedTable, TreePreview } from './generated-pages.tsx';
import { type PanelName, panelOf } from './page-dispatch.ts';
import type { PanelProps } from './panel-props.ts';

/**
 * Typed by PanelName, so a name without a component fails type checking. A component that reads
 * only some of the props fits as well, as GeneratedTable does with page alone.
 */
const panels: Record<PanelName, ComponentType<PanelProps>> = {
  binaryPlans: BinaryPlanGovernance,
  modelPlans: ModelPlanDesigner,
  access: AccessControlPanel,
  dashboard: OperationsDashboard,
  finance: FinanceOperationsPanel,
  audit: SecurityAuditPanel,
  ledger: BusinessLedgerPanel,
  channel: ChannelCommercialPanel,
  merchant: MerchantCommercialPanel,
  relationships: RelationshipOperationsPanel,
  tree: TreePreview,
  settings: GeneratedSettings,
  table: GeneratedTable,
};

/** The panel has no key: it stays mounted, with its data, while the user moves between the pages that it serves. */
export function RuntimePage(props: Omit<PanelProps, 'pageId'>) {
  // For example, 'plan-versions' in a health_community project gives 'modelPlans' and so
  // ModelPlanDesigner. Moving to a page with the same panel changes only the props, so state that
  // belongs to one page must follow pageId.
  const Panel = panels[panelOf(props.page, props.manifest.model.type)];
  return <Panel {...props} pageId={props.page.id} />;
}
