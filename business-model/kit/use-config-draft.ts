import { useState } from 'react';
import type { ModelConfig, Project } from '../domain/project.ts';
import { useAction } from './use-action.ts';

/**
 * The configuration that is being edited, and the actions that store it. The builder and the plan designer share them, as
 * each would overwrite what the other is saving.
 */
export function useConfigDraft(project: Project, onUpdate: (project: Project) => void, defaultFallback?: string) {
  const action = useAction('configuration', project, defaultFallback);
  const [config, setConfig] = useState(project.config);
  const [stored, setStored] = useState(project.config);

  /** Takes over a stored configuration, but for what has been changed here since `before`. */
  function follow(before: ModelConfig, now: ModelConfig): void {
    setConfig((current) => {
      const changes = Object.entries(current).filter(([key, value]) => value !== before[key]);
      return { ...now, ...Object.fromEntries(changes) };
    });
  }

  if (stored !== project.config) {
    setStored(project.config);
    follow(stored, project.config);
  }

  /** For the answer to the saving of this `config`. What has been changed since, even back, stays. */
  function acceptSaved(saved: Project): void {
    onUpdate(saved);
    setStored(saved.config);
    follow(config, saved.config);
  }

  return { action, config, setConfig, acceptSaved };
}
