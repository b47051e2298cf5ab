/*
 * Opens every page route for four kinds of visitor and looks for a text that belongs to that page,
 * then checks that a malformed address does not break the start or a later navigation. Each
 * visitor walks through all routes in one app, so a page must also open after the one before it.
 * Typing the table by the route keys makes a route without an entry a type error.
 */
import { expect, test } from 'vitest';
import type { pageRoutes } from '#quelm/routes.ts';
import { DEMO_PROVIDER, OPERATOR, openCard } from './steps.ts';

/** Every route, with a text that only its page shows. */
const ROUTES: Record<keyof typeof pageRoutes, string> = {
  '/': 'PAMU SELECT',
  '/me': 'MY PAMU',
  '/start': 'FIRST USE',
  '/legal/privacy': '版本 pamu-privacy-2026-08',
  '/legal/terms': '版本 pamu-consumer-2026-08',
  '/platform': 'Platform Control',
  '/provider/review': 'Platform Control',
  '/platform/bootstrap': 'ONE-TIME INITIALIZATION',
  '/platform/catalog': 'Catalog Control',
  '/platform/join': 'Platform Invitation',
  '/platform/team': 'Platform Team',
  '/provider': 'Provider Workspace',
  '/provider/adapter-studio': 'Adapter Studio',
  '/provider/catalog': 'Catalog Studio',
  '/provider/demand': 'Demand Radar',
  '/provider/developer': 'Developer Portal',
  '/provider/evidence': 'Evidence Room',
  '/provider/join': 'Secure Invitation',
  '/provider/organization': 'Organization Space',
  '/provider/sandbox': 'Adapter Sandbox',
};

test.each([
  { who: 'an operator', user: OPERATOR, online: true },
  { who: 'a provider', user: DEMO_PROVIDER, online: true },
  { who: 'a visitor who is signed out', user: null, online: true },
  { who: 'someone without a network', user: OPERATOR, online: false },
])('every route opens without an error for $who', async ({ user, online }) => {
  const app = await openCard('/', user);
  // The service is cut after the first page has opened, so the app itself has started and only its
  // later requests fail.
  if (!online) app.network.cut('quelm/v1');
  for (const [path, text] of Object.entries(ROUTES)) {
    await app.open(`/quelm${path}`);
    // The path serves as the failure message, since one case runs through the whole table.
    expect(app.text(), path).toContain(text);
  }
});

test('a broken escape costs an address only that parameter, at the start and later', async () => {
  // These are the first two bytes of a three-byte UTF-8 character, so decoding them throws a
  // URIError. The page must open regardless.
  const app = await openCard('/?task=%E4%B9');
  expect(app.text()).toContain(ROUTES['/']);
  // A percent sign without two hex digits is invalid too. The token after it must still be read,
  // which the recorded invitation request proves.
  await app.call('__page', '/provider/join?from=100%&token=sound-token');
  expect(app.text()).toContain(ROUTES['/provider/join']);
  expect(JSON.stringify(app.network.requests('invitation'))).toContain('sound-token');
});
