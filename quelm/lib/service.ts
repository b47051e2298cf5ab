const API_ROOT = '/quelm/api/v1/';

export interface ServiceEnvelope<Data> {
  data?: Data | null;
  error?: { code?: string; message?: string; startUrl?: string };
  meta?: { checkedCount?: number; deferredCount?: number; rankingBoundary?: string; existed?: boolean };
}

export interface ServiceAnswer<Data> extends ServiceEnvelope<Data> {
  ok: boolean;
}

export interface ServiceRequest {
  method: 'GET' | 'POST' | 'PATCH' | 'DELETE';
  /** Relative to the card service's root. */
  path: string;
  body?: object;
  /** Sent as a bearer token. */
  token?: string;
}

/** A call that the card service answered, but not with success. */
export class ServiceRefusal extends Error {
  constructor(
    message: string,
    readonly code?: string,
  ) {
    super(message);
  }
}

export function withQuery(path: string, query: Record<string, string>): string {
  const text = String(new URLSearchParams(query));
  return text ? `${path}?${text}` : path;
}

export const get = (path: string, query = {}): ServiceRequest => ({ method: 'GET', path: withQuery(path, query) });
export const post = (path: string, body?: object): ServiceRequest => ({ method: 'POST', path, body });
export const patch = (path: string, body: object): ServiceRequest => ({ method: 'PATCH', path, body });
export const remove = (path: string): ServiceRequest => ({ method: 'DELETE', path });

export function send({ method, path, body, token }: ServiceRequest): Promise<Response> {
  if (method === 'GET') return fetch(API_ROOT + path, { cache: 'no-store' });
  const headers: Record<string, string> = {};
  if (body) headers['content-type'] = 'application/json';
  if (token !== undefined) headers.authorization = `Bearer ${token}`;
  return fetch(API_ROOT + path, { method, headers, body: body && JSON.stringify(body) });
}

export async function readAnswer<Data>(response: Response): Promise<ServiceAnswer<Data>> {
  const envelope: ServiceEnvelope<Data> | null = await response.json();
  return { ...envelope, ok: response.ok };
}

/** The unjudged answer, for a caller that needs `meta` or the error code, or judges several answers in a set order. */
export async function ask<Data>(request: ServiceRequest): Promise<ServiceAnswer<Data>> {
  return readAnswer<Data>(await send(request));
}

const refusalOf = ({ error }: ServiceEnvelope<unknown>, fallback: string) =>
  new ServiceRefusal(error?.message || fallback, error?.code);

export function dataOf<Data>(answer: ServiceAnswer<Data>, fallback: string): Data {
  if (!answer.ok || !answer.data) throw refusalOf(answer, fallback);
  return answer.data;
}

export function optionalDataOf<Data>(answer: ServiceAnswer<Data>, fallback: string): Data | undefined {
  if (!answer.ok) throw refusalOf(answer, fallback);
  return answer.data ?? undefined;
}

/** Succeeds on a 2xx answer with `data`: the rule for most operations. */
export async function requestData<Data>(request: ServiceRequest, fallback: string): Promise<Data> {
  return dataOf(await ask<Data>(request), fallback);
}

/** Succeeds on any 2xx answer, with or without `data`. */
export async function requestStatus<Data>(request: ServiceRequest, fallback: string): Promise<Data | undefined> {
  return optionalDataOf(await ask<Data>(request), fallback);
}

/** Succeeds on any 2xx answer and never reads the body, so a refusal always has the given text. */
export async function requestUnread(request: ServiceRequest, failure: string): Promise<void> {
  const response = await send(request);
  if (!response.ok) throw new ServiceRefusal(failure);
}

/** Succeeds on a 2xx answer that names an address to open. */
export async function requestDestination(request: ServiceRequest, fallback: string): Promise<string> {
  const answer = await ask<{ destination?: string }>(request);
  const { destination } = dataOf(answer, fallback);
  if (!destination) throw refusalOf(answer, fallback);
  return destination;
}

export function failureText(failure: unknown, fallback = '请求没有完成，请重试'): string {
  return (failure instanceof Error && failure.message) || fallback;
}
