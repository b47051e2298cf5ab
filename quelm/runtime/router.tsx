import type { ComponentType } from 'react';
import { flushSync } from 'react-dom';
import { createRoot } from 'react-dom/client';
import { defineCallbacks, host } from '#runtime/bridge.ts';
import type { StyleRule } from '#runtime/display/style-engine/style-rule.ts';
import { APP_ROOT, installCardAdapter } from '#runtime/display/styled/card/adapter.ts';
import { downloadConsumerData } from './data-export.ts';
import { MapReturnLink } from './links.tsx';
import { PageErrorBoundary } from './page-error-boundary.tsx';
import { beginVisit } from './visit.ts';

/** App-relative path, without a closing slash, to its page. */
export type PageRoutes = Readonly<Record<string, ComponentType>>;

function currentPage(pageRoutes: PageRoutes): ComponentType {
  const { pathname } = location;
  const path = pathname.startsWith(APP_ROOT) ? pathname.slice(APP_ROOT.length) : pathname;
  const key = path.replace(/\/$/, '') || '/';
  const page = Object.hasOwn(pageRoutes, key) && pageRoutes[key];
  if (!page) throw new Error('Unknown Quelm page');
  return page;
}

/** Shows the launch page, and from then on each page that the host names. */
export function startCardClient(pageRoutes: PageRoutes, styleRules: StyleRule[]): void {
  const { root, setPagePath, scheduleRender } = installCardAdapter(styleRules);
  // The boundary reports what it catches; left to itself the renderer would log it a second time.
  const pageRoot = createRoot(root, { onCaughtError() {} });

  function showPage(path: string): void {
    setPagePath(path);
    const Page = currentPage(pageRoutes);
    // A new key discards the last page with all its state, even when the same path is shown again.
    const visit = beginVisit();
    flushSync(() =>
      pageRoot.render(
        <PageErrorBoundary key={visit}>
          <MapReturnLink />
          <Page />
        </PageErrorBoundary>,
      ),
    );
    scheduleRender();
  }

  defineCallbacks({ __page: showPage });
  showPage(host('config').path || '/');
  defineCallbacks({ __download: () => void downloadConsumerData() });
}
