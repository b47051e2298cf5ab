/*
 * Finds the app root and builds in it the page that the address hash calls for. The history has
 * its own hash; other hashes lead to the creation page, which shows the assets step for its hash
 * and the template step otherwise. Each page draws its frame first, because the module is then
 * rendered into an element of that frame.
 */
import { html, setMarkup } from '#runtime/markup.ts';
import type { BackgroundJobs } from '../services/background-jobs.ts';
import { renderCreativePrepModule } from './creation/creative-prep.ts';
import { part } from './elements.ts';
import { renderVideoHistoryModule } from './history/history-page.ts';
import { isEasyVideoHistoryRoute, ROUTES } from './routes.ts';
import { renderIxuTemplateModule } from './template-picker.ts';
import { applyHomeTheme, getHomeThemePreference } from './theme.ts';
import { toastMarkup } from './toast.ts';
import { bindUnifiedSolutionToolbar, renderUnifiedSolutionToolbar } from './toolbar.ts';

export function getAppRoot(): HTMLElement {
  const app = document.getElementById('app');
  if (!app) throw new Error('App root not found');
  return app;
}

/** The two steps of making a video: the template, then everything else. */
function renderTemplateVideoSolutionPage(app: Element, jobs: BackgroundJobs): void {
  const onAssetsStep = location.hash === ROUTES.assets;
  setMarkup(
    app,
    html`<div class="site-shell">
      <main class="template-video-solution-main">
        ${renderUnifiedSolutionToolbar('IXU Quick Video')}
        <div class="template-video-solution-mount ${onAssetsStep && 'quick-video-assets-mount'}"></div>
      </main>
      ${toastMarkup}
    </div>`,
  );

  const mount = part(app, '.template-video-solution-mount');
  if (onAssetsStep) {
    // The hash is read again when this runs, so the page shows the step that the address names by
    // then.
    const onReturn = () => renderTemplateVideoSolutionPage(app, jobs);
    renderCreativePrepModule(mount, { jobs, returnHref: ROUTES.template, onReturn });
  } else {
    renderIxuTemplateModule(mount, { nextHref: ROUTES.assets });
  }
  // Building the page replaces the toolbar's elements, so they need binding each time.
  bindUnifiedSolutionToolbar(app);
}

function renderHistoryPage(app: Element, jobs: BackgroundJobs): void {
  // Replacing the root's content removes the previous toast element, so each page brings its own.
  setMarkup(app, html`<div class="site-shell"><main class="video-history-main"></main>${toastMarkup}</div>`);
  renderVideoHistoryModule(part(app, 'main'), jobs);
}

/** Builds the page of the current route anew. */
export function renderShell(app: Element, jobs: BackgroundJobs): void {
  applyHomeTheme(getHomeThemePreference());
  if (isEasyVideoHistoryRoute()) renderHistoryPage(app, jobs);
  else renderTemplateVideoSolutionPage(app, jobs);
}
