import { type Dispatch, type SetStateAction, useState } from 'react';
import { malformedReply } from '../api/request.ts';
import type { Project } from '../domain/project.ts';

export type View = 'projects' | 'builder' | 'runtime';
export type Navigation = ReturnType<typeof useNavigation>;

/** Where the user is. */
interface Place {
  view: View;
  project?: Project;
  /** The open creation dialog, known from any that was open before. */
  dialog?: symbol;
}

/** A reply without a project fails the action that asked for it. */
function assertProject(answer: Project | undefined): void {
  if (typeof answer?.id !== 'string') throw malformedReply();
}

/**
 * Which view is shown, and for which project. Screens hand up every project that the server gives them. An answer may
 * come after its screen has been left: it always reaches the list, but takes nobody out of another project or dialog.
 */
export function useNavigation(setProjects: Dispatch<SetStateAction<Project[]>>) {
  const [place, setPlace] = useState<Place>({ view: 'projects' });
  const { view, project, dialog } = place;
  const move = (changes: Partial<Place>) => setPlace((current) => ({ ...current, ...changes }));

  function replace(updated: Project): void {
    assertProject(updated);
    setProjects((projects) => projects.map((other) => (other.id === updated.id ? updated : other)));
    setPlace((current) => (current.project?.id === updated.id ? { ...current, project: updated } : current));
  }

  function preview(compiled: Project): void {
    replace(compiled);
    if (!compiled.manifest) throw malformedReply();
    setPlace((current) => {
      const elsewhere = current.dialog || (current.project && current.project.id !== compiled.id);
      return elsewhere ? current : { view: 'runtime', project: compiled };
    });
  }

  /** Closes the dialog that asked for the copy, and shows the copy unless something else has been opened since. */
  function created(copy: Project): void {
    assertProject(copy);
    setProjects((projects) => [copy, ...projects]);
    setPlace((current) => {
      const left = current.dialog === dialog ? { ...current, dialog: undefined } : current;
      return left.project || left.dialog ? left : { view: 'builder', project: copy };
    });
  }

  return {
    view,
    project,
    creating: dialog !== undefined,
    openDialog: () => move({ dialog: Symbol('creation dialog') }),
    closeDialog: () => move({ dialog: undefined }),
    home: () => move({ view: 'projects', project: undefined }),
    open: (chosen: Project) => move({ view: chosen.manifest ? 'runtime' : 'builder', project: chosen }),
    backToBuilder: () => move({ view: 'builder' }),
    replace,
    preview,
    created,
  };
}
