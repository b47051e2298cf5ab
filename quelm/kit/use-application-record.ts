import { useState } from 'react';
import { useActions } from './use-actions.ts';
import { useCurrentApplication } from './use-current-application.ts';

interface Options<Data> {
  read(applicationId: string): Promise<Data>;
  /** Forgets what else the page holds of the last application. */
  onSwitch?(): void;
  /** By default a failed load keeps the record on show. */
  clearsOnFailure?: boolean;
  /** Loads without entering the "loading" phase, and without clearing an error on show. */
  inBackground?: boolean;
  /** Takes a change's answer, and shows its notice, even when another application is selected by then. */
  acceptsAfterSwitch?: boolean;
}

/** The one record that a provider page shows of the current application, and the changes that reload it. */
export function useApplicationRecord<Data>(options: Options<Data>) {
  const { read, onSwitch, clearsOnFailure, inBackground, acceptsAfterSwitch } = options;
  const actions = useActions();
  const [record, setRecord] = useState<Data>();
  const forget = () => setRecord(undefined);
  const current = useCurrentApplication(actions, {
    onOpen: reload,
    onSwitch() {
      forget();
      onSwitch?.();
      void reload();
    },
  });

  function reload(): Promise<void> {
    return current.load({ read, show: setRecord, onFailure: clearsOnFailure ? forget : undefined, inBackground });
  }

  /**
   * Sends a change for the selected application. `accept` takes the answer and gives the notice; by default it is
   * skipped when another application is selected by then, so that a token or a key never shows up under the wrong one.
   */
  async function change<Answer>(
    marker: string,
    send: (applicationId: string) => Promise<Answer>,
    accept: (answer: Answer) => string,
  ): Promise<void> {
    const { applicationId } = current;
    if (!applicationId) return;
    await actions.run(marker, async () => {
      const answer = await send(applicationId);
      const stillSelected = current.isSelected(applicationId);
      if (stillSelected || acceptsAfterSwitch) actions.setNotice(accept(answer));
      if (stillSelected) await reload();
    });
  }

  const phase = current.loading ? 'loading' : actions.busy;
  const isBusy = phase !== '';
  const hasNoApplication = current.applications.length === 0 && !isBusy;
  return { actions, current, record, phase, isBusy, hasNoApplication, change };
}
