/*
 * Loads a project's policy versions together with four kinds of evidence, and holds which version
 * is selected. One loader reads the five lists as a set, and when they arrive the selection is
 * settled against the fresh plans. The selected version is looked up from those plans by id. The
 * action made here is handed out with the data, so the loader and the policy steps share it.
 */
import { useState } from 'react';
import { api } from '../../api/api.ts';
import { byVersion } from '../../domain/plan-versions.ts';
import type { Project } from '../../domain/project.ts';
import { keptId } from '../../kit/choices.ts';
import { latestFirst } from '../../kit/lists.ts';
import { useAction } from '../../kit/use-action.ts';
import { readAll, useLoader } from '../../kit/use-loader.ts';

function readRecords({ tenantId, id }: Project) {
  return readAll({
    plans: api.modelPolicyVersions(tenantId, id).then(byVersion),
    preflights: api.modelPolicyPreflights(tenantId, id).then(latestFirst),
    approvals: api.modelPolicyApprovals(tenantId, id),
    simulations: api.modelPolicySimulations(tenantId, id).then(latestFirst),
    acceptances: api.modelPolicyCoverageAcceptances(tenantId, id).then(latestFirst),
  });
}

export type PolicyStore = ReturnType<typeof usePolicyRecords>;

/** A project's policy versions with their evidence, the selected one, and the one action that may run on them. */
export function usePolicyRecords(project: Project) {
  const action = useAction('policy versions', project, '治理操作失败');
  const [selectedId, select] = useState('');
  const { data, loading } = useLoader({
    inputs: [project.id, project.tenantId],
    revision: project.draftRevision,
    initial: { plans: [], preflights: [], approvals: [], simulations: [], acceptances: [] },
    read: () => readRecords(project),
    onStart: () => action.setError(''),
    // The id to keep is the one handed in, else the one selected now, with the first plan as the
    // third argument. The updater form reads the selection at that moment, which may have changed
    // while the load ran.
    onLoaded: ({ plans }, preferredId) => select((current) => keptId(plans, preferredId ?? current, plans[0])),
    action,
    loadFailure: '治理制度读取失败',
  });
  // Undefined while the id matches no loaded plan, as before the first load, when plans is still
  // empty.
  const selected = data.plans.find(({ id }) => id === selectedId);
  return { ...data, loading, selected, select, action };
}
