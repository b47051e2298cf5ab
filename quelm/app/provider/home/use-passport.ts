/*
 * Holds the state behind the provider home page and talks to the service for it. A passport is
 * edited locally, posted as a whole, and the application that comes back is kept as saved; its id
 * is then what an adapter check is run against. Saving and checking share one actions object, so
 * the page reads a single busy marker and error for both.
 */
import { useState } from 'react';
import { useActions } from '../../../kit/use-actions.ts';
import { useMount } from '../../../kit/use-mount.ts';
import {
  type CapabilityPassport,
  type IntegrationMode,
  listApplications,
  type ProviderApplication,
} from '../../../lib/applications.ts';
import { post, requestData } from '../../../lib/service.ts';

interface AdapterCheck {
  key: string;
  label: string;
  detail: string;
  /**
   * The readiness view knows 'passed' and 'not_required' and treats other values as needing work.
   */
  status: string;
}

export interface AdapterRun {
  /** In percent. */
  score: number;
  status: string;
  checks: AdapterCheck[];
}

const emptyPassport: CapabilityPassport = {
  brand: '',
  contactEmail: '',
  market: '',
  advantage: '',
  scenario: 'travel',
  integrationMode: 'listing',
  wallets: [],
};

/** A passport can be filed without the list, so its failure shows as an empty one. */
const loadProviderWorkspaces = () => listApplications().catch(() => []);

export type PassportDesk = ReturnType<typeof usePassport>;

/** The caller's workspaces, the passport being filled in, and what saving and checking it has given. */
export function usePassport() {
  const actions = useActions();
  const [workspaces, setWorkspaces] = useState<ProviderApplication[]>([]);
  const [loading, setLoading] = useState(true);
  const [passport, setPassport] = useState(emptyPassport);
  const [saved, setSaved] = useState<ProviderApplication>();
  const [adapterRun, setAdapterRun] = useState<AdapterRun>();

  useMount(async () => {
    setWorkspaces(await loadProviderWorkspaces());
    // Reached even when the list cannot be read, because the loader turns that failure into an
    // empty array; otherwise the page would stay in its loading state.
    setLoading(false);
  });

  const edit = (change: Partial<CapabilityPassport>) => setPassport((current) => ({ ...current, ...change }));

  // The saved application was filed with the earlier mode, so it and its check result are dropped;
  // the text fields are kept.
  function chooseMode(integrationMode: IntegrationMode): void {
    edit({ integrationMode });
    setSaved(undefined);
    setAdapterRun(undefined);
  }

  function saveProviderApplication(): Promise<void> {
    // Cleared before the request, so an old check result is gone even if saving then fails. The
    // earlier saved application stays in that case.
    setAdapterRun(undefined);
    return actions.run('saving', async () => {
      const request = post('provider-applications', passport);
      const application = await requestData<ProviderApplication>(request, '申请保存失败，请重试');
      setSaved(application);
      // Moves the application to the front without listing it twice: with A and B listed, saving B
      // gives B, A.
      setWorkspaces((listed) => [application, ...listed.filter(({ id }) => id !== application.id)]);
    });
  }

  function runAdapterCheck({ id }: ProviderApplication): Promise<void> {
    // An earlier result stays visible until the new one arrives, and remains if the check fails.
    return actions.run('testing', async () => {
      setAdapterRun(await requestData<AdapterRun>(post('adapter-runs', { applicationId: id }), '接口检查失败，请重试'));
    });
  }

  return {
    actions,
    workspaces,
    loading,
    passport,
    saved,
    adapterRun,
    edit,
    chooseMode,
    saveProviderApplication,
    runAdapterCheck,
  };
}
