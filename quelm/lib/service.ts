import { duringVisit } from '../runtime/visit.ts';

const API_ROOT = '/quelm/api/v1/';

interface ServiceEnvelope<Data> {
  data?: Data | null;
  error?: { code?: string; message?: string; startUrl?: string };
  meta?: { checkedCount?: number; deferredCount?: number; rankingBoundary?: string; existed?: boolean };
}

interface ServiceAnswer<Data> extends ServiceEnvelope<Data> {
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

export function withQuery(path: string, query: Record<string, string>): string {
  const text = String(new URLSearchParams(query));
  return text ? `${path}?${text}` : path;
}

export const get = (path: string, query = {}): ServiceRequest => ({ method: 'GET', path: withQuery(path, query) });
export const post = (path: string, body?: object): ServiceRequest => ({ method: 'POST', path, body });
export const patch = (path: string, body: object): ServiceRequest => ({ method: 'PATCH', path, body });
export const remove = (path: string): ServiceRequest => ({ method: 'DELETE', path });

function optionsOf({ method, body, token }: ServiceRequest): RequestInit {
  if (method === 'GET') return { cache: 'no-store' };
  const headers: Record<string, string> = {};
  if (body) headers['content-type'] = 'application/json';
  if (token !== undefined) headers.authorization = `Bearer ${token}`;
  return { method, headers, body: body && JSON.stringify(body) };
}

export const send = (request: ServiceRequest) => duringVisit(fetch(API_ROOT + request.path, optionsOf(request)));

export async function readAnswer<Data>({ method }: ServiceRequest, response: Response): Promise<ServiceAnswer<Data>> {
  const envelope: ServiceEnvelope<Data> | null = await response.json();
  const { data, error, meta } = envelope ?? {};
  // A write may be acknowledged with any value, but a read must bring a record or a list.
  const isRubbish = method === 'GET' && Boolean(data) && typeof data !== 'object';
  return { data, error, meta, ok: response.ok && !isRubbish };
}

/** The unjudged answer, for a caller that needs `meta` or the error code, or judges several answers in a set order. */
export async function ask<Data>(request: ServiceRequest): Promise<ServiceAnswer<Data>> {
  return readAnswer<Data>(request, await send(request));
}

function refusalOf({ error }: ServiceEnvelope<unknown>, fallback: string): Error {
  const message = error?.message;
  return new Error(typeof message === 'string' && message ? message : fallback);
}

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

/** Succeeds on a 2xx answer with a list, or without `data`, which counts as an empty one. */
export async function requestList<Item>(request: ServiceRequest, fallback: string): Promise<Item[]> {
  const items = (await requestStatus<Item[]>(request, fallback)) ?? [];
  if (!Array.isArray(items)) throw new Error(fallback);
  return items;
}

/** Succeeds on any 2xx answer and never reads the body, so a refusal always has the given text. */
export async function requestUnread(request: ServiceRequest, failure: string): Promise<void> {
  const response = await send(request);
  if (!response.ok) throw new Error(failure);
}

/** Succeeds on a 2xx answer that names an address to open. */
export async function requestDestination(request: ServiceRequest, fallback: string): Promise<string> {
  const answer = await ask<{ destination?: string }>(request);
  const { destination } = dataOf(answer, fallback);
  if (!destination) throw refusalOf(answer, fallback);
  return destination;
}

export function failureText(failure: unknown, fallback = '请求没有完成，请重试'): string {
  // An answer of the wrong shape ends in a type error, whose text means nothing to the user.
  if (failure instanceof TypeError) return fallback;
  return (failure instanceof Error && failure.message) || fallback;
}
