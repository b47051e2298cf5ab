import { useState } from 'react';
import type { PanelProps } from '../../back-office/panel-props.ts';
import { type Action, useAction } from '../../kit/use-action.ts';
import { useLoader } from '../../kit/use-loader.ts';

interface DeskOptions<Data> extends Pick<PanelProps, 'project' | 'activeMember'> {
  /** Names the page among those of its project. */
  panel: string;
  initial: Data;
  read: () => Promise<Data>;
  /** Shown for a failed read without a message of its own. */
  loadFailure: string;
  onLoaded?: (data: Data) => void;
}

export interface Desk<Data> extends Pick<Action, 'busy' | 'isRunning'> {
  data: Data;
  loading: boolean;
  /** For a `DeskHeader`. */
  header: { error: string; notice: string; onRefresh: () => void };
  perform: (key: string, success: string, task: () => Promise<unknown>) => void;
}

/** The lists and actions of a page that can be refreshed. */
export function useDesk<Data>(options: DeskOptions<Data>): Desk<Data> {
  const { panel, project, activeMember, initial, read, loadFailure, onLoaded } = options;
  const action = useAction(panel, project);
  const { busy, isRunning, error, notice, run, setError } = action;
  const [reloading, setReloading] = useState(false);
  const lists = useLoader({
    inputs: [project.id, project.tenantId, activeMember?.user.id],
    initial,
    read,
    action,
    loadFailure,
    onLoaded(data) {
      setError('');
      onLoaded?.(data);
    },
  });

  function reload(): Promise<boolean> {
    setReloading(true);
    return lists.reload().finally(() => setReloading(false));
  }

  return {
    data: lists.data,
    loading: lists.loading || reloading,
    busy,
    isRunning,
    header: { error, notice, onRefresh: lists.refresh },
    perform: (key, success, task) => run({ key, task, reload, success }),
  };
}
