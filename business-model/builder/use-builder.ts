/*
 * Holds the working state of the builder page and wraps its server calls. Edits gather in a local
 * configuration until `save` sends them, whereas custom fields and rules are sent at once. Each
 * call goes through `run` under a key, from which the busy flags are read. Projects returned by
 * the server go back to the owner through the callbacks.
 */
import { useState } from 'react';
import { api } from '../api/api.ts';
import type {
  AiDesign,
  CustomRule,
  ModelConfig,
  Project,
  ProjectCustomizations,
  TemplateField,
} from '../domain/project.ts';
import { useConfigDraft } from '../kit/use-config-draft.ts';

/**
 * Counted after trimming, so padding with spaces does not help; the text itself is sent untrimmed.
 */
const MIN_REQUIREMENT_LENGTH = 10;

export interface BuilderInputs {
  project: Project;
  onUpdate: (project: Project) => void;
  onPreview: (project: Project) => void;
}

export type Builder = ReturnType<typeof useBuilder>;

/** The builder's local configuration and its server calls. These may overlap, and share one error line. */
export function useBuilder({ project, onUpdate, onPreview }: BuilderInputs) {
  const { id, tenantId } = project;
  const { action, config, setConfig, acceptSaved } = useConfigDraft(project, onUpdate);
  const { isRunning, error, setError, run } = action;
  const [aiDesign, setAiDesign] = useState<AiDesign>();

  // Merges into the latest state and not the rendered one, so two changes made before the next
  // render both survive.
  const changeConfig = (values: ModelConfig) => setConfig((current) => ({ ...current, ...values }));

  const save = () =>
    run({
      key: 'save',
      async task() {
        // The order matters: `compile` is given no configuration, so the edits must be stored
        // first. If saving fails, nothing is compiled; if compiling fails, the configuration is
        // already saved and no preview opens.
        acceptSaved(await api.saveConfig(id, tenantId, config));
        onPreview(await api.compile(id, tenantId));
      },
      fallback: '生成失败',
    });

  async function analyzeRequirement(requirement: string): Promise<void> {
    if (requirement.trim().length < MIN_REQUIREMENT_LENGTH) {
      return setError('请至少填写 10 个字，并尽量写清层级数量、比例和特殊规则。');
    }
    await run({
      key: 'analyze',
      task: () => api.analyzeModelRequirement(id, tenantId, requirement),
      onDone: setAiDesign,
      fallback: 'AI 需求分析失败',
      readOnly: true,
    });
  }

  async function customize(changes: Partial<ProjectCustomizations>): Promise<Project> {
    // Both lists travel together: the spread keeps the one that is not being changed.
    const updated = await api.saveCustomizations(id, tenantId, { ...project.customizations, ...changes });
    onUpdate(updated);
    return updated;
  }

  // The server sets a new field's default, so its configuration replaces the local one.
  const saveCustomFields = (customFields: TemplateField[]) =>
    run({
      key: 'customize',
      // Fields and rules share the key `customize`, so saving either disables the buttons of both.
      task: () => customize({ customFields }),
      // Unsaved edits to other parameters are replaced along with it. Saving rules has no such
      // step.
      onDone: (updated) => setConfig(updated.config),
      fallback: '定制参数保存失败',
    });

  const saveCustomRules = (customRules: CustomRule[]) =>
    run({ key: 'customize', task: () => customize({ customRules }), fallback: '定制规则保存失败' });

  return {
    saving: isRunning('save'),
    customizing: isRunning('customize'),
    aiAnalyzing: isRunning('analyze'),
    config,
    changeConfig,
    aiDesign,
    // Suggestions overwrite the entries they name and leave the others; without a design nothing
    // changes.
    applyAiDesign: () => changeConfig(aiDesign?.suggestedConfig ?? {}),
    error,
    setError,
    save,
    analyzeRequirement,
    saveCustomFields,
    saveCustomRules,
  };
}
