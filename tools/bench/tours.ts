/*
 * Describes a repeatable walk through each app as a list of steps on its driver. `walk` takes the
 * steps in a circle, so the last one must leave the app where the first can work again. It does
 * not run `enter`: where a tour has one, the caller does so beforehand.
 */
import type { AppName } from '#launcher/apps.ts';
import type { AppDriver } from '#launcher/testing/driver.ts';

type Step = (app: AppDriver) => Promise<unknown>;

/** A way through an app that can be walked again and again. */
interface Tour {
  enter?: Step;
  steps: Step[];
}

export interface ExchangeTour extends Tour {
  /** The buttons that change the view, and the element that holds the current one. */
  viewButtons: string[];
  currentView: string;
}

const clicking = (targets: string[]) =>
  targets.map(
    (target): Step =>
      (app) =>
        app.click(target),
  );

function exchangeTour(attribute: string, views: string[], currentView: string, enter?: Step): ExchangeTour {
  const viewButtons = views.map((view) => `[${attribute}="${view}"]`);
  // The same selectors serve as the list of buttons and as the steps that click them; `market`
  // under `data-nav` becomes `[data-nav="market"]`.
  return { enter, viewButtons, currentView, steps: clicking(viewButtons) };
}

export const EXCHANGE_TOURS = {
  trade: exchangeTour('data-nav', ['market', 'trade', 'asset', 'profile', 'home'], '#app'),
  admin: exchangeTour('data-view', ['market', 'entrusts', 'accounts', 'tasks', 'dashboard'], '.panel.active', (app) =>
    app.click('[data-demo-key="SUPER_ADMIN"]'),
  ),
  leader: exchangeTour(
    'data-view',
    ['network', 'members', 'funds', 'actions', 'overview'],
    '.view.active',
    async (app) => {
      await app.click('#use-demo-key');
      // The label means "enter the team management centre"; the demo key is chosen before it is
      // clicked.
      await app.click('进入团队经营中心');
    },
  ),
};

export const TOURS: Record<AppName, Tour> = {
  ...EXCHANGE_TOURS,
  workbench: {
    enter: (app) => app.advance(21_000),
    steps: [
      (app) => app.click('.project-card'),
      ...[1, 2, 3].map(
        (index): Step =>
          (app) =>
            app.click({ css: 'button', within: '.runtime-menu', index }),
      ),
      (app) => app.click('.brand'),
    ],
  },
  video: {
    steps: [
      (app) => app.call('__page', '#assets'),
      (app) => app.fill('outline', '雨后的街道上，主角撑伞走近镜头。'),
      (app) => app.fill('outline', ''),
      (app) => app.call('__page', '#history'),
      (app) => app.call('__page', '#template'),
    ],
  },
  card: {
    steps: ['/me', '/start', '/provider', '/platform', '/'].map(
      (path): Step =>
        (app) =>
          app.open(`/quelm${path}`),
    ),
  },
};

export async function walk(app: AppDriver, { steps }: Tour, interactions: number): Promise<void> {
  // The remainder wraps round: with five steps, seven interactions walk the whole list and then
  // its first two steps again. Each step is awaited before the next begins, and an empty list does
  // nothing.
  for (let done = 0; done < interactions; done++) await steps[done % steps.length]?.(app);
}
