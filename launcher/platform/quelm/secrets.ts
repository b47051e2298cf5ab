import { createHash, randomBytes } from 'node:crypto';
import type { Context } from 'hono';

export const hashOf = (secret: string) => createHash('sha256').update(secret).digest('hex');

/** A key or a token: the secret is answered once, and only its hash is kept. */
export function issueSecret(prefix: string) {
  const secret = prefix + randomBytes(24).toString('hex');
  return { secret, hash: hashOf(secret) };
}

/** The hash of a request's bearer token. */
export const bearerHashOf = (c: Context) =>
  hashOf(/^Bearer (.*)$/i.exec(c.req.header('authorization') ?? '')?.[1] ?? '');
