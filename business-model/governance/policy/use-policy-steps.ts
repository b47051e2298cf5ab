/*
 * Turns the selected policy version into a set of step functions, and holds the entries that some
 * of those steps send. Each step goes through one shared helper, which does nothing without a
 * selection and otherwise runs the request on the action that came with the records. The entries
 * for review comments, coverage evidence and sandbox period are reset together when the selected
 * id changes.
 */
import { api } from '../../api/api.ts';
import type { Review } from '../../domain/common-fields.ts';
import { type Project, scopeOf } from '../../domain/project.ts';
import { type DayRange, dayOf, localDate, periodBounds } from '../../kit/dates.ts';
import { refs } from '../../kit/entries.ts';
import { useForm } from '../../kit/use-form.ts';
import { useReset } from '../../kit/use-reset.ts';
import { stageLabels, useReviewComments } from '../shared/dual-review.tsx';
import type { PolicyStore } from './use-policy-records.ts';

export type PolicySteps = ReturnType<typeof usePolicySteps>;

/**
 * The period starts on the day the version becomes valid, or on the local date if none is
 * selected, and must not start and end on the same day. If the version is valid from 5 May and
 * localDate(1) is also 5 May, the end moves to localDate(2).
 */
function sandboxPeriod(selected: PolicyStore['selected']): DayRange {
  const start = selected ? dayOf(selected.validFrom) : localDate();
  const end = localDate(1);
  // In the evening west of Greenwich, a new version is valid from tomorrow.
  return { start, end: start === end ? localDate(2) : end };
}

/** The steps of the selected version and their entries, which start anew with each selection. */
export function usePolicySteps(project: Project, { selected, action }: PolicyStore) {
  const scope = scopeOf(project);
  const { tenantId, projectId } = scope;
  const comments = useReviewComments();
  const coverage = useForm({ evidenceRefs: '' });
  const period = useForm(() => sandboxPeriod(selected));
  // The reset hangs on the id and not on the object, so a reload that brings the same version in a
  // new object doesn't count as a new selection.
  useReset([selected?.id], () => {
    for (const form of [comments, coverage, period]) form.reset();
  });

  /** The version that was acted on is selected again, even if the user has chosen another meanwhile. */
  function execute(key: string, success: string, operation: (planVersionId: string) => Promise<unknown>): void {
    if (!selected) return;
    // Both callbacks close over the version of the render in which the step began, so the request
    // and the later selection name the same id.
    void action.run({ key, success, task: () => operation(selected.id), selects: () => selected.id });
  }

  // Shared by the first run and the rerun, which use the same key and differ in their success
  // message.
  const runPreflight = (id: string) => api.preflightModelPolicyVersion(id, tenantId, projectId);

  return {
    action,
    comments,
    coverage,
    period,
    validate: () =>
      execute('validate', '冻结字段与 Schema 结构验证通过', (id) =>
        api.validateModelPolicyVersion(id, tenantId, projectId),
      ),
    preflight: () => execute('preflight', '直接比例预算预检已完成', runPreflight),
    rerunPreflight: () => execute('preflight', '预算预检已重新运行', runPreflight),
    // The entered dates pass through periodBounds before they join the scope in the request body.
    simulate: () =>
      execute('simulate', '订单级沙箱已完成；正式账本未写入', (id) =>
        api.simulateModelPolicyVersion(id, { ...scope, ...periodBounds(period.values) }),
      ),
    acceptCoverage: () =>
      execute('coverage', '最新沙箱的专属算子覆盖已写入不可覆盖验收记录', (id) =>
        api.acceptModelPolicyCoverage(id, { ...scope, evidenceRefs: refs(coverage.values.evidenceRefs) }),
      ),
    submit: () =>
      execute('submit', '治理制度及其预检、沙箱与覆盖验收依据已提交财务和合规双审', (id) =>
        api.submitModelPolicyApproval(id, tenantId, projectId),
      ),
    // The key joins stage and decision, so different decisions on one stage run under different
    // keys.
    reviewVersion: (review: Review) =>
      execute(`${review.stage}-${review.decision}`, `${stageLabels[review.stage]}已写入不可覆盖的审计记录`, (id) =>
        api.reviewModelPolicyVersion(id, { ...scope, ...review }),
      ),
    activate: () =>
      execute('activate', '制度已治理激活；仍未接入收益结算', (id) =>
        api.activateModelPolicyVersion(id, tenantId, projectId),
      ),
  };
}
