import { asCommand } from '#runtime/display/snapshot/adapter.ts';
import type { TeamAnswers } from '../../../backend/api/answers.ts';
import { appFetch } from '../../shared/account.ts';
import { resolveRoute } from '../../shared/requests.ts';
import { messageOf } from '../../shared/toast.ts';
import { followTyping, shownRecord } from '../frame/drawer.ts';
import { toast } from '../frame/shell.ts';
import { whileSubmitting } from '../kit/controls.ts';
import { state } from '../state.ts';
import { dropSession, loadData } from './session.ts';
import { bearer, readAnswer } from './team-read.ts';

type TeamRoute = Extract<keyof TeamAnswers, `${'POST' | 'PATCH'} /api/team/${string}`>;

interface TeamRequest {
  /** Takes the place of the route's parameter. */
  id?: string;
  /** A form's fields as typed. The body holds them first, then the current scope's id, then `body`. */
  fields?: object;
  body?: object;
  headers?: Record<string, string>;
  /** The message of a refusal that brings none. */
  fallback: string;
}

interface TeamCommand<Answer> extends TeamRequest {
  /** Holds the fields that are sent. Its submit button, if it has one, is disabled while the command runs. */
  form?: Element;
  /** Shows the changed record, from the reloaded document, unless the leader has turned to another since. */
  reopen(answer: Answer): void;
  notice: string | ((answer: Answer) => string);
}

/** One request in the current scope, never repeated. A refusal is raised; that of the session also signs out. */
export async function sendTeamRequest<Route extends TeamRoute>(
  route: Route,
  { id = '', fields, body, headers, fallback }: TeamRequest,
): Promise<TeamAnswers[Route]> {
  const { method, address } = resolveRoute(route, { params: [id] });
  const token = state.sessionToken;
  const response = await appFetch(address, {
    method,
    headers: { ...bearer(token), 'Content-Type': 'application/json', ...headers },
    body: JSON.stringify({ ...fields, scope_id: state.scopeId, ...body }),
  });
  try {
    return await readAnswer(response, fallback);
  } catch (error) {
    if (response.status === 401 && state.sessionToken === token) dropSession(messageOf(error));
    throw error;
  }
}

/**
 * Sends, reloads quietly, reopens and reports. A refusal only toasts, so nothing that was typed is lost. What took effect
 * is reported as done, even when the reload fails and signs the leader out.
 */
export function runCommand<Route extends TeamRoute>(
  route: Route,
  { form, reopen, notice, ...request }: TeamCommand<TeamAnswers[Route]>,
): Promise<void> {
  const record = shownRecord();
  const aroundTyping = followTyping(form);
  return whileSubmitting(form, async () => {
    try {
      await asCommand(async () => {
        const answer = await sendTeamRequest(route, request);
        const done = typeof notice === 'string' ? notice : notice(answer);
        const isLoaded = await loadData({ quiet: true, done });
        if (isLoaded && shownRecord() === record) aroundTyping(() => reopen(answer));
        toast(done);
      });
    } catch (error) {
      toast(messageOf(error));
    }
  });
}
