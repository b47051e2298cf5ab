/*
 * Classifies an address by comparing it with the platform's origin and known paths, without
 * performing any navigation itself. The tests run from general to specific and the first match
 * wins, so their order is part of the behaviour. The session acts on some results and passes the
 * others to the device.
 */
import type { AppKind, AppName } from '../apps.ts';

/** What the launcher makes of an address that an app asks for. */
export type Destination =
  | { to: 'page'; path: string; fragment: string }
  | { to: 'export' }
  | { to: 'fragment'; fragment: string }
  | { to: 'workbench'; address: string }
  | { to: 'sign-in'; returnTo: string }
  | { to: 'rights' }
  | { to: 'app'; name: AppName; hash: string }
  | { to: 'launcher' }
  | { to: 'outside'; address: string };

const CARD_EXPORT = /^\/(quelm\/api|api\/apps\/quelm)\/v1\/consumer-data\/export$/;
/**
 * The lookahead demands a slash or the end after the name, so "/quelmx" does not match.
 */
const CARD_PAGE = /^(\/apps)?\/quelm(?=\/|$)/;
const MAP = /^\/(map|apps\/world-map)\//;
const SIGN_IN = /^\/(apps\/account-center\/|(apps\/)?quelm\/auth\/sign-in$)/;
const EXCHANGE_RIGHTS = '/apps/exchange/_identity/';

/** The exchange's front ends link to each other. */
const EXCHANGE_CLIENTS: Record<string, AppName> = {
  '/apps/exchange/': 'trade',
  '/apps/exchange/index.html': 'trade',
  '/apps/exchange/admin/': 'admin',
  '/apps/exchange/leader/': 'leader',
};

export function destinationOf(address: string, kind: AppKind, platformOrigin: string): Destination {
  if (address.startsWith('#')) return { to: 'fragment', fragment: address.slice(1) };
  // Relative addresses resolve against the platform's origin; one that cannot be parsed is handed
  // on unchanged.
  if (!URL.canParse(address, platformOrigin)) return { to: 'outside', address };

  const { origin, href, pathname, search, searchParams, hash } = new URL(address, platformOrigin);
  if (origin !== platformOrigin) return { to: 'outside', address: href };
  if (SIGN_IN.test(pathname)) return { to: 'sign-in', returnTo: searchParams.get('return_to') ?? '' };
  if (MAP.test(pathname)) return { to: 'launcher' };
  if (pathname === EXCHANGE_RIGHTS) return { to: 'rights' };
  const client = EXCHANGE_CLIENTS[pathname];
  if (client) return { to: 'app', name: client, hash };
  if (kind === 'workbench' && pathname === '/apps/business-model/') return { to: 'workbench', address: href };
  // Must precede the page test, since CARD_PAGE also matches "/quelm/api/v1/consumer-data/export".
  if (kind === 'card' && CARD_EXPORT.test(pathname)) return { to: 'export' };
  if (kind === 'card' && CARD_PAGE.test(pathname)) {
    // "/apps/quelm/a?b=1#c" gives path "/a?b=1" and fragment "c", while a bare "/quelm" gives path
    // "/".
    return { to: 'page', path: (pathname.replace(CARD_PAGE, '') || '/') + search, fragment: hash.slice(1) };
  }
  return { to: 'outside', address: href };
}
