import { reportsAccountChange } from '#runtime/account/network.ts';
import { appFetch, fetchInTime } from './network.ts';
import { invalidatePlatformPage, session } from './session.ts';

/** The body of every answer of the business server. The status, not the member present, tells success from failure. */
export interface WorkbenchReply<Data> {
  data?: Data;
  error?: unknown;
}

interface Command {
  method: 'POST' | 'PUT';
  /** JSON text. */
  body: string;
  signal?: AbortSignal;
}

export const isObject = (value: unknown): value is object => typeof value === 'object' && value !== null;

export const malformedReply = () => new Error('服务端返回的数据格式不正确，请稍后重试。');

export function newRequestId(): string {
  const id: unknown = crypto.randomUUID();
  return typeof id === 'string' && id ? id : `web-${Date.now()}`;
}

export function replyError(reply: WorkbenchReply<unknown> | null, fallback: string): Error {
  return new Error(typeof reply?.error === 'string' && reply.error ? reply.error : fallback);
}

/** The names are in lower case because they travel as they are written. */
function requestHeaders(): Record<string, string> {
  const headers: Record<string, string> = {
    'x-ixu-user': session.activeAccountId || session.activeUserId,
    'content-type': 'application/json',
    'x-request-id': newRequestId(),
  };
  if (session.activeAuthenticationMode === 'oidc') {
    if (session.bearerAccessToken) headers.authorization = `Bearer ${session.bearerAccessToken}`;
  } else if (session.activeAuthenticationMode !== 'platform') {
    headers['x-ixu-user-id'] = session.activeUserId;
  }
  return headers;
}

function assertPageValid(): void {
  if (session.platformInvalid) throw new Error('Account changed');
}

/** Sends one call to the business server and gives the reply's `data`, or fails with a text fit to be shown. */
export async function request<Data>(path: string, command?: Command): Promise<Data> {
  if (!session.activeUserId) throw new Error('请先登录统一账户');
  assertPageValid();

  // A command has no time limit: the server may have carried it out, and giving up would invite a second one.
  const headers = requestHeaders();
  const response = await (command ? appFetch(path, { ...command, headers }) : fetchInTime(path, { headers }));
  const accountChanged = response.status === 401 || reportsAccountChange(response);
  if (accountChanged && session.activeAuthenticationMode === 'platform') invalidatePlatformPage();
  assertPageValid();

  const reply: WorkbenchReply<Data> | null = await response.json();
  if (!response.ok) throw replyError(reply, '请求失败');
  if (!isObject(reply)) throw malformedReply();
  return reply.data as Data;
}
