/*
 * Takes an active plan version through three dependent steps on the server: a shadow run, a
 * decision on its reconciliation and a rollout authorization. One loader reads the gate records,
 * and the rows are then narrowed to those of the newest run. The later steps take their ids from
 * that narrowed view, so a decision or an authorization is tied to that run and not to an older
 * one. The three requests share one action object, which also receives failed checks of typed
 * numbers, and each hands over the same reload so that the next step can find what the previous
 * one stored.
 */
import { api } from '../../api/api.ts';
import { ofVersion } from '../../domain/plan-versions.ts';
import type { PlanSimulation, PolicyVersion } from '../../domain/policies.ts';
import { type Project, scopeOf } from '../../domain/project.ts';
import type { BaselineMode, ReconciliationDecision } from '../../domain/rollouts.ts';
import { keptId } from '../../kit/choices.ts';
import { type DayRange, dayOf, isoDate, localDate, periodBounds } from '../../kit/dates.ts';
import { refs, toBps, toMinor } from '../../kit/entries.ts';
import { largestFirst, latestFirst } from '../../kit/lists.ts';
import { useAction } from '../../kit/use-action.ts';
import { useForm } from '../../kit/use-form.ts';
import { readAll, useLoader } from '../../kit/use-loader.ts';
import { useReset } from '../../kit/use-reset.ts';
import { useReviewForm } from './review-parts.tsx';

export interface ShadowSubject {
  project: Project;
  plan: PolicyVersion;
  /** The order sandbox run with which the version went to review. */
  approvedSimulation?: PlanSimulation;
}

/**
 * The thresholds stay as typed text and are checked and converted only when a run is started.
 */
interface ShadowForm extends DayRange {
  baselineMode: BaselineMode;
  baselinePlanVersionId: string;
  totalDeltaPercent: string;
  beneficiaryDelta: string;
}

function readGates({ tenantId, id }: Project, plan: PolicyVersion) {
  // Leaves out the version that this plan itself executes as, since comparing a plan with itself
  // would show no differences.
  const isBaseline = (other: { id: string; status: string }) =>
    other.status === 'active' && other.id !== plan.executionPlanVersionId;
  // The orders set here are relied on later: latestOf takes the first run as the newest, and its
  // search of the rollouts stops at the highest stage because they are sorted by stage, largest
  // first.
  return readAll({
    runs: api.modelPolicyShadowRuns(tenantId, id, plan.id).then(latestFirst),
    differences: api.modelPolicyShadowDifferences(tenantId, id).then((rows) => ofVersion(plan, rows)),
    reconciliations: api.modelPolicyReconciliations(tenantId, id, plan.id),
    rollouts: api
      .modelPolicyRolloutAuthorizations(tenantId, id, plan.id)
      .then((rows) => largestFirst(rows, ({ stage }) => stage)),
    productionPlans: api.planVersions(tenantId, id).then((rows) => rows.filter(isBaseline)),
  });
}

/** Only the latest run counts: with a new one, the way through the gates begins again. */
function latestOf({ runs: [run], differences, reconciliations, rollouts }: Awaited<ReturnType<typeof readGates>>) {
  // Without a run the right side is undefined, which equals no string id, so the differences come
  // out empty and the other two undefined.
  const ofRun = ({ shadowRunId }: { shadowRunId: string }) => shadowRunId === run?.id;
  // Differences are ranked by size regardless of sign, so -500 comes before 300. Underpayments and
  // overpayments thus compete for the top of the list on equal terms.
  return {
    run,
    differences: largestFirst(differences.filter(ofRun), ({ deltaMinor }) => Math.abs(deltaMinor)),
    reconciliation: reconciliations.find(ofRun),
    rollout: rollouts.find(ofRun),
  };
}

/** Against the approved simulation, the period is that of the simulation. */
function useShadowForm(approved?: PlanSimulation) {
  // The simulation's timestamps are cut down to days because the form holds a range of days.
  // Without an approved simulation this is undefined and the form starts from local dates instead.
  const approvedDays = approved && { start: dayOf(approved.periodStart), end: dayOf(approved.periodEnd) };
  const form = useForm<ShadowForm>(() => ({
    baselineMode: 'APPROVED_SIMULATION',
    baselinePlanVersionId: '',
    ...(approvedDays ?? { start: localDate(), end: localDate(1) }),
    totalDeltaPercent: '0',
    beneficiaryDelta: '0',
  }));
  const { baselineMode } = form.values;
  // Keyed on the simulation's id and the mode, not on the dates. Going back to the simulation mode
  // therefore replaces days edited in the meantime, while going to the other mode leaves the days
  // as they are.
  useReset([approved?.id, baselineMode], () => {
    if (approvedDays && baselineMode === 'APPROVED_SIMULATION') form.update(approvedDays);
  });
  return form;
}

/**
 * Number('') is 0, so a blank entry passes a test for at least 0 but fails one for more than 0.
 * Text such as "abc" becomes NaN and is refused, as is "Infinity".
 */
