/*
 * Runs the authorization code flow with PKCE in memory. The authorize route stores a grant under a
 * fresh code and redirects back with it; the token route trades that code and its verifier for a
 * token; `subjectOf` later maps the token to its user. Both maps belong to one call of
 * `identityProvider`, so its routes and its `subjectOf` must be used together.
 */
import { createHash, randomBytes } from 'node:crypto';
import { Hono } from 'hono';
import type { OidcConfig } from '#business-model/api/runtime-config.ts';
import type { PlatformContext } from '../../context.ts';

const ISSUER = 'https://identity.ixu.example';
const TOKEN_LIFETIME_S = 3600;

const randomValue = () => randomBytes(32).toString('base64url');
const jsonPart = (value: object) => Buffer.from(JSON.stringify(value)).toString('base64url');

/** An OpenID Connect provider that signs in whoever is signed in on the phone, without a page of its own. */
export function identityProvider({ origin, now, currentUser }: PlatformContext) {
  const config: OidcConfig = {
    authorizationEndpoint: `${ISSUER}/oidc/authorize`,
    tokenEndpoint: `${ISSUER}/oidc/token`,
    clientId: 'ixu-business-model',
    redirectUri: `${origin}/apps/business-model/?lang=zh-CN`,
    scope: 'openid profile email',
  };
  const grants = new Map<string, { userId: string; challenge: string }>();
  // Keyed by the whole token string; `exp` is in seconds, while `now()` gives milliseconds.
  const tokens = new Map<string, { sub: string; exp: number }>();
  const isOurClient = (request: Record<string, string | undefined>) =>
    request.client_id === config.clientId && request.redirect_uri === config.redirectUri;

  const routes = new Hono();

  routes.get('/oidc/authorize', (c) => {
    const request = c.req.query();
    const { state, code_challenge: challenge } = request;
    const usesPkce = request.response_type === 'code' && request.code_challenge_method === 'S256';
    if (!isOurClient(request) || !usesPkce || !state || !challenge) return c.json({ error: 'invalid_request' }, 400);

    // The redirect URI already carries a query, hence the '&' in place of a '?'.
    const callback = (answer: Record<string, string>) =>
      c.redirect(`${config.redirectUri}&${new URLSearchParams({ ...answer, state })}`);
    const user = currentUser();
    if (!user) return callback({ error: 'access_denied', error_description: '没有已登录的企业身份' });
    const code = randomValue();
    grants.set(code, { userId: user.id, challenge });
    return callback({ code });
  });

  routes.post('/oidc/token', async (c) => {
    const request = Object.fromEntries(new URLSearchParams(await c.req.text()));
    const { code = '', code_verifier: verifier = '' } = request;
    const grant = grants.get(code);
    // Removed before any check, so a code works once and a failed attempt uses it up as well.
    grants.delete(code);
    // With no grant the left side is undefined and never equals a digest, so an unknown code is
    // not proven.
    const proven = grant?.challenge === createHash('sha256').update(verifier).digest('base64url');
    if (request.grant_type !== 'authorization_code' || !isOurClient(request) || !grant || !proven) {
      return c.json({ error: 'invalid_grant' }, 400);
    }

    // The server recognises the tokens issued here, so a random value serves as the signature.
    const claims = { sub: grant.userId, exp: Math.floor(now() / 1000) + TOKEN_LIFETIME_S };
    const token = [jsonPart({ typ: 'JWT' }), jsonPart({ iss: ISSUER, ...claims }), randomValue()].join('.');
    tokens.set(token, claims);
    return c.json({ access_token: token, token_type: 'Bearer', expires_in: TOKEN_LIFETIME_S });
  });

  /** The user to whom a token was issued, while it is valid. */
  function subjectOf(token: string): string | undefined {
    const claims = tokens.get(token);
    // Issued at 1,000,500 ms, a token gets `exp` 1000 + 3600 = 4600 and is refused from 4,600,000
    // ms on.
    return claims && claims.exp * 1000 > now() ? claims.sub : undefined;
  }

  return { config, routes, subjectOf };
}
