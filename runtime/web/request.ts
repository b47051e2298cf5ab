/*
 * Holds an address and its request options as own properties, so that `fetch` can spread a request
 * and lay further options over it.
 */
import type { HostAbortSignal } from './abort.ts';
import type { HeaderSource } from './headers.ts';

export interface RequestOptions {
  method?: string;
  headers?: HeaderSource;
  body?: string | null;
  signal?: HostAbortSignal | null;
}

export class HostRequest implements RequestOptions {
  /**
   * `declare` creates no field, so an option that was not given leaves no property.
   */
  declare method?: string;
  declare headers?: HeaderSource;
  declare body?: string | null;
  declare signal?: HostAbortSignal | null;
  readonly url: string;

  constructor(address: unknown, options: RequestOptions = {}) {
    Object.assign(this, options);
    this.url = String(address);
  }
}
