/** The ways in which an outside server lets a client down. */
import type { RequestPattern, TestNetwork } from '#launcher/testing/test-network.ts';

/** Breaks the requests of a pattern. The returned function mends them, and delivers what was held. */
export type Fault = (network: TestNetwork, pattern: RequestPattern) => () => void;

const WEB_PAGE = '<html><body><h1>Bad gateway</h1></body></html>';

export const answering =
  (respond: () => Response): Fault =>
  (network, pattern) =>
    network.intercept(pattern, respond);

export const withJson = (body: unknown, status = 200) => answering(() => Response.json(body, { status }));

/** These are the same to every client. What a refusal or a wrong shape looks like depends on the server. */
export const FAULTS = {
  'no connection': (network, pattern) => network.cut(pattern),
  'no answer in time': (network, pattern) => network.hold(pattern),
  'a web page': answering(() => new Response(WEB_PAGE, { headers: { 'Content-Type': 'text/html; charset=utf-8' } })),
  null: withJson(null),
} satisfies Record<string, Fault>;
