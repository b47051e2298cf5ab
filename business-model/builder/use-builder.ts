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
import { useFollowTap } from '../kit/double-taps.ts';
import { failureText } from '../kit/failure.ts';
import { useReset } from '../kit/use-reset.ts';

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
  const [config, setConfig] = useState(project.config);
  const [aiDesign, setAiDesign] = useState<AiDesign>();
  const [busy, setBusy] = useState({ saving: false, customizing: false, aiAnalyzing: false });
  const [error, setError] = useState('');
  const followTap = useFollowTap();

  useReset([id, project.draftRevision], () => setConfig(project.config));

  const changeConfig = (values: ModelConfig) => setConfig((current) => ({ ...current, ...values }));

  async function run(flag: keyof typeof busy, fallback: string, task: () => Promise<void>): Promise<void> {
    const noteDone = followTap();
    setBusy((flags) => ({ ...flags, [flag]: true }));
    setError('');
    try {
      await task();
      noteDone();
    } catch (failure) {
      setError(failureText(failure, fallback));
    } finally {
      setBusy((flags) => ({ ...flags, [flag]: false }));
    }
  }

  const save = () =>
    run('saving', '生成失败', async () => {
      onUpdate(await api.saveConfig(id, tenantId, config));
      onPreview(await api.compile(id, tenantId));
    });

  async function analyzeRequirement(requirement: string): Promise<void> {
    if (requirement.trim().length < MIN_REQUIREMENT_LENGTH) {
      return setError('请至少填写 10 个字，并尽量写清层级数量、比例和特殊规则。');
    }
    await run('aiAnalyzing', 'AI 需求分析失败', async () => {
      setAiDesign(await api.analyzeModelRequirement(id, tenantId, requirement));
    });
  }

  async function customize(changes: Partial<ProjectCustomizations>): Promise<Project> {
    const updated = await api.saveCustomizations(id, tenantId, { ...project.customizations, ...changes });
    onUpdate(updated);
    return updated;
  }

  // The server sets a new field's default, so its configuration replaces the local one.
  const saveCustomFields = (customFields: TemplateField[]) =>
    run('customizing', '定制参数保存失败', async () => setConfig((await customize({ customFields })).config));

  const saveCustomRules = (customRules: CustomRule[]) =>
    run('customizing', '定制规则保存失败', async () => void (await customize({ customRules })));

  return {
    ...busy,
    config,
    changeConfig,
    aiDesign,
    applyAiDesign: () => changeConfig(aiDesign?.suggestedConfig ?? {}),
    error,
    setError,
    save,
    analyzeRequirement,
    saveCustomFields,
    saveCustomRules,
  };
}
