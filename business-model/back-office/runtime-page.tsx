import type { ComponentType } from 'react';
import { BinaryPlanGovernance } from '../governance/binary/binary-plan-governance.tsx';
import { ModelPlanDesigner } from '../governance/designer/model-plan-designer.tsx';
import { GeneratedSettings, GeneratedTable, TreePreview } from './generated-pages.tsx';
import { type PanelName, panelOf } from './page-dispatch.ts';
import type { PanelProps } from './panel-props.ts';

const panels: Partial<Record<PanelName, ComponentType<PanelProps>>> = {
  binaryPlans: BinaryPlanGovernance,
  modelPlans: ModelPlanDesigner,
  tree: TreePreview,
  settings: GeneratedSettings,
  table: GeneratedTable,
};

/** The panel has no key: it stays mounted, with its data, while the user moves between the pages that it serves. */
export function RuntimePage(props: Omit<PanelProps, 'pageId'>) {
  const Panel = panels[panelOf(props.page, props.manifest.model.type)] ?? GeneratedTable;
  return <Panel {...props} pageId={props.page.id} />;
}
