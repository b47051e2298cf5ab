/*
 * Opens an application's sandbox connection, manages the keys that go with it, and reports the
 * state of both. Writing needs one of the writing roles, while the two reading routes accept every
 * member. A connection must exist before a key can be made, and an application gets at most one
 * connection here because later requests renew its token. Tokens and keys leave in plain form in
 * the answer that creates them; the records take their hashes.
 */
import type { Hono } from 'hono';
import type { DeveloperPortal } from '#quelm/lib/developer.ts';
import type { SandboxState } from '#quelm/lib/webhooks.ts';
import { type Body, bodyOf } from '../body.ts';
import { requireMember, WRITING_MEMBERS } from './access.ts';
import { answer, conflict, readText, rowById } from './answers.ts';
import { recordAudit } from './audit.ts';
import { integrationOf, launchReadinessOf } from './launch-checks.ts';
import { issueSecret } from './secrets.ts';
import { type CardStore, ownedBy } from './store.ts';

const KEY_PREFIX = 'pamu_sk_sbx_';
/**
 * The prefix has 12 characters, so the first 18 of a key stay readable: enough to tell keys apart
 * in a list.
 */
const VISIBLE_KEY_LENGTH = KEY_PREFIX.length + 6;

/** The first token opens the connection; each later one ends the one before it. */
function issueSandboxToken(store: CardStore, body: Body) {
  const applicationId = requireMember(store, body.applicationId, WRITING_MEMBERS).application.id;
  // Only the hash goes into the connection, so the token cannot be shown again later; someone who
  // loses it has to ask for a new one.
  const { secret: token, hash: tokenHash } = issueSecret('pamu_sbx_');
  const [connection] = ownedBy(store.connections, applicationId);
  if (connection) {
    // Replacing the hash leaves the connection's id and status unchanged, so whatever refers to
    // the connection still fits.
    connection.tokenHash = tokenHash;
  } else {
    const id = store.nextId('connection');
    store.connections.push({ id, applicationId, status: 'active', environment: 'sandbox', tokenHash });
  }
  // The variable still holds what was found before the push, so it tells a first connection from a
  // renewal even here.
  const action = connection ? 'sandbox.token_rotated' : 'sandbox.connection_created';
  recordAudit(store, applicationId, action, 'sandbox_connection');
  return { token };
}

function createKey(store: CardStore, body: Body) {
  const applicationId = requireMember(store, body.applicationId, WRITING_MEMBERS).application.id;
  // Checked before the label is read, so a missing connection is reported first, and no secret is
  // made for a refused request.
  if (ownedBy(store.connections, applicationId).length === 0) throw conflict('请先启动沙盒连接');
  const label = readText(body.label, '密钥名称', 2, 60);
  const { secret, hash: keyHash } = issueSecret(KEY_PREFIX);
  const keyPrefix = secret.slice(0, VISIBLE_KEY_LENGTH);
  // Holds just the fields that may be shown. The stored row adds the hash and the application, and
  // the answer adds the secret, so neither ends up in the other.
  const credential = { id: store.nextId('credential'), label, keyPrefix, status: 'active' as const };
  store.credentials.push({ ...credential, applicationId, keyHash });
  recordAudit(store, applicationId, 'credential.created', 'api_credential');
  return { ...credential, secret };
}

function revokeKey(store: CardStore, id: string) {
  // The key is looked up before membership is checked, since its row alone says which application
  // it belongs to.
  const credential = rowById(store.credentials, id, '没有找到这把密钥');
  requireMember(store, credential.applicationId, WRITING_MEMBERS);
  // A revoked key keeps its row, so revoking it twice gives a 409 and not a 404, and the audit
  // trail gets one entry.
  if (credential.status !== 'active') throw conflict('这把密钥已经撤销');
  credential.status = 'revoked';
  recordAudit(store, credential.applicationId, 'credential.revoked', 'api_credential');
  return { id, status: credential.status };
}

/** An application's sandbox connection, and the token and the keys that open it. */
export function connectionRoutes(api: Hono, store: CardStore): void {
  api.get('/sandbox/state', (c) => {
    const { application } = requireMember(store, c.req.query('applicationId'));
    const { connection, events } = integrationOf(store, application);
    const state: SandboxState = {
      application,
      connection,
      events,
      ledger: ownedBy(store.shadowLedger, application.id),
    };
    return answer(c, state);
  });

  api.get('/developer/portal', (c) => {
    const { application } = requireMember(store, c.req.query('applicationId'));
    const portal: DeveloperPortal = { ...integrationOf(store, application), ...launchReadinessOf(store, application) };
    return answer(c, portal);
  });

  api.post('/sandbox/connections', async (c) => answer(c, issueSandboxToken(store, await bodyOf(c))));
  api.post('/developer/credentials', async (c) => answer(c, createKey(store, await bodyOf(c))));
  api.delete('/developer/credentials/:id', (c) => answer(c, revokeKey(store, c.req.param('id'))));
}
