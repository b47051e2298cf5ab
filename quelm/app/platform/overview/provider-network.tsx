/*
 * Shows the filterable list of provider applications to a platform operator and sends the decision
 * that moves one of them to its next stage. The overview data arrives through props, and local
 * state holds just the search and filter, so the visible entries are worked out afresh on each
 * render. A card opens its reason panel through the shared `reasons` object, and its confirm
 * button calls back here, where the decision goes out as a PATCH carrying the written note.
 */
import { useState } from 'react';
import { EmptyState } from '../../../kit/blocks.tsx';
import { matchesSearch, QueueToolbar, type QueueView, wholeQueue } from '../../../kit/console.tsx';
import { Messages } from '../../../kit/messages.tsx';
import { useReasons } from '../../../kit/reasons.tsx';
import type { Actions } from '../../../kit/use-actions.ts';
import type { useRemote } from '../../../kit/use-remote.ts';
import { mayDecide } from '../../../lib/operators.ts';
import type { PlatformOverview, ProviderControlEntry } from '../../../lib/platform-overview.ts';
import { patch, requestData } from '../../../lib/service.ts';
import { ProviderReviewCard } from './provider-review-card.tsx';
import { stageLabelOf } from './stages.ts';

const FILTER_LABELS = { all: '全部', progress: '推进中', attention: '需处理', approved: '已通过' };

/**
 * A filter with no predicate here, such as `all`, lets the entry through by way of the `?? true`
 * in `isShown`. The predicates don't cover everything: an entry still at `submitted` whose health
 * isn't critical appears under `all` alone.
 */
const FILTERS: Partial<Record<string, (entry: ProviderControlEntry) => boolean>> = {
  progress: ({ application }) => application.status === 'reviewing' || application.status === 'sandbox_ready',
  attention: ({ healthStatus }) => healthStatus === 'critical',
  approved: ({ application }) => application.status === 'approved',
};

function isShown(entry: ProviderControlEntry, { search, filter }: QueueView): boolean {
  const { brand, applicationCode, market, advantage } = entry.application;
  return matchesSearch(search, [brand, applicationCode, market, advantage]) && (FILTERS[filter]?.(entry) ?? true);
}

/**
 * The caller passes `loading` as true only until the first data arrives, so a later refresh with
 * no matching entries keeps the "nothing found" text.
 */
function NoProviders({ loading }: { loading: boolean }) {
  if (loading) return <EmptyState mark="···" title="正在建立安全总览" text="只读取跨卡商运营所需的最小数据。" />;
  return <EmptyState mark="0" title="没有符合条件的卡商" text="调整筛选，或从卡商工作台提交第一份能力护照。" />;
}

interface Props {
  actions: Actions;
  overview: ReturnType<typeof useRemote<PlatformOverview>>;
}

export function ProviderNetwork({ actions, overview: { data, loading, reload, reloadQuietly } }: Props) {
  const [view, setView] = useState(wholeQueue);
  const reasons = useReasons(actions, reloadQuietly);
  const entries = data?.providers.filter((entry) => isShown(entry, view)) ?? [];

  function advanceProvider({ application, nextStatus }: ProviderControlEntry): void {
    // An entry without a next stage has nothing to send, so no decision is started for it.
    if (!nextStatus) return;
    void reasons.decide(application.id, {
      tooShort: '推进审核前，请写下至少4个字的判断依据。',
      async send(note) {
        const request = patch(`platform/providers/${application.id}`, { status: nextStatus, note });
        // The success text below is reached only once this has resolved; a rejection leaves `send`
        // before any stage change is announced.
        await requestData(request, '平台审核操作失败');
        return `${application.brand} 已推进到「${stageLabelOf(nextStatus)}」。`;
      },
    });
  }

  return (
    <section className="provider-network stack">
      <QueueToolbar
        eyebrow="PROVIDER NETWORK"
        title="卡商控制面"
        placeholder="品牌、编号、市场或优势"
        filters={FILTER_LABELS}
        view={view}
        onView={setView}
        loading={loading}
        onRefresh={reload}
      />
      <Messages actions={actions} page="platform" />
      {entries.length === 0 && <NoProviders loading={loading && !data} />}
      {entries.map((entry) => (
        <ProviderReviewCard
          key={entry.application.id}
          entry={entry}
          mayDecide={mayDecide(data?.operator)}
          reasons={reasons}
          onAdvance={() => advanceProvider(entry)}
        />
      ))}
    </section>
  );
}
