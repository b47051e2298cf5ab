import { type Dispatch, type SetStateAction, useState } from 'react';
import { malformedReply } from '../api/request.ts';
import type { Project } from '../domain/project.ts';

export type View = 'projects' | 'builder' | 'runtime';
export type Navigation = ReturnType<typeof useNavigation>;

/** A reply without a project fails the action that asked for it. */
function assertProject(answer: Project | undefined): void {
  if (typeof answer?.id !== 'string') throw malformedReply();
}

/** Which view is shown, and for which project. Screens hand up every project that the server gives them. */
export function useNavigation(setProjects: Dispatch<SetStateAction<Project[]>>) {
  const [view, setView] = useState<View>('projects');
  const [project, setProject] = useState<Project>();
  const [creating, setCreating] = useState(false);

  function show(nextView: View, nextProject?: Project): void {
    setProject(nextProject);
    setView(nextView);
  }

  function replace(updated: Project): void {
    assertProject(updated);
    setProject(updated);
    setProjects((projects) => projects.map((other) => (other.id === updated.id ? updated : other)));
  }

  function preview(compiled: Project): void {
    replace(compiled);
    if (!compiled.manifest) throw malformedReply();
    setView('runtime');
  }

  function created(copy: Project): void {
    assertProject(copy);
    setProjects((projects) => [copy, ...projects]);
    setCreating(false);
    show('builder', copy);
  }

  return {
    view,
    project,
    creating,
    setCreating,
    home: () => show('projects'),
    open: (chosen: Project) => show(chosen.manifest ? 'runtime' : 'builder', chosen),
    backToBuilder: () => setView('builder'),
    replace,
    preview,
    created,
  };
}
