import { account } from '../../services/account.ts';
import type { BackgroundJobs } from '../../services/background-jobs.ts';
import { syncVideoHistory } from '../history/history-page.ts';
import { syncCreationStatus } from './creation-status.ts';
import { updateGlobalVideoJobIndicator } from './indicator.ts';

/** Brings every view of the jobs up to date, on whichever page is shown. It never changes a job. */
export function syncVideoJobUi(jobs: BackgroundJobs): void {
  // After an account change the page stays blank until the host has reloaded it.
  if (!account.accountCacheActive()) return;

  const workbench = document.querySelector('.creative-prep-workbench');
  if (workbench) syncCreationStatus(workbench, jobs);

  const historyMount = document.querySelector('.video-history-shell')?.parentElement;
  if (historyMount) syncVideoHistory(historyMount, jobs);

  updateGlobalVideoJobIndicator(jobs.getActiveVideoJob());
}
