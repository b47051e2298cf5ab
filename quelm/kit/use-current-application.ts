import { useRef, useState } from 'react';
import { listApplications, type ProviderApplication } from '../lib/applications.ts';
import { queryParameter } from '../lib/navigation.ts';
import { failureText } from '../lib/service.ts';
import type { Actions } from './use-actions.ts';
import { useMount } from './use-mount.ts';

interface Options {
  /** The page's own text for a list that cannot be read. */
  listFailure?: string;
  /** Starts the page's loads for the application that it opens with. */
  onOpen(): void;
  /** Forgets what belongs to the last application and loads the new one's. The messages are already cleared. */
  onSwitch(): void;
}

interface ApplicationLoad<Data> {
  read(applicationId: string): Promise<Data>;
  show(data: Data): void;
  /** Runs beside showing the failure's text. */
  onFailure?(): void;
  /** Runs beside the page's other work: leaves `loading` alone and, unlike a quiet reload, an error on show too. */
  inBackground?: boolean;
  /** The text for a failure that carries none. */
  fallback?: string;
}

export type CurrentApplication = ReturnType<typeof useCurrentApplication>;

/** The application that a provider page works on: the one its address names, else the caller's first. */
export function useCurrentApplication(actions: Actions, { listFailure, onOpen, onSwitch }: Options) {
  const [applications, setApplications] = useState<ProviderApplication[]>([]);
  const [applicationId, setApplicationId] = useState('');
  const [loading, setLoading] = useState(true);
  // Answers are checked against the selection of the moment they arrive, not that of the render that asked.
  const selection = useRef('');
  const isSelected = (id: string) => selection.current === id;

  function choose(id: string): void {
    selection.current = id;
    setApplicationId(id);
    setLoading(false);
  }

  useMount(async () => {
    try {
      const listed = await listApplications(listFailure);
      const opened = listed.find(({ id }) => id === queryParameter('applicationId')) ?? listed[0];
      setApplications(listed);
      choose(opened?.id ?? '');
      if (opened) onOpen();
    } catch (failure) {
      actions.setError(failureText(failure));
      setLoading(false);
    }
  });

  function selectApplication(id: string): void {
    choose(id);
    actions.clearMessages();
    onSwitch();
  }

  /** Reads something of the selected application, and drops the answer if another is selected by then. */
  async function load<Data>({ read, show, onFailure, inBackground, fallback }: ApplicationLoad<Data>): Promise<void> {
    const id = selection.current;
    if (!id) return;
    if (!inBackground) {
      setLoading(true);
      actions.setError('');
    }
    try {
      const data = await read(id);
      if (isSelected(id)) show(data);
    } catch (failure) {
      if (!isSelected(id)) return;
      actions.setError(failureText(failure, fallback));
      onFailure?.();
    } finally {
      if (!inBackground && isSelected(id)) setLoading(false);
    }
  }

  return { applications, applicationId, loading, selectApplication, isSelected, load };
}
