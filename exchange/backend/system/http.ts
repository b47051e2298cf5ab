/** The HTTP-shaped records that the in-process router hands to hooks and handlers. */

export type HeaderRecord = Record<string, string>;

export interface Logger {
  info(message: string, facts?: object): void;
  warn(message: string, facts?: object): void;
  error(message: string, facts?: object): void;
  debug(message: string, facts?: object): void;
}

export interface RouteRequest {
  readonly id: string;
  /** The path followed by its search text. */
  readonly url: string;
  readonly path: string;
  readonly method: string;
  readonly headers: HeaderRecord;
  readonly params: Record<string, string>;
  readonly query: Record<string, string>;
  readonly ip: string;
  readonly log: Logger;
  /** `url` is the matched route's pattern, or the path when nothing matched. */
  readonly routeOptions: { url: string };
  body: unknown;
}

/** What a streaming handler writes to. Only a channel that can report its close (`once`) can carry a stream. */
export interface OutputChannel {
  writeHead(status: number, headers: HeaderRecord): void;
  write(text: string): void;
  end(): void;
  once?(event: 'close', listener: () => void): void;
  readonly writableEnded?: boolean;
  readonly destroyed?: boolean;
}

export interface Answer {
  status: number;
  headers: HeaderRecord;
  body: string;
}

const DISCARDING_CHANNEL: OutputChannel = { writeHead() {}, write() {}, end() {} };

export class Reply {
  statusCode = 200;
  sent = false;
  private readonly headerRecord: HeaderRecord = {};
  private body: unknown;

  constructor(
    readonly request: RouteRequest,
    readonly raw: OutputChannel = DISCARDING_CHANNEL,
  ) {}

  code(status: number): this {
    this.statusCode = status;
    return this;
  }

  status(status: number): this {
    return this.code(status);
  }

  header(name: string, value: string | number | boolean): this {
    this.headerRecord[name.toLowerCase()] = String(value);
    return this;
  }

  headers(headers: Record<string, string | number | boolean>): this {
    for (const [name, value] of Object.entries(headers)) this.header(name, value);
    return this;
  }

  type(contentType: string): this {
    return this.header('content-type', contentType);
  }

  send(body?: unknown): this {
    this.body = body;
    this.sent = true;
    return this;
  }

  redirect(location: string): this {
    return this.code(302).header('location', location).send('');
  }

  /** The handler answers through `raw` itself. */
  hijack(): void {
    this.sent = true;
  }

  toAnswer(): Answer {
    const body = typeof this.body === 'string' ? this.body : JSON.stringify(this.body ?? null);
    return { status: this.statusCode, headers: this.headerRecord, body };
  }
}
