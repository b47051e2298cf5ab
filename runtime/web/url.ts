import { host, workbenchHost } from '../bridge.ts';
import type { UrlFields } from '../protocol.ts';
import { PLATFORM_ORIGIN } from '../settings.ts';
import { createObjectURL, revokeObjectURL } from './blob.ts';
import { SearchParams, WorkbenchSearchParams } from './search-params.ts';

/** An address as the host parsed it. The fields are plain values: assigning one changes no other. */
export class HostUrl implements UrlFields {
  static createObjectURL = createObjectURL;
  static revokeObjectURL = revokeObjectURL;

  declare href: string;
  declare origin: string;
  declare protocol: string;
  declare host: string;
  declare hostname: string;
  declare pathname: string;
  declare search: string;
  declare hash: string;
  readonly searchParams: SearchParams;

  constructor(value: unknown, base: unknown = PLATFORM_ORIGIN) {
    Object.assign(this, host('url', { value: String(value), base: String(base) }));
    this.searchParams = new SearchParams(this.search);
  }

  toString(): string {
    const query = this.searchParams.toString();
    return `${this.origin}${this.pathname}${query && `?${query}`}${this.hash}`;
  }
}

/** In the workbench an address that cannot be parsed carries the host's failure in place of its fields. */
export class WorkbenchUrl {
  declare href?: string;
  declare search?: string;
  readonly searchParams: WorkbenchSearchParams;

  constructor(value: unknown, base: unknown = PLATFORM_ORIGIN) {
    Object.assign(this, workbenchHost('url', { value: String(value), base: String(base) }));
    this.searchParams = new WorkbenchSearchParams(this.search);
  }

  toString(): string | undefined {
    return this.href;
  }
}
