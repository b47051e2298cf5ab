import { useState } from 'react';
import { api } from '../../api/api.ts';
import type { PanelProps } from '../../back-office/panel-props.ts';
import { can, type Permission } from '../../domain/access-control.ts';
import { type Project, scopeOf } from '../../domain/project.ts';
import { type DayRange, monthRange } from '../../kit/dates.ts';
import { useAction } from '../../kit/use-action.ts';
import { useLoader } from '../../kit/use-loader.ts';

export type WorkspaceProps = Pick<PanelProps, 'project' | 'pageId' | 'activeMember'>;

export interface Runner {
  busy: boolean;
  /** Runs the task's requests, reads the snapshot again and reports the outcome. */
  perform: (task: () => Promise<unknown>, success: string) => void;
}

/** What the pages of a channel or merchant workspace share. It outlives a change of page; their forms do not. */
export interface Workspace<Snapshot> extends Runner {
  project: Project;
  data: Snapshot;
  can: (permission: Permission) => boolean;
  period: DayRange;
  setPeriod: (period: DayRange) => void;
  messages: { error: string; notice: string };
}

export function useCommercialWorkspace<Snapshot>(
  { project, activeMember }: WorkspaceProps,
  source: { initial: Snapshot; load: (project: Project) => Promise<Snapshot>; loadFailure: string },
): Workspace<Snapshot> {
  const [period, setPeriod] = useState(monthRange);
  const action = useAction('commerce', project);
  const snapshot = useLoader({
    inputs: [project.id, activeMember?.user.id],
    initial: source.initial,
    read: () => source.load(project),
    action,
    loadFailure: source.loadFailure,
  });

  return {
    project,
    data: snapshot.data,
    can: (permission) => can(activeMember, permission),
    busy: action.busy,
    perform: (task, success) => action.run({ task, reload: () => snapshot.reload(), success }),
    period,
    setPeriod,
    messages: action,
  };
}

/** Fails the running action with `message` when something that it needs is missing. */
export function required<Value>(value: Value | undefined, message: string): Value {
  if (value === undefined) throw new Error(message);
  return value;
}

/** Creates the party that a new record is about, and gives its id. It stays if that record is then refused. */
export async function newPartyId(project: Project, type: string, displayName: string): Promise<string> {
  const party = await api.createParty({ ...scopeOf(project), type, displayName });
  return party.id;
}
