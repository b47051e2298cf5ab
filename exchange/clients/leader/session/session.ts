import type { TeamAnswers } from '../../../backend/api/answers.ts';
import { accountSessionStorage, appFetch, keepStored } from '../../shared/account.ts';
import { blankPanels, byId, resetFields, setControlValue } from '../../shared/elements.ts';
import { RefusalError } from '../../shared/refusals.ts';
import { withQuery } from '../../shared/requests.ts';
import { reloadFailure } from '../../shared/toast.ts';
import { showApp, showLogin, toast } from '../frame/shell.ts';
import { renderAll } from '../render.ts';
import { FIRST_CHOICES, state } from '../state.ts';
import { completeWorkspace, type ServedWorkspace } from '../workspace.ts';
import { STORED } from './stored.ts';
import { bearer, fetchTeamJson, readAnswer } from './team-read.ts';

const SESSION_PATH = '/api/team/session';

function setScope(scopeId: string): void {
  state.scopeId = scopeId;
  keepStored(accountSessionStorage, STORED.scopeId, scopeId);
}

/** Forgets the token and the document, and returns to the sign-in layer. */
export function dropSession(message = ''): void {
  state.sessionToken = '';
  state.data = null;
  showLogin(message);
  keepStored(accountSessionStorage, STORED.sessionToken, '');
}

/** A scope that is refused gives way to the leader's own network. */
async function readWorkspace(token: string): Promise<ServedWorkspace> {
  const scope = state.scopeId;
  try {
    return await fetchTeamJson(withQuery('/api/team/bootstrap', { scope }), { headers: bearer(token) });
  } catch (error) {
    const isDenied = error instanceof RefusalError && error.code === 'TEAM_SCOPE_DENIED';
    if (!isDenied || !scope || state.sessionToken !== token) throw error;
    setScope('');
    return readWorkspace(token);
  }
}

interface LoadOptions {
  quiet?: boolean;
  /** What a command has just done. A failure must not hide it, or the leader would do it again. */
  done?: string;
}

/** Reads and draws the workspace of the chosen scope, and tells whether it did. Any failure ends the session. */
export async function loadData({ quiet = false, done }: LoadOptions = {}): Promise<boolean> {
  const token = state.sessionToken;
  if (!token) {
    showLogin();
    return false;
  }
  // An answer that outlives its session must not put a signed-out leader's data back on the screen.
  const isStale = () => state.sessionToken !== token;
  const syncButton = byId('sync-button');
  if (!quiet) syncButton.classList.add('loading');
  try {
    const data = completeWorkspace(await readWorkspace(token));
    if (isStale()) return false;
    state.data = data;
    setScope(data.scope.member_id);
    showApp();
    renderAll();
    if (!quiet) toast('团队数据已同步');
    return true;
  } catch (error) {
    if (!isStale()) dropSession(reloadFailure(error, done));
    return false;
  } finally {
    syncButton.classList.remove('loading');
  }
}

export function loadScope(scopeId: string): Promise<boolean> {
  setScope(scopeId);
  return loadData();
}

/** Nothing that the leader before has typed, chosen or read is shown. The open view stays. */
function startAfresh(): void {
  Object.assign(state, FIRST_CHOICES);
  blankPanels();
  resetFields(byId('content'));
  setControlValue('period-select', String(state.days));
}

export async function createTeamSession(accessKey: string): Promise<boolean> {
  const response = await appFetch(SESSION_PATH, {
    method: 'POST',
    headers: { 'Content-Type': 'application/json' },
    body: JSON.stringify({ access_key: accessKey }),
  });
  const { token } = await readAnswer<TeamAnswers['POST /api/team/session']>(response, '身份验证失败');
  state.sessionToken = token;
  setScope('');
  keepStored(accountSessionStorage, STORED.accessKey, '');
  startAfresh();
  return loadData({ quiet: true });
}

export async function revokeTeamSession(): Promise<void> {
  const token = state.sessionToken;
  dropSession();
  setScope('');
  keepStored(accountSessionStorage, STORED.accessKey, '');
  // The leader is signed out here whatever the server says; a token that it did not revoke expires.
  if (token) await appFetch(SESSION_PATH, { method: 'DELETE', headers: bearer(token) }).catch(() => {});
}
