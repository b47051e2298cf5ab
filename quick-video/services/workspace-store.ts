/*
 * Loads and uploads the user's workspace documents over HTTP. Both operations go through one
 * request function, which needs a bound, signed-in user and gives up the account when the platform
 * reports a different one. Answers are checked before they are handed on, so a malformed revision,
 * value or owner rejects the call and nothing of it reaches the sync.
 */
import type { AccountCache } from '#runtime/account/account-cache.ts';
import { appRoot } from '#runtime/account/api-path.ts';
import { reportsAccountChange } from '#runtime/account/network.ts';
import { withTimeLimit } from '#runtime/web/time-limit.ts';
import { memberAt } from '../domain/loose-json.ts';
import { workspaceResources } from '../domain/storage-keys.ts';
import { isRevision, type WorkspaceDocument, type WorkspaceStore } from '../domain/workspace-sync.ts';

const APP_ID = 'quick-video';
const WORKSPACE_TIMEOUT_MS = 10_000;

function revisionOf(answer: unknown): number {
  const revision = memberAt(answer, 'revision');
  if (!isRevision(revision)) throw new Error('Invalid workspace revision');
  return revision;
}

function isMirrored(entry: unknown): boolean {
  return [...workspaceResources.values()].some((resource) => resource === memberAt(entry, 'resource'));
}

function readDocument(entry: unknown): WorkspaceDocument {
  // An absent value and null both become null, while an empty string stays a value.
  const value = memberAt(entry, 'value') ?? null;
  if (value !== null && typeof value !== 'string') throw new Error('Invalid workspace document');
  return { resource: String(memberAt(entry, 'resource')), revision: revisionOf(entry), value };
}

/** The store is the platform's own, not the app's: its requests name the user alone and bypass `appFetch`. */
export function createWorkspaceStore(accountOf: () => AccountCache): WorkspaceStore {
  async function workspaceRequest(path: string, init: RequestInit = {}): Promise<unknown> {
    const account = accountOf();
    // Throws while the account is unbound or invalid; a null here means signed out, which has no
    // workspace to ask for.
    const user = account.assertAccountCache();
    if (!user) throw new Error('Login required');

    const response = await withTimeLimit(WORKSPACE_TIMEOUT_MS, (signal) =>
      fetch(`${appRoot(APP_ID)}workspace-state${path}`, {
        ...init,
        headers: { 'Content-Type': 'application/json', 'X-IXU-User': user },
        cache: 'no-store',
        credentials: 'same-origin',
        signal,
      }),
    );
    // The account may have been invalidated while the request was under way, and its answer must
    // not be used after that.
    if (!account.accountCacheActive()) throw new Error('Stale workspace response');
    if (response.status === 401 || reportsAccountChange(response)) {
      account.invalidateAccountCache();
      throw new Error('Account changed');
    }
    // The status travels on the error, so that a caller can tell one refusal from another.
    if (!response.ok) throw Object.assign(new Error('Workspace request failed'), { status: response.status });
    return response.json();
  }

  return {
    async load() {
      const answer = await workspaceRequest('');
      // Both owner fields must match before any document is read, so another user's or app's
      // documents are not taken over.
      if (memberAt(answer, 'userId') !== accountOf().accountIdentity() || memberAt(answer, 'appId') !== APP_ID) {
        throw new Error('Invalid workspace owner');
      }
      const documents = memberAt(answer, 'documents');
      if (!Array.isArray(documents)) throw new Error('Invalid workspace document');
      // Filtering comes first, so a malformed entry for a resource that is not mirrored cannot
      // fail the load.
      return documents.filter(isMirrored).map(readDocument);
    },
    async upload({ resource, revision, value }) {
      const body = JSON.stringify({ revision, value });
      // Gives the revision from the answer, not the one that was sent.
      return revisionOf(await workspaceRequest(`/${resource}`, { method: 'PUT', body }));
    },
  };
}
