/*
 * Ties each guarded request to a platform user through a signed, short-lived token, and refuses it
 * if the user has no account or lacks the rights for the path. Installation checks the
 * configuration, then adds a hook that reads the token, finds the user's binding, records it in
 * `requestIdentities` and checks the rights. Later code, such as the session route, takes the
 * caller from that map. The checks return a refusal code, and only the hook turns it into a
 * response.
 */
import { Buffer } from '#runtime/services/bytes.ts';
import { isFields } from '../domain/input.ts';
import { parseStoredJson } from '../domain/json.ts';
import type { ExchangeService } from '../exchange-service.ts';
import type { RouteRequest } from '../system/http.ts';
import { createHmac, timingSafeEqual } from '../system/node-services/crypto.ts';
import type { Router } from '../system/router.ts';
import type { BackendConfig, PlatformBinding, PlatformIdentityConfig } from './config.ts';
import { namesAnotherAccount, requestIdentities, sendRefusal } from './member-account.ts';
import { createPlatformProvisioner, isPlatformUserId } from './platform-provisioning.ts';
import { bodyOf } from './request-fields.ts';

/**
 * `Refusal` is made of these keys, so a new code does not compile until it has a status here.
 */
const REFUSAL_STATUS = {
  PLATFORM_AUTHENTICATION_REQUIRED: 401,
  UNTRUSTED_PLATFORM_IDENTITY: 403,
  INVALID_PLATFORM_IDENTITY: 403,
  EXPIRED_PLATFORM_IDENTITY: 403,
  EXCHANGE_ACCOUNT_NOT_PROVISIONED: 409,
  PLATFORM_ADMIN_FORBIDDEN: 403,
  PLATFORM_TEAM_FORBIDDEN: 403,
  ACCOUNT_ACCESS_DENIED: 403,
};

type Refusal = keyof typeof REFUSAL_STATUS;

const MIN_SECRET_LENGTH = 32;
const MAX_TOKEN_LIFE_MS = 60_000;

/**
 * Covers `/api/` and numbered pages such as `/619014.htm`, but not `/health` or `/metrics`.
 */
const GUARDED_PATH = /^\/(api\/|\d+\.htm$)/;
const MEMBER_PATH = /^\/(api\/mobile\/|\d+\.htm$)/;
/**
 * Whatever is under `/api/` needs admin rights unless its first part is exactly mobile, team or
 * meta: `/api/teams` would count as an admin path. A new area is thus closed to members until it
 * is named here.
 */
const ADMIN_PATH = /^\/api\/(?!(mobile|team|meta)(\/|$))/;

/** Makes every API request prove, with a token that the platform signed, which user it comes from. */
export function installPlatformIdentity(router: Router, config: BackendConfig, service: ExchangeService): void {
  const identity = config.platformIdentity;
  if (!identity) return;
  checkConfiguration(identity, service);

  // In a Map, a user id such as `constructor` finds nothing inherited.
  const configured = new Map(Object.entries(identity.bindings));
  const provision = createPlatformProvisioner(service, identity);
  const bindingOf = (userId: string) => configured.get(userId) ?? provision?.(userId);
  // Done at the start, so that an error over one of these users stops the start and does not
  // surface in a request.
  for (const userId of identity.existingUserIds ?? []) bindingOf(userId);

  const admit = (request: RouteRequest): Refusal | undefined => {
    const token = readToken(request, identity.secret);
    if (typeof token === 'string') return token;
    const binding = bindingOf(token.userId);
    if (!binding) return 'EXCHANGE_ACCOUNT_NOT_PROVISIONED';
    // The user id comes after the spread, so nothing in a binding can replace the one from the
    // token.
    requestIdentities.set(request, { ...binding, userId: token.userId });
    return checkRights(request, binding, service);
  };

  // The last of the request hooks, so that it also guards the paths that no route serves.
  router.addHook('onRequest', (request, reply) => {
    const refusal = GUARDED_PATH.test(request.path) ? admit(request) : undefined;
    if (refusal) sendRefusal(reply, REFUSAL_STATUS[refusal], refusal);
  });

  router.get('/api/mobile/platform-session', (request, reply) => {
    const caller = requestIdentities.get(request);
    // The answer depends on the caller while the address is the same for all, so it must not be
    // cached.
    reply.header('Cache-Control', 'no-store');
    return {
      available: true,
      environment: identity.environment,
      realFunds: false,
      userId: caller?.userId,
      account: service.customerProfile(caller?.fundAccount),
    };
  });
}

function checkConfiguration({ environment, secret, bindings }: PlatformIdentityConfig, service: ExchangeService): void {
  const hasSecret = typeof secret === 'string' && secret.length >= MIN_SECRET_LENGTH;
  if (!['local', 'staging'].includes(environment) || !hasSecret || !bindings) {
    throw new Error('Invalid independent exchange identity configuration');
  }
  for (const [userId, binding] of Object.entries(bindings)) {
    if (!userId || !binding?.fundAccount) throw new Error('Invalid exchange binding');
    // Called only for its error: an account that does not exist stops the start.
    service.account(binding.fundAccount);
  }
}

/** A token is good for one method and address, and for a minute at most. */
function readToken(request: RouteRequest, secret: string): Refusal | { userId: string } {
  const [data, signature] = (request.headers['x-ixu-exchange-identity'] ?? '').split('.');
  if (!data || !signature) return 'PLATFORM_AUTHENTICATION_REQUIRED';

  const expected = createHmac('sha256', secret).update(data).digest();
  const given = Buffer.from(signature, 'base64url');
  // Lengths are compared first because `timingSafeEqual` throws on buffers of unequal length.
  if (given.length !== expected.length || !timingSafeEqual(given, expected)) return 'UNTRUSTED_PLATFORM_IDENTITY';

  // Decoded only once the signature holds, so the parser gets nothing that was not signed with the
  // secret.
  const content = parseStoredJson<unknown>(Buffer.from(data, 'base64url').toString('utf8'), null);
  if (content === null) return 'INVALID_PLATFORM_IDENTITY';
  const claims = isFields(content) ? content : {};

  // An expiry that is missing or not a number counts as already over. With 60,000 ms left a token
  // holds; with 60,001 it does not.
  const lifeLeft = typeof claims.expires === 'number' ? claims.expires - Date.now() : -1;
  const isCurrent = lifeLeft >= 0 && lifeLeft <= MAX_TOKEN_LIFE_MS;
  // `request.url` includes the query, so a token for `/619014.htm` does not fit `/619014.htm?a=1`.
  if (claims.method !== request.method || claims.path !== request.url || !isCurrent) return 'EXPIRED_PLATFORM_IDENTITY';
  return isPlatformUserId(claims.userId) ? { userId: claims.userId } : 'INVALID_PLATFORM_IDENTITY';
}

/**
 * Paths under `/api/meta/` meet none of the three rules and are open to any user with a binding.
 */
function checkRights(request: RouteRequest, binding: PlatformBinding, service: ExchangeService): Refusal | undefined {
  const { path, query } = request;
  if (ADMIN_PATH.test(path) && !binding.admin) return 'PLATFORM_ADMIN_FORBIDDEN';
  if (path.startsWith('/api/team/') && !binding.team) return 'PLATFORM_TEAM_FORBIDDEN';
  const reachesOut =
    MEMBER_PATH.test(path) &&
    [bodyOf(request), query].some((fields) => namesAnotherAccount(service, fields, binding.fundAccount));
  return reachesOut ? 'ACCOUNT_ACCESS_DENIED' : undefined;
}
