import type { HeaderRecord } from '../system/http.ts';

const BEARER = /^Bearer\s+(.+)$/i;
const DEDICATED_TOKEN = /^[A-Za-z0-9_-]{43}$/;

/** Either carrier alone names the token; two that disagree, or a malformed dedicated header, name none. */
export function teamSessionToken(headers: HeaderRecord): string {
  const bearer = BEARER.exec(headers.authorization ?? '')?.[1]?.trim() ?? '';
  const dedicated = headers['x-ixu-team-token'];
  if (dedicated === undefined) return bearer;
  if (!DEDICATED_TOKEN.test(dedicated)) return '';
  return bearer && bearer !== dedicated ? '' : dedicated;
}
