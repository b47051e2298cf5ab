/*
 * Starts the app: installs the display with its styles, sets the language, waits for the account,
 * then draws the route and begins polling for video jobs. Each later hash change draws the shell
 * again around the same jobs object.
 */
import '#runtime/variants/video.ts';
import { installVideoDisplay } from './display/install.ts';
import { configureProductLocale } from './locale/locale.ts';
import { syncVideoJobUi } from './screens/jobs/job-views.ts';
import { getAppRoot, renderShell } from './screens/shell.ts';
import { showSyncBadge } from './screens/sync-badge.ts';
import { adoptTemplateFromAddress } from './screens/template-link.ts';
import { showToast } from './screens/toast.ts';
import { account } from './services/account.ts';
import { BackgroundJobs } from './services/background-jobs.ts';
import { styleRules } from './styles/index.css';

declare const __render: () => void;

/** Without an answer about the account nothing is drawn and the ready flag stays unset; the host takes it from there. */
async function start(): Promise<void> {
  configureProductLocale('IXU Quick Video', 'IXU 快速视频');
  await account.startAccountCache();
  showSyncBadge();

  const app = getAppRoot();
  // `refresh` refers to the constant being assigned, so it can run only after the constructor has
  // returned.
  const jobs: BackgroundJobs = new BackgroundJobs({ refresh: () => syncVideoJobUi(jobs), announce: showToast });
  const showRoute = () => {
    renderShell(app, jobs);
    syncVideoJobUi(jobs);
  };
  adoptTemplateFromAddress();
  showRoute();
  jobs.startVideoJobPolling();
  addEventListener('hashchange', showRoute);

  // Set only after the first route is drawn, so a failure in any earlier step leaves it unset.
  Object.assign(globalThis, { __nativeReady: true });
  __render();
}

installVideoDisplay(styleRules);
start().catch(console.error);
