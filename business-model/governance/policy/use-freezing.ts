/*
 * Holds the form for the next policy version and sends it to be frozen. Starting values are
 * derived from the project and its direct payout total, and the user may change them before
 * creating. `createVersion` checks the values and then runs the request through the store's
 * action, which also carries any error.
 */
import { api } from '../../api/api.ts';
import { type Project, scopeOf } from '../../domain/project.ts';
import { isoDate, utcDay } from '../../kit/dates.ts';
import { toBps } from '../../kit/entries.ts';
import { useForm } from '../../kit/use-form.ts';
import { useReset } from '../../kit/use-reset.ts';
import { createDefaultExecutionProfile } from '../sandbox/execution-profile.ts';
import { nextVersionName } from '../shared/pipeline.tsx';
import type { PolicyStore } from './use-policy-records.ts';

const LEAST_PROPOSED_BUDGET_PERCENT = 35;
export const MAXIMUM_BUDGET_PERCENT = 1000;

/** What the designer tells the lifecycle about the configuration that a new version would freeze. */
export interface PolicySource {
  project: Project;
  schemaTitle: string;
  /** The sum of the draft's direct payout rates. */
  directPayoutPercent: number;
  /** The draft equals the saved, compiled configuration. */
  configClean: boolean;
}

/**
 * The budget is rounded up to a whole percent but never proposed below 35: a total of 12.4 gives
 * 35, and 41.2 gives 42. The sandbox starts switched on exactly when the project yields a default
 * profile.
 */
function proposedVersion({ project, schemaTitle, directPayoutPercent }: PolicySource) {
  const profile = createDefaultExecutionProfile(project);
  return {
    name: `${schemaTitle}治理制度`,
    validFrom: utcDay(),
    maximumPayoutRate: String(Math.max(LEAST_PROPOSED_BUDGET_PERCENT, Math.ceil(directPayoutPercent))),
    withSandbox: profile !== undefined,
    profile,
  };
}

/**
 * Unsaved changes are reported before the range is looked at. Both ends, 0 and 1000, are allowed;
 * text that is no number becomes NaN, fails both comparisons and is refused.
 */
function freezeObstacle(configClean: boolean, budgetPercent: number): string | undefined {
  if (!configClean) return '请先保存并编译当前参数变更，再创建冻结版本';
  const inRange = budgetPercent >= 0 && budgetPercent <= MAXIMUM_BUDGET_PERCENT;
  return inRange ? undefined : '最高直接比例预算必须在 0% 至 1000% 之间';
}

export type Freezing = ReturnType<typeof useFreezing>;

/** The form of the next version, proposed anew for each revision of the project. */
export function useFreezing(source: PolicySource, { action }: PolicyStore) {
  const { project, schemaTitle, configClean } = source;
  const form = useForm(() => proposedVersion(source));
  // The payout total is left out of this list on purpose of keeping input: it changes with every
  // rate edited, and a reset then would discard what the user had typed here.
  useReset([project.id, project.draftRevision, schemaTitle], form.reset);

  function createVersion(): void {
    const { name, validFrom, maximumPayoutRate, withSandbox, profile } = form.values;
    // Checked again although the button is disabled for unsaved changes, since the budget range is
    // tested nowhere else before the request.
    const obstacle = freezeObstacle(configClean, Number(maximumPayoutRate));
    if (obstacle) {
      action.setError(obstacle);
      return;
    }
    void action.run({
      key: 'create',
      // The form holds percent and the request takes basis points, so 35 is sent as 3500. With the
      // sandbox off, the profile is sent as undefined even if the form still has one.
      task: () =>
        api.createModelPolicyVersion({
          ...scopeOf(project),
          name,
          validFrom: isoDate(validFrom),
          maximumPayoutBps: toBps(maximumPayoutRate),
          executionProfile: withSandbox ? profile : undefined,
        }),
      selects: ({ id }) => id,
      onDone: () => form.update(nextVersionName(form.values)),
      success: ({ version }) => `制度 v${version} 已冻结；它不会随项目草稿继续变化`,
      fallback: '冻结制度创建失败',
    });
  }

  return { form, action, createVersion };
}
