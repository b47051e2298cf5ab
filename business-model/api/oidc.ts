/*
 * Signs the user in through an OIDC provider and keeps the resulting access token in the session.
 * `beginOidcLogin` stores a verifier and a state in `sessionStorage`, then leaves the page. After
 * the return, `completeOidcLogin` compares the state, trades code and verifier for a token and
 * tidies the address. Both stored values must survive the trip, or the callback is refused.
 */
import { Buffer, type ByteSource, toBytes } from '#runtime/services/bytes.ts';
import { fetchInTime } from './network.ts';
import type { OidcConfig, RuntimeConfig } from './runtime-config.ts';
import { sessionAccessors } from './session.ts';

// These two carry the sign-in across the trip to the identity provider.
const verifierKey = 'ixu.oidc.pkce_verifier';
const stateKey = 'ixu.oidc.state';

/**
 * Removed from the address once a callback is dealt with, so that a reload does not take the same
 * one again.
 */
const CALLBACK_PARAMETERS = ['code', 'state', 'session_state', 'error', 'error_description'];
const EXPIRY_MARGIN_MS = 30_000;

interface TokenAnswer {
  access_token?: string;
  error?: string;
  error_description?: string;
}

function base64Url(bytes: ByteSource): string {
  return toBytes(bytes).toString('base64url');
}

/**
 * `length` counts random bytes, not characters: 32 bytes give 43 characters and 64 give 86, as
 * base64url carries six bits in each.
 */
function randomValue(length = 48): string {
  return base64Url(crypto.getRandomValues(new Uint8Array(length)));
}

async function sha256(text: string): Promise<string> {
  return base64Url(await crypto.subtle.digest('SHA-256', new TextEncoder().encode(text)));
}

/** Assigning a field of the platform's URL changes no other, so the address is put together as text. */
function withQueryReplaced(address: string, query: string): string {
  // Keeps what stands before the query and the fragment, and drops the old query: with `a=1`,
  // `/p?x=2#top` becomes `/p?a=1#top`. An empty query leaves no question mark behind.
  const [, base, fragment] = /^([^?#]*)[^#]*(.*)$/s.exec(address) ?? [];
  return `${base}${query && `?${query}`}${fragment}`;
}

function cleanCallbackUrl(): void {
  // Compares the raw name before "=" and leaves the other pairs as written, so they are not
  // encoded anew.
  const isCallbackParameter = (pair: string) => CALLBACK_PARAMETERS.includes(pair.split('=')[0] ?? '');
  const kept = location.search
    .slice(1)
    .split('&')
    .filter((pair) => !isCallbackParameter(pair));
  history.replaceState(null, '', withQueryReplaced(location.pathname + location.hash, kept.join('&')));
}

function forgetPendingSignIn(): void {
  sessionStorage.removeItem(verifierKey);
  sessionStorage.removeItem(stateKey);
}

/** Sends the user to the identity provider: the authorization code flow with PKCE. */
export async function beginOidcLogin({ authenticationMode, oidc }: RuntimeConfig): Promise<void> {
  if (authenticationMode !== 'oidc' || !oidc) throw new Error('OIDC 登录尚未配置');
  const verifier = randomValue(64);
  const state = randomValue(32);
  // Stored before the page is left, because the answer arrives in a fresh load that has none of
  // these variables.
  sessionStorage.setItem(verifierKey, verifier);
  sessionStorage.setItem(stateKey, state);

  const query = new URLSearchParams({
    response_type: 'code',
    client_id: oidc.clientId,
    redirect_uri: oidc.redirectUri,
    scope: oidc.scope,
    state,
    code_challenge: await sha256(verifier),
    code_challenge_method: 'S256',
  });
  location.assign(withQueryReplaced(oidc.authorizationEndpoint, query.toString()));
}

async function exchangeCode(oidc: OidcConfig, code: string, verifier: string): Promise<string> {
  const form = new URLSearchParams({
    grant_type: 'authorization_code',
    client_id: oidc.clientId,
    code,
    redirect_uri: oidc.redirectUri,
    code_verifier: verifier,
  });
  const response = await fetchInTime(oidc.tokenEndpoint, {
    method: 'POST',
    headers: { 'content-type': 'application/x-www-form-urlencoded' },
    body: form.toString(),
  });
  const answer: TokenAnswer | null = await response.json();
  // A successful status without a token counts as a failure too. The body may be a JSON `null`,
  // hence the optional access.
  if (!response.ok || !answer?.access_token) {
    throw new Error(`OIDC 令牌交换失败：${answer?.error_description || answer?.error || response.status}`);
  }
  return answer.access_token;
}

async function takeCallback(oidc: OidcConfig): Promise<void> {
  const callback = new URLSearchParams(location.search);
  const refusal = callback.get('error');
  if (refusal) {
    // Cleaned before the throw, so that a reload does not report the same refusal again.
    cleanCallbackUrl();
    throw new Error(`身份平台拒绝登录：${callback.get('error_description') || refusal}`);
  }

  const code = callback.get('code');
  if (!code) return;
  const state = sessionStorage.getItem(stateKey);
  const verifier = sessionStorage.getItem(verifierKey);
  if (!state || !verifier || state !== callback.get('state')) throw new Error('OIDC 回调状态校验失败，请重新登录');

  sessionAccessors.setBearerAccessToken(await exchangeCode(oidc, code, verifier));
  forgetPendingSignIn();
  cleanCallbackUrl();
}

/** Takes the provider's callback, if the page address is one. False means that the user has to sign in. */
export async function completeOidcLogin({ authenticationMode, oidc }: RuntimeConfig): Promise<boolean> {
  if (authenticationMode !== 'oidc') return true;
  if (!oidc) throw new Error('生产 OIDC 登录缺少授权端点、令牌端点、客户端 ID 或回调地址');
  await takeCallback(oidc);
  if (tokenStillValid(sessionAccessors.bearerAccessToken())) return true;
  sessionAccessors.setBearerAccessToken();
  return false;
}

/** Looks at the expiry only; the signature is the business server's to check. */
function tokenStillValid(token: string | undefined): boolean {
  // A token needs exactly three parts; two or four are turned down here.
  const [, claims, ...signature] = token?.split('.') ?? [];
  if (!claims || signature.length !== 1) return false;
  try {
    const { exp }: { exp?: unknown } = JSON.parse(Buffer.from(claims, 'base64url').toString('utf8'));
    // `exp` is in seconds and the clock in milliseconds: an `exp` of 1000 is accepted while the
    // clock is below 970,000.
    return typeof exp === 'number' && exp * 1000 > Date.now() + EXPIRY_MARGIN_MS;
  } catch {
    return false;
  }
}

export function clearOidcSession(): void {
  sessionAccessors.setBearerAccessToken();
  forgetPendingSignIn();
}
