/*
 * Holds the state behind the demand page and the requests that change it. Opening or switching an
 * application loads the report and the workspace as one set. Generating or updating a brief sends
 * the change first and then runs that same load, so the page shows what the service returns and
 * not a local guess.
 */
import { useState } from 'react';
import { useActions } from '../../../kit/use-actions.ts';
import { useCurrentApplication } from '../../../kit/use-current-application.ts';
import type { DemandReport, ShortlistedSignal } from '../../../lib/demand.ts';
import { navigate } from '../../../lib/navigation.ts';
import type { BriefAction, OpportunityBrief, OpportunityWorkspace } from '../../../lib/opportunities.ts';
import { ask, dataOf, get, patch, post, requestData, withQuery } from '../../../lib/service.ts';

/**
 * Kept as one state value so that the report and the briefs are replaced or cleared together.
 */
interface Records {
  report: DemandReport;
  workspace: OpportunityWorkspace;
}

const actionNotices = {
  submit: '机会方案已送交组织评审。',
  approve: '机会方案已确认，可进入产品目录实施。',
  cancel_implementation: '已退出实施，产品目录没有被修改。',
  archive: '机会方案已归档。',
  reopen: '机会方案已重新打开。',
};

/**
 * Both requests start at once and are awaited together. Each answer is unwrapped with its own
 * failure text, so an error can name the half that failed.
 */
async function readRecords(applicationId: string): Promise<Records> {
  const [report, workspace] = await Promise.all([
    ask<DemandReport>(get('provider-demand', { applicationId })),
    ask<OpportunityWorkspace>(get('provider-opportunities', { applicationId })),
  ]);
  return { report: dataOf(report, '匿名需求趋势读取失败'), workspace: dataOf(workspace, '产品机会读取失败') };
}

export const signalMarker = ({ type, key }: ShortlistedSignal) => `${type}:${key}`;

export type Demand = ReturnType<typeof useDemand>;

export function useDemand() {
  const actions = useActions();
  const [records, setRecords] = useState<Records>();
  const [targetProductId, setTargetProductId] = useState('');

  const current = useCurrentApplication(actions, {
    listFailure: '卡商组织读取失败',
    onOpen: loadDemandWorkspace,
    // The old records and the chosen product belong to the previous application. Without the
    // reset, its figures would stay visible during the load and its product id would be sent with
    // the next brief.
    onSwitch() {
      setRecords(undefined);
      setTargetProductId('');
      loadDemandWorkspace();
    },
  });
  const { applicationId } = current;

  // A hoisted declaration, so it can be passed to useCurrentApplication above; it reads current
  // and therefore must run only after that call has returned.
  function loadDemandWorkspace(): Promise<void> {
    return current.load({
      read: readRecords,
      show: setRecords,
      // Drops the earlier set, so old figures do not stand beside the error.
      onFailure: () => setRecords(undefined),
      fallback: '需求工作台读取失败',
    });
  }

  /** The product studio, opened on a brief. */
  const studioAddress = (brief: OpportunityBrief, more = {}) =>
    withQuery('/quelm/provider/catalog', { applicationId, opportunityId: brief.id, ...more });

  function generateOpportunityBrief(signal: ShortlistedSignal): Promise<void> {
    return actions.run(signalMarker(signal), async () => {
      const answer = await ask(
        post('provider-opportunities', {
          applicationId,
          signalType: signal.type,
          signalKey: signal.key,
          targetProductId: targetProductId || null,
        }),
      );
      // Called for its failure check alone; the brief itself arrives with the reload below. The
      // full answer is kept because its meta tells a refresh from a new brief.
      dataOf(answer, '机会方案生成失败');
      actions.setNotice(
        answer.meta?.existed ? '机会方案已用最新匿名信号刷新。' : '已把匿名需求转成可评审的产品机会方案。',
      );
      await loadDemandWorkspace();
    });
  }

  function updateOpportunityBrief(brief: OpportunityBrief, action: BriefAction): Promise<void> {
    return actions.run(brief.id, async () => {
      const path = `provider-opportunities/${encodeURIComponent(brief.id)}`;
      await requestData(patch(path, { applicationId, action }), '机会方案更新失败');
      // Starting implementation leaves for the catalog with the brief's id, so it skips the notice
      // and the reload and has no entry in actionNotices.
      if (action === 'start_implementation') return navigate(studioAddress(brief));
      actions.setNotice(actionNotices[action]);
      await loadDemandWorkspace();
    });
  }

  return {
    actions,
    current,
    records,
    targetProductId,
    setTargetProductId,
    studioAddress,
    loadDemandWorkspace,
    generateOpportunityBrief,
    updateOpportunityBrief,
  };
}
