/*
 * Turns `fetch` into numbered requests to the host. `hostFetch` sends a request and files both
 * ends of its promise in `pending`; `complete`, called back as `__response`, takes them out by id
 * and settles them. An abort takes the same entry, so whichever comes first decides the outcome
 * and the other finds nothing.
 */
import { defineCallbacks, defineGlobals } from '../bridge.ts';
import type { WebAnswer, WebReply, WebRequest } from '../protocol.ts';
import type { HostBlob } from './blob.ts';
import type { HeaderSource } from './headers.ts';
import { HostRequest, type RequestOptions } from './request.ts';
import { HostResponse } from './response.ts';

export interface FetchOptions {
  send(request: WebRequest): void;
  headerRecord(headers?: HeaderSource): Record<string, string>;
  cancelledMessage: string;
  /** Where the host can be told of a cancellation, a request that is cancelled beforehand is not sent at all. */
  cancel?(id: number): void;
  blobOf?(body: string, reply: WebReply): HostBlob;
}

interface Completion {
  resolve(response: HostResponse): void;
  reject(error: Error): void;
}

/** Web requests that the host performs and answers through `__response`. */
export function installFetch({ send, headerRecord, cancelledMessage, cancel, blobOf }: FetchOptions): void {
  const pending = new Map<number, Completion>();
  let lastId = 0;

  function take(id: number): Completion | undefined {
    const completion = pending.get(id);
    pending.delete(id);
    return completion;
  }

  function hostFetch(input: unknown, options: RequestOptions = {}): Promise<HostResponse> {
    // Explicit options win over the fields of a `HostRequest`. For any other input the address
    // comes last and wins over a `url` among the options.
    const request = input instanceof HostRequest ? { ...input, ...options } : { ...options, url: String(input) };
    const { url, method, body, headers, signal } = request;
    const id = ++lastId;
    return new Promise((resolve, reject) => {
      // A throw in here rejects the promise. The same holds for one from `send`, which runs before
      // the entry is filed.
      if (cancel && signal?.aborted) throw new Error(cancelledMessage);
      send({ id, url, method: method || 'GET', body: body ?? null, headers: headerRecord(headers) });
      pending.set(id, { resolve, reject });
      signal?.addEventListener('abort', () => {
        take(id)?.reject(new Error(cancelledMessage));
        cancel?.(id);
      });
    });
  }

  function complete(id: number, answer: WebAnswer): void {
    // Undefined once the request was cancelled; the late answer is then dropped, and no response
    // is built for it.
    const completion = take(id);
    if ('error' in answer && answer.error) completion?.reject(new Error(answer.error));
    else completion?.resolve(responseOf(answer as WebReply));
  }

  // The closure gives `blobOf` the whole reply besides the body, for details such as its type and
  // size.
  const responseOf = (reply: WebReply) => new HostResponse(reply, blobOf && ((body) => blobOf(body, reply)));

  defineGlobals({ fetch: hostFetch });
  defineCallbacks({ __response: complete });
}
