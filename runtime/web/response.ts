/*
 * Holds an answer whose whole body is already in memory as text, so the readers use nothing up and
 * each can be called again.
 */
import { HostBlob } from './blob.ts';
import { HeaderMap, type HeaderSource } from './headers.ts';

interface ResponseFields {
  status: number;
  headers?: HeaderSource;
  body?: string | null;
}

export class HostResponse {
  readonly status: number;
  readonly ok: boolean;
  readonly headers: HeaderMap;
  private readonly body: string;

  /** Without `makeBlob`, the blob is the body under the answer's content type. */
  constructor(
    { status, headers, body }: ResponseFields,
    private readonly makeBlob?: (body: string) => HostBlob,
  ) {
    this.status = status;
    this.ok = status >= 200 && status <= 299;
    this.headers = new HeaderMap(headers);
    this.body = body ?? '';
  }

  async text(): Promise<string> {
    return this.body;
  }

  async json(): Promise<unknown> {
    // A body that is not JSON, the empty one included, rejects the promise instead of throwing at
    // the call.
    return JSON.parse(this.body);
  }

  async blob(): Promise<HostBlob> {
    if (this.makeBlob) return this.makeBlob(this.body);
    // `||` also replaces an empty content type, which `??` would keep.
    return new HostBlob([this.body], { type: this.headers.get('content-type') || 'application/octet-stream' });
  }
}
