/*
 * Loads the parties and quality snapshots of a project for one period and keeps the form that
 * records the next snapshot. Each load also picks a party for the form, preferring one that has no
 * snapshot yet. Saving sends the form's values and names `refresh` as its follow-up, so the lists
 * and `uncovered` come from a new read rather than from a local edit. Loading and saving share one
 * `action`, and with it one error.
 */
import { api } from '../../api/api.ts';
import type { PeriodBounds } from '../../domain/common-fields.ts';
import type { Party } from '../../domain/party.ts';
import { eligibleParties } from '../../domain/party.ts';
import type { QualitySnapshot } from '../../domain/policies.ts';
import { type Project, scopeOf } from '../../domain/project.ts';
import { keptId } from '../../kit/choices.ts';
import { refs } from '../../kit/entries.ts';
import { useAction } from '../../kit/use-action.ts';
import { useForm } from '../../kit/use-form.ts';
import { readAll, useLoader } from '../../kit/use-loader.ts';
import { factorsOf, initialForm, latestSnapshots, withoutSnapshot } from './quality.ts';

/**
 * Stands for the state before the first load and for the result without a period, when no request
 * is sent.
 */
const NOTHING: { parties: Party[]; snapshots: QualitySnapshot[] } = { parties: [], snapshots: [] };

async function readSnapshots({ tenantId, id }: Project, period?: PeriodBounds) {
  if (!period) return NOTHING;
  return readAll({
    parties: api.parties(tenantId, id).then(eligibleParties),
    snapshots: api.modelQualitySnapshots(tenantId, id, period).then(latestSnapshots),
  });
}

export type QualitySnapshots = ReturnType<typeof useQualitySnapshots>;

/** The latest snapshot of each party in one period, and the form for the next. */
export function useQualitySnapshots(project: Project, period?: PeriodBounds) {
  const action = useAction('quality snapshots', project, '质量快照保存失败');
  const form = useForm(initialForm);
  const { data, loading, refresh } = useLoader({
    inputs: [project.id, project.tenantId, period?.periodStart, period?.periodEnd],
    initial: NOTHING,
    read: () => readSnapshots(project, period),
    onStart: () => action.setError(''),
    onLoaded({ parties, snapshots }) {
      // Without a period the party list is empty, and `keptId` would replace the chosen party by
      // an empty id; leaving here keeps the form as it is.
      if (!period) return;
      // When every party is covered, the first one is suggested. The suggestion counts only if the
      // form's own party is not in the list.
      const next = withoutSnapshot(parties, snapshots)[0] ?? parties[0];
      form.update(({ partyId }) => ({ partyId: keptId(parties, partyId, next) }));
    },
    action,
    loadFailure: '质量快照读取失败',
  });

  function save(): void {
    const { partyId, reviewer, evidenceRefs, supersedesSnapshotId } = form.values;
    if (!period || !partyId) return;
    const review = { ...factorsOf(form.values), reviewer, evidenceRefs: refs(evidenceRefs), supersedesSnapshotId };
    void action.run({
      key: 'save',
      task: () => api.createModelQualitySnapshot({ ...scopeOf(project), partyId, ...period, ...review }),
      // The next form starts from the initial values except for the reviewer, who need not be
      // typed again for the next party.
      onDone: () => form.finish(form.values, { ...initialForm, reviewer }),
      success: '不可变质量快照已保存，可重新运行订单沙箱',
      followUp: refresh,
    });
  }

  return { ...data, uncovered: withoutSnapshot(data.parties, data.snapshots), loading, action, form, save };
}
