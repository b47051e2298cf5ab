import { useState } from 'react';
import type { PanelProps } from '../../back-office/panel-props.ts';
import { failureText } from '../../kit/failure.ts';
import { useAction } from '../../kit/use-action.ts';
import { useLoader } from '../../kit/use-loader.ts';

interface DeskOptions<Data> extends Pick<PanelProps, 'project' | 'activeMember'> {
  initial: Data;
  read: () => Promise<Data>;
  /** Shown for a failed read without a message of its own. */
  loadFailure: string;
  onLoaded?: (data: Data) => void;
}

export interface Desk<Data> {
  data: Data;
  loading: boolean;
  busy: boolean;
  busyKey: string;
  /** For a `DeskHeader`. */
  header: { error: string; notice: string; onRefresh: () => void };
  perform: (key: string, success: string, task: () => Promise<unknown>) => void;
}

/** The lists and actions of a page that can be refreshed. */
export function useDesk<Data>(options: DeskOptions<Data>): Desk<Data> {
  const { project, activeMember, initial, read, loadFailure, onLoaded } = options;
  const { busy, busyKey, error, notice, run, setError } = useAction();
  const [reloading, setReloading] = useState(false);
  const lists = useLoader({
    inputs: [project.id, project.tenantId, activeMember?.user.id],
    initial,
    read,
    onFailure: (failure) => setError(failureText(failure, loadFailure)),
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
    busyKey,
    header: { error, notice, onRefresh: lists.refresh },
    perform: (key, success, task) => run({ key, task, reload, success }),
  };
}
