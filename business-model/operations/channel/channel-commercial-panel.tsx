/*
 * Frames the channel pages: it loads one shared workspace, shows headline figures and messages,
 * and renders the page chosen by pageId beneath them. Each page receives the same workspace
 * object, so the figures and the page content read the same snapshot. An id with no entry in the
 * page table leaves the banner and messages standing alone.
 */
import type { ComponentType } from 'react';
import { entryOf } from '../../domain/tables.ts';
import { sumOf } from '../../kit/lists.ts';
import { Messages } from '../../kit/messages.tsx';
import { CommercialPlans } from '../commercial/commercial-plans.tsx';
import { money } from '../commercial/format.ts';
import { useCommercialWorkspace, type WorkspaceProps } from '../commercial/workspace.ts';
import { Banner, Figure } from '../shared/banner.tsx';
import { ChannelAuthorizations } from './authorizations.tsx';
import { ChannelDeals } from './deals.tsx';
import { ChannelPartners } from './partners.tsx';
import { channelPlanModel } from './plan.ts';
import { ChannelQuotes } from './quotes.tsx';
import { ChannelSettlement } from './settlement.tsx';
import { type ChannelPage, emptySnapshot, loadChannelSnapshot } from './snapshot.ts';

/**
 * Binds the general plan screen to the channel model, so that it takes the same props as the other
 * pages in the table.
 */
function ChannelPlans({ workspace }: ChannelPage) {
  return <CommercialPlans workspace={workspace} model={channelPlanModel} />;
}

const pages: Record<string, ComponentType<ChannelPage>> = {
  'plan-versions': ChannelPlans,
  partners: ChannelPartners,
  authorizations: ChannelAuthorizations,
  'deal-registration': ChannelDeals,
  'cpq-pricing': ChannelQuotes,
  'rebates-mdf': ChannelSettlement,
};

export function ChannelCommercialPanel(props: WorkspaceProps) {
  // The empty snapshot gives the figures below lists to count before the first load has finished.
  const workspace = useCommercialWorkspace(props, {
    initial: emptySnapshot,
    load: loadChannelSnapshot,
    loadFailure: '渠道数据加载失败',
  });
  const { partners, deals, sales, rebates } = workspace.data;
  // The capital letter matters: JSX treats a lower-case name as an HTML tag.
  const Page = entryOf(pages, props.pageId);

  // Net revenue takes returns off sale by sale, in minor units: a sale of 1000 with 200 returned
  // adds 800.
  return (
    <div className="stack">
      <Banner
        tag="channel_project@1.0.0"
        title="授权渠道与项目销售执行中心"
        text="从企业准入、授权和项目保护，到 Sell-out、回款、返利、MDF、钱包与退货冲回。"
      >
        <Figure value={partners.length} caption="有效伙伴" />
        <Figure value={deals.length} caption="项目报备" />
        <Figure value={money(sumOf(sales, (sale) => sale.netRevenueMinor - sale.returnedMinor))} caption="渠道净收入" />
        <Figure value={money(sumOf(rebates, (rebate) => rebate.payableRebateMinor))} caption="已算返利" />
      </Banner>
      <Messages of={workspace.messages} />
      {Page && <Page workspace={workspace} />}
    </div>
  );
}
