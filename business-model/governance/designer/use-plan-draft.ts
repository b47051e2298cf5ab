import { useMemo } from 'react';
import { api } from '../../api/api.ts';
import { modelPlanDifferences, validateModelPlanDraft } from '../../domain/model-plan-schema.ts';
import { type Project, projectFields } from '../../domain/project.ts';
import { useConfigDraft } from '../../kit/use-config-draft.ts';
import { useReset } from '../../kit/use-reset.ts';

export type PlanDraft = ReturnType<typeof usePlanDraft>;

/** The configuration being edited, what is wrong with it, how it differs from the saved one, and its saving. */
export function usePlanDraft(project: Project, onUpdate: (project: Project) => void) {
  const { action, config, setConfig, acceptSaved } = useConfigDraft(project, onUpdate, '模型草稿保存失败');
  const fields = useMemo(() => projectFields(project), [project]);
  const issues = validateModelPlanDraft(fields, config);
  const differences = modelPlanDifferences(project.config, config, fields);
  const savable = issues.length === 0 && differences.length > 0;

  // The notice stays: it tells of the save that brought the new revision.
  useReset([project.id, project.draftRevision], () => action.setError(''));

  function saveDraft(): void {
    if (!savable) return;
    void action.run({
      key: 'save',
      async task() {
        await api.saveConfig(project.id, project.tenantId, config);
        return api.compile(project.id, project.tenantId);
      },
      onDone: acceptSaved,
      success: ({ draftRevision }) => `模型草稿已保存并编译为修订 ${draftRevision}；未激活任何结算制度`,
    });
  }

  return { config, setConfig, fields, issues, differences, savable, action, saveDraft };
}
