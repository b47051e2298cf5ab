import { type Network, type NetworkReply, type NetworkRequest, readReply } from '../engine/network.ts';

/** Tested against a request's method and address, as in "POST /api/apps/quelm/v1/…"; a text matches anywhere. */
export type RequestPattern = string | RegExp;

interface Rule {
  pattern: RequestPattern;
  respond?: (request: NetworkRequest) => Response;
  held?: (() => void)[];
}

interface SeenRequest extends NetworkRequest {
  /** The body, parsed, when it is JSON. */
  json: unknown;
}

function matches(pattern: RequestPattern, { method, url }: NetworkRequest): boolean {
  const line = `${method} ${url}`;
  return typeof pattern === 'string' ? line.includes(pattern) : pattern.test(line);
}

function parsedBody(body: string | null): unknown {
  try {
    return JSON.parse(body ?? '');
  } catch {
    return undefined;
  }
}

/** The line between an app and the platform, where a test can watch, break or delay requests. */
export class TestNetwork {
  private readonly seen: NetworkRequest[] = [];
  private readonly rules = new Set<Rule>();
  private readonly underWay = new Set<Promise<unknown>>();

  constructor(private readonly platform: Network) {}

  readonly send: Network = async (request) => {
    this.seen.push(request);
    const rule = [...this.rules].findLast(({ pattern }) => matches(pattern, request));
    const reply = this.track(this.answer(request, rule));
    if (rule?.held) await new Promise<void>((release) => rule.held?.push(release));
    return reply;
  };

  requests(pattern: RequestPattern = ''): SeenRequest[] {
    return this.seen.filter((seen) => matches(pattern, seen)).map((seen) => ({ ...seen, json: parsedBody(seen.body) }));
  }

  /** Answers in the platform's place, until the returned function is called; throwing is a transport failure. */
  intercept(pattern: RequestPattern, respond: (request: NetworkRequest) => Response): () => void {
    const rule = { pattern, respond };
    this.rules.add(rule);
    return () => void this.rules.delete(rule);
  }

  cut(pattern: RequestPattern = ''): () => void {
    return this.intercept(pattern, () => {
      throw new Error('网络连接失败');
    });
  }

  /** The platform, or `respond`, gets these requests, but their answers wait until the returned function is called. */
  hold(pattern: RequestPattern, respond?: Rule['respond']): () => void {
    const held: (() => void)[] = [];
    const rule = { pattern, respond, held };
    this.rules.add(rule);
    return () => {
      this.rules.delete(rule);
      for (const release of held) release();
    };
  }

  /** Waits until every answer that is not held has been delivered, and those of the requests that followed it. */
  async idle(): Promise<void> {
    do {
      await Promise.all(this.underWay);
      await new Promise(setImmediate);
    } while (this.underWay.size > 0);
  }

  private async answer(request: NetworkRequest, rule?: Rule): Promise<NetworkReply> {
    return rule?.respond ? readReply(rule.respond(request)) : this.platform(request);
  }

  private track(reply: Promise<NetworkReply>): Promise<NetworkReply> {
    const done: Promise<unknown> = reply.catch(() => {}).then(() => this.underWay.delete(done));
    this.underWay.add(done);
    return reply;
  }
}
