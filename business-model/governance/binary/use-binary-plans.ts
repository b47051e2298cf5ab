/*
 * Loads a project's plan versions, simulations and approvals, keeps the selected version, and
 * offers the calls that create a version or move it on. Creation, the steps and the reviews all
 * run through one action, which the loader holds as well, and each names through `selects` the
 * version to be chosen afterwards. The selection is held as an id and looked up in the loaded
 * plans on each render, so `selected` reflects the newest data.
 */
import { useState } from 'react';
import { api } from '../../api/api.ts';
import type { Review } from '../../domain/common-fields.ts';
import { byVersion } from '../../domain/plan-versions.ts';
import { type Project, scopeOf } from '../../domain/project.ts';
import { keptId } from '../../kit/choices.ts';
import { type DayRange, isoDate, utcDay } from '../../kit/dates.ts';
import { newestFirst, oldestFirst } from '../../kit/lists.ts';
import { useAction } from '../../kit/use-action.ts';
import { useForm } from '../../kit/use-form.ts';
import { readAll, useLoader } from '../../kit/use-loader.ts';
import { stageLabels, useReviewComments } from '../shared/dual-review.tsx';
import { nextVersionName } from '../shared/pipeline.tsx';
import { binaryPlanTerms, creationObstacle, initialPlanForm } from './plan-form.ts';

const WEEK_MS = 7 * 86_400_000;
/**
 * Stretches the end of the simulated period to the close of its last day, so that day is covered
 * in full.
 */
const LAST_INSTANT = '23:59:59.999';

function readPlans({ tenantId, id }: Project) {
  return readAll({
    plans: api.binaryPlanVersions(tenantId, id).then(byVersion),
    simulations: api.binaryPlanSimulations(tenantId, id).then(newestFirst),
    approvals: api.binaryPlanApprovals(tenantId, id).then(oldestFirst),
  });
}

function comingWeek(): DayRange {
  return { start: utcDay(), end: utcDay(new Date(Date.now() + WEEK_MS)) };
}

export type BinaryPlans = ReturnType<typeof useBinaryPlans>;

/** The versions of a binary project, the forms of their pipeline, and its actions. */
export function useBinaryPlans(project: Project) {
  const scope = scopeOf(project);
  const action = useAction('binary plans', project);
  // Empty until a load has picked a version.
  const [selectedId, select] = useState('');
  const form = useForm(() => initialPlanForm(project.config));
  const period = useForm(comingWeek);
  const comments = useReviewComments();

  const { data, loading } = useLoader({
    inputs: [project.id, project.tenantId],
    initial: { plans: [], simulations: [], approvals: [] },
    read: () => readPlans(project),
    onLoaded({ plans }, preferredId) {
      // The updater form reads the selection at the time the load ends, so a choice made while it
      // ran is respected. A preferred id goes before the current one.
      select((current) => keptId(plans, preferredId ?? current, plans[0]));
      action.setError('');
    },
    action,
    loadFailure: '制度数据加载失败',
  });

  function createPlan(): void {
    // The button tests the ladders but not the ratio, so the whole form is checked here, and
    // nothing is sent when there is an obstacle.
    const obstacle = creationObstacle(form.values, project.config);
    if (obstacle) {
      action.setError(obstacle);
      return;
    }
    // Judged from the loaded versions. Without an active one, binaryPlanTerms sends RESET whatever
    // the form holds.
    const hasActivePlan = data.plans.some(({ status }) => status === 'active');
    void action.run({
      key: 'create',
      task: () =>
        api.createBinaryPlanVersion({ ...scope, ...binaryPlanTerms(form.values, project.config, hasActivePlan) }),
      selects: ({ id }) => id,
      onDone: () => form.update(nextVersionName(form.values)),
      success: ({ version }) => `制度 v${version} 已创建，下一步请执行规则验证`,
      fallback: '创建制度失败',
    });
  }

  /** The version that was acted on is selected again, even if the user has chosen another meanwhile. */
  function execute(key: string, success: string, task: () => Promise<unknown>): void {
    // The closure holds the id from the render in which the step was started, so a later choice
    // doesn't alter it.
    void action.run({ key, success, task, selects: () => selectedId });
  }

  // Rebuilt on each render, so the steps act on the version selected in that render. It is spread
  // into the calls, so the order of version, tenant and project matters.
  const target = [selectedId, project.tenantId, project.id] as const;
  // offeredStep leads a version from validate to submit and then activate, and it holds submit
  // back until a simulation has passed.
  const steps = {
    validate: () =>
      execute('validate', '规则验证已通过，可以进入沙箱试算', () => api.validateBinaryPlanVersion(...target)),
    simulate: () =>
      execute('simulate', '沙箱试算已完成；正式账本未写入', () =>
        api.simulateBinaryPlanVersion(selectedId, {
          ...scope,
          periodStart: isoDate(period.values.start),
          periodEnd: isoDate(period.values.end, LAST_INSTANT),
        }),
      ),
    submit: () => execute('submit', '制度已提交财务与合规双审', () => api.submitBinaryPlanApproval(...target)),
    activate: () => execute('activate', '制度版本已经激活生效', () => api.activateBinaryPlanVersion(...target)),
  };

  function reviewPlan(review: Review): void {
    // The key joins stage and decision, so approving and rejecting at the same stage are told
    // apart while they run.
    execute(`${review.stage}-${review.decision}`, `${stageLabels[review.stage]}已记录`, () =>
      api.reviewBinaryPlanVersion(selectedId, { ...scope, ...review }),
    );
  }

  // Undefined while no id is selected or the id isn't among the loaded plans.
  const selected = data.plans.find(({ id }) => id === selectedId);
  return { ...data, loading, selected, select, action, form, period, comments, createPlan, steps, reviewPlan };
}
