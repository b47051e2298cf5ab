import type { ComponentType } from 'react';
import { entryOf } from '../../domain/tables.ts';
import { sumOf } from '../../kit/lists.ts';
import { Messages } from '../../kit/messages.tsx';
import { CommercialPlans } from '../commercial/commercial-plans.tsx';
import { money } from '../commercial/format.ts';
import { useCommercialWorkspace, type WorkspaceProps } from '../commercial/workspace.ts';
import { Banner, Figure } from '../shared/banner.tsx';
import { MerchantFunnel } from './funnel.tsx';
import { merchantPlanModel } from './plan.ts';
import { MerchantPoints } from './points.tsx';
import { MerchantRisk } from './risk.tsx';
import {
  activeAccounts,
  coverageLabel,
  emptySnapshot,
  loadMerchantSnapshot,
  type MerchantPage,
  remainderOf,
  totalAmount,
} from './snapshot.ts';
import { MerchantTransactions } from './transactions.tsx';

function MerchantPlans({ workspace }: MerchantPage) {
  return <CommercialPlans workspace={workspace} model={merchantPlanModel} />;
}

const pages: Record<string, ComponentType<MerchantPage>> = {
  'plan-versions': MerchantPlans,
  'merchant-funnel': MerchantFunnel,
  'transaction-split': MerchantTransactions,
  'points-liability': MerchantPoints,
  'merchant-risk': MerchantRisk,
};

export function MerchantCommercialPanel(props: WorkspaceProps) {
  const workspace = useCommercialWorkspace(props, {
    initial: emptySnapshot,
    load: loadMerchantSnapshot,
    loadFailure: '商户积分数据加载失败',
  });
  const { data } = workspace;
  const Page = entryOf(pages, props.pageId);

  return (
    <div className="stack">
      <Banner
        tag="merchant_points@1.0.0"
        title="区域商户、支付分账与积分负债中心"
        text="真实商户准入、支付单位经济、资金支持的积分发行、区域与 BD 结算，以及退款全链路冲回。"
      >
        <Figure value={activeAccounts(data).length} caption="活跃商户" />
        <Figure value={money(sumOf(data.transactions, remainderOf))} caption="有效交易额" />
        <Figure value={coverageLabel(data.economics)} caption="积分覆盖率" />
        <Figure value={money(totalAmount(data.payables))} caption="商户净应付" />
      </Banner>
      <Messages of={workspace.messages} />
      {Page && <Page workspace={workspace} />}
    </div>
  );
}