function allAre(entries: string[], holds: (value: number) => boolean): boolean {
  return entries.map(Number).every((value) => Number.isFinite(value) && holds(value));
}

export type Shadow = ReturnType<typeof useShadow>;

/** The three gates of an active version: shadow run, reconciliation review and rollout authorization. */
export function useShadow({ project, plan, approvedSimulation }: ShadowSubject) {
  const scope = scopeOf(project);
  const action = useAction('shadow', plan);
  const shadowForm = useShadowForm(approvedSimulation);
  const reviewForm = useReviewForm();
  // Both amounts are texts, the share in percent: "5" is sent as 500 basis points.
  const rolloutForm = useForm(() => ({
    trafficPercent: '5',
    exposureCap: '1000',
    start: localDate(1),
    end: localDate(8),
    evidence: '',
  }));
  // The empty lists let latestOf run before the first read is done; it then finds no run, and
  // reconcile and authorizeRollout return early.
  const gates = useLoader({
    inputs: [plan.id, project.id, project.tenantId],
    initial: { runs: [], differences: [], reconciliations: [], rollouts: [], productionPlans: [] },
    read: () => readGates(project, plan),
    onLoaded: ({ productionPlans }) =>
      shadowForm.update(({ baselinePlanVersionId }) => ({
        baselinePlanVersionId: keptId(productionPlans, baselinePlanVersionId, productionPlans[0]),
      })),
    action,
    loadFailure: '影子结算数据读取失败',
  });
  // Derived anew on each render and not kept in state, so a reload that brings a newer run moves
  // all the gates to it at once.
  const latest = latestOf(gates.data);
  const reload = () => gates.reload();

  function runShadow(): void {
    const { baselineMode, baselinePlanVersionId, totalDeltaPercent, beneficiaryDelta } = shadowForm.values;
    // Zero is allowed here and means that no difference is tolerated. A bad entry goes to the
    // action as a failure instead of being thrown, and no request is made.
    if (!allAre([totalDeltaPercent, beneficiaryDelta], (value) => value >= 0)) {
      action.fail(new RangeError('差异阈值必须是非负数'));
      return;
    }
    // The form holds a preselected plan id whatever the mode, so the id is sent only when the
    // active plan is the baseline. A typed total of "2.5" percent goes out as 250 basis points.
    const task = () =>
      api.runModelPolicyShadow(plan.id, {
        ...scope,
        baselineMode,
        baselinePlanVersionId: baselineMode === 'ACTIVE_PLAN' ? baselinePlanVersionId : undefined,
        ...periodBounds(shadowForm.values),
        maximumTotalDeltaBps: toBps(totalDeltaPercent),
        maximumAllowedBeneficiaryDeltaMinor: toMinor(beneficiaryDelta),
      });
    const success = '影子结算与逐受益人差异快照已保存；正式账本未写入';
    void action.run({ key: 'shadow', task, reload, success, fallback: '影子结算失败' });
  }

  function reconcile(decision: ReconciliationDecision): void {
    // The decision needs the id of a run to refer to, so without one nothing is sent.
    if (!latest.run) return;
    const body = { ...scope, shadowRunId: latest.run.id, decision, ...reviewForm.body };
    const task = () => api.reviewModelPolicyReconciliation(plan.id, body);
    const success = `影子对账已${decision === 'ACCEPTED' ? '接受' : '拒绝'}并写入不可覆盖记录`;
    void action.run({ key: 'reconciliation', task, reload, success, fallback: '影子对账复核失败' });
  }

  function authorizeRollout(): void {
    const { run, reconciliation } = latest;
    const { trafficPercent, exposureCap, start, end, evidence } = rolloutForm.values;
    // An authorization names both the run and the reconciliation that belongs to it. After a new
    // run the old reconciliation no longer matches, so this returns until the new run has one.
    if (!run || !reconciliation) return;
    // Stricter than the check for a shadow run: a share or a cap of 0 would authorize nothing, so
    // it is refused, and so is a blank entry.
    if (!allAre([trafficPercent, exposureCap], (value) => value > 0)) {
      action.fail(new RangeError('放量比例和风险敞口必须大于 0'));
      return;
    }
    const task = () =>
      api.authorizeModelPolicyRollout(plan.id, {
        ...scope,
        shadowRunId: run.id,
        reconciliationId: reconciliation.id,
        trafficBps: toBps(trafficPercent),
        exposureCapMinor: toMinor(exposureCap),
        startsAt: isoDate(start),
        endsAt: isoDate(end),
        evidenceRefs: refs(evidence),
      });
    const success = '分批放量授权已冻结；当前仍未接入真实收益账本';
    void action.run({ key: 'rollout', task, reload, success, fallback: '放量授权失败' });
  }

  const { productionPlans } = gates.data;
  return {
    latest,
    productionPlans,
    action,
    shadowForm,
    reviewForm,
    rolloutForm,
    runShadow,
    reconcile,
    authorizeRollout,
  };
}
