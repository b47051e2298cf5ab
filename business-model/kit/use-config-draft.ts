import { useState } from 'react';
import { api } from '../api/api.ts';
import type { Project } from '../domain/project.ts';
import { failureText } from './failure.ts';
import { useAction } from './use-action.ts';

/**
 * The configuration that is being edited, and the actions that store it. The builder and the plan designer share them, as
 * each would overwrite what the other is saving. A newly stored configuration replaces all but what has been changed here
 * since the last one came or was sent.
 */
export function useConfigDraft(project: Project, onUpdate: (project: Project) => void, defaultFallback?: string) {
  const action = useAction('configuration', project, defaultFallback);
  const [config, setConfig] = useState(project.config);
  const [stored, setStored] = useState(project.config);
  const [unchanged, setUnchanged] = useState(project.config);

  if (stored !== project.config) {
    const changes = Object.entries(config).filter(([key, value]) => value !== unchanged[key]);
    setStored(project.config);
    setUnchanged(project.config);
    setConfig({ ...project.config, ...Object.fromEntries(changes) });
  }

  // The app may have been started again since the command was sent, and has then read the project before its answer.
  action.reread.current = async () => {
    try {
      const projects = await api.projects(project.tenantId);
      for (const read of projects) if (read.id === project.id) onUpdate(read);
    } catch (failure) {
      action.setError(failureText(failure, '加载失败'));
    }
    return true;
  };

  return { action, config, setConfig, noteSent: () => setUnchanged(config) };
}
