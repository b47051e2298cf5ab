import type { MemberAnswers } from '../../backend/api/answers.ts';
import type { FailureEnvelope } from '../../backend/api/compat/envelope.ts';
import type { JsonText } from '../../backend/api/json-text.ts';
import { appFetch } from '../shared/account.ts';
import { state } from './state.ts';

export type Payload = Record<string, string | number | boolean | null | undefined>;

interface PostOptions {
  /** Sends a new idempotency key. */
  idempotent?: boolean;
}

/** The legacy envelope's failure, or the API error payload with its `message`. */
type FailureBody = Partial<FailureEnvelope & { message: string }>;

/** A request that was answered with a refusal. */
export class RequestFailure extends Error {
  /** The server's error number, else "HTTP_" and the status. */
  readonly code: string;

  constructor(
    status: number,
    readonly response: FailureBody,
  ) {
    super(response.error_info || response.error_msg || `请求失败（${status}）`);
    this.code = String(response.error_no || `HTTP_${status}`);
  }
}

export const failedWith = (error: unknown, code: string) => error instanceof RequestFailure && error.code === code;

/** Absent values and the empty text are left out; 0 and false are sent. */
function formBody(payload: Payload = {}): string {
  const form = new URLSearchParams();
  for (const [name, value] of Object.entries(payload)) {
    if (value !== undefined && value !== null && value !== '') form.set(name, String(value));
  }
  return form.toString();
}

/** Posts a form to a path that the member routes' table does not type. */
export async function postForm<Answer>(path: string, payload: Payload = {}, options: PostOptions = {}) {
  if (!state.account) throw new Error('请先登录平台账户，并完成交易账户绑定');
  const headers: Record<string, string> = { 'content-type': 'application/x-www-form-urlencoded' };
  if (options.idempotent) headers['x-idempotency-key'] = crypto.randomUUID();

  const response = await appFetch(path, { method: 'POST', headers, body: formBody(payload) });
  const body = await response.json().catch(() => ({}));
  if (!response.ok || body?.is_success === 'false') throw new RequestFailure(response.status, body ?? {});
  return body as Answer;
}

export function post<Path extends keyof MemberAnswers>(path: Path, payload?: Payload, options?: PostOptions) {
  return postForm<MemberAnswers[Path]>(path, payload, options);
}

/** A read that a backend may not have: null when the route is missing. */
export async function postOptional<Path extends keyof MemberAnswers>(path: Path, payload: Payload) {
  try {
    return await post(path, payload);
  } catch (error) {
    if (failedWith(error, 'HTTP_404')) return null;
    throw error;
  }
}

/** A payload that names the bound account. */
export const own = (fields: Payload = {}): Payload => ({ fund_account: state.account, ...fields });

/** The list that a JSON text holds; empty when there is no text or it does not parse. */
export function parseList<Row>(text: string | undefined): Row[] {
  try {
    const list = JSON.parse(text ?? '');
    return Array.isArray(list) ? list : [];
  } catch {
    return [];
  }
}

/** The rows in a legacy envelope's `data`. */
export const dataOf = <Row>(envelope: { data?: JsonText<Row[]> }): Row[] => parseList<Row>(envelope.data);
