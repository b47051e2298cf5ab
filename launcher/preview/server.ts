/*
 * Runs a local web server through which browser pages use apps that run in workers. Each request
 * first passes a check that it comes from the server's own pages. A page opens an event stream,
 * which starts an app and reports a session id; the page then posts input and fetches resources
 * under that id, while the app's messages return through the stream. The map of running apps joins
 * these routes: an entry lasts from the start of a stream until its app has ended.
 */
import { randomUUID } from 'node:crypto';
import { once } from 'node:events';
import { readFile } from 'node:fs/promises';
import type { Server } from 'node:http';
import type { AddressInfo } from 'node:net';
import { join } from 'node:path';
import { serve } from '@hono/node-server';
import { type Context, Hono, type MiddlewareHandler } from 'hono';
import { HTTPException } from 'hono/http-exception';
import { streamSSE } from 'hono/streaming';
import { APPS, type AppName, isAppName } from '../apps.ts';
import type { Medium } from '../engine/media-library.ts';
import { networkOver } from '../engine/network.ts';
import type { Platform } from '../platform/platform.ts';
import { frameDocument, launcherDocument, pageScript, phoneDocument } from './documents.ts';
import type { PageMessage } from './messages.ts';
import { RunningApp } from './running-app.ts';

interface PreviewOptions {
  port: number;
  buildFolder: string;
  storeFolder: string;
  platformOrigin: string;
  /** Without the stand-in, the apps' requests go to the real platform. */
  platform?: Platform;
}

const LOOPBACK = '127.0.0.1';
const LOOPBACK_HOST = /^(127\.0\.0\.1|localhost)(:\d+)?$/;
/**
 * No script rule is given, so scripts fall under `default-src 'none'` and do not run in a document
 * with this policy.
 */
const FRAME_POLICY = "default-src 'none'; style-src 'unsafe-inline'; img-src 'self' data:; media-src 'self' data:";

/** The running apps hold the exchange's keys, so no other site may reach them, not even under a name of its own. */
const ownPagesOnly: MiddlewareHandler = async (c, next) => {
  const host = c.req.header('host') ?? '';
  const origin = c.req.header('origin') ?? `http://${host}`;
  // `same-site` and `cross-site` both end in `-site`, while `same-origin` and `none` (a typed
  // address) pass. The path `/` is exempt, so a link elsewhere can still open the launcher.
  const fromOtherSite = /-site$/.test(c.req.header('sec-fetch-site') ?? '') && c.req.path !== '/';
  if (!LOOPBACK_HOST.test(host) || origin !== `http://${host}` || fromOtherSite) return c.text('Forbidden', 403);
  c.header('X-Frame-Options', 'SAMEORIGIN');
  return next();
};

function found<Value>(value: Value | undefined): Value {
  if (value === undefined) throw new HTTPException(404, { message: 'Not found' });
  return value;
}

const isExchange = (name: AppName) => APPS[name].kind === 'exchange';

function appNameOf(c: Context): AppName {
  const name = c.req.param('name') ?? '';
  return found(isAppName(name) ? name : undefined);
}

/** A browser seeks in a video only when its server answers ranges. */
function mediumResponse({ mime, bytes }: Medium, range = ''): Response {
  // `sandbox` keeps a medium that is opened as a document of its own, such as an SVG, from running
  // scripts with this server's origin.
  const headers = { 'Content-Type': mime, 'Accept-Ranges': 'bytes', 'Content-Security-Policy': 'sandbox' };
  const start = Number(/^bytes=(\d+)-/.exec(range)?.[1] ?? 0);
  const body = new Uint8Array(bytes.subarray(start));
  // For a medium of 1000 bytes, `bytes=400-` gives a body of 600 bytes and `bytes 400-999/1000`.
  // An empty medium is answered without a range, because its last byte would be -1.
  if (!range || body.length === 0) return new Response(body, { headers });
  const contentRange = `bytes ${start}-${bytes.length - 1}/${bytes.length}`;
  return new Response(body, { status: 206, headers: { ...headers, 'Content-Range': contentRange } });
}

/** Serves the launcher's pages on the loopback address, and runs one app for each open phone. */
export async function startPreview({ port, platform, ...options }: PreviewOptions) {
  const running = new Map<string, RunningApp>();
  const network = networkOver(platform?.fetch ?? fetch, options.platformOrigin);
  const appOf = (c: Context) => found(running.get(c.req.param('id') ?? ''));

  /** The exchange's start writes to its one database, and fails if another engine does so at the same time. */
  function turnOf(name: AppName): Promise<unknown> {
    // The new app is not in the map yet, so it does not wait for itself. A third exchange opened
    // while the second still waits for the first waits for both; other kinds have no rivals and
    // start at once.
    const rivals = [...running.values()].filter(({ setup }) => isExchange(name) && isExchange(setup.name));
    return Promise.all(rivals.map(({ atRest }) => atRest));
  }

  const routes = new Hono().use(ownPagesOnly);
  routes.get('/', (c) => c.html(launcherDocument(platform?.currentUser())));
  routes.get('/phone/:name', (c) => c.html(phoneDocument(appNameOf(c), platform?.currentUser())));
  routes.get('/frame/:name', (c) =>
    c.html(frameDocument(appNameOf(c)), 200, { 'Content-Security-Policy': FRAME_POLICY }),
  );
  routes.get('/website/', async (c) => c.html(await readFile(join(options.buildFolder, 'website/index.html'), 'utf8')));
  for (const entry of ['launcher', 'phone'] as const) {
    routes.get(`/scripts/${entry}.js`, async (c) =>
      c.body(await pageScript(entry), 200, { 'Content-Type': 'text/javascript' }),
    );
  }
  routes.put('/account', async (c) => {
    platform?.signIn(await c.req.text());
    return c.body(null, 204);
  });

  // An app lives as long as the stream of the page that started it.
  routes.get('/run/:name', (c) => {
    const name = appNameOf(c);
    const { width, height, hash } = c.req.query();
    const config = { width: Number(width), height: Number(height), hash };
    // Apps of one kind share a store folder, which is why exchanges have to take turns.
    const setup = { ...options, name, config, storeFolder: join(options.storeFolder, APPS[name].kind) };
    return streamSSE(c, async (stream) => {
      const session = randomUUID();
      const tellPage = (message: PageMessage) => stream.writeSSE({ data: JSON.stringify(message) });
      const app = new RunningApp(setup, turnOf(name), network, tellPage);
      running.set(session, app);
      stream.onAbort(() => void app.end());
      // The page needs this id before it can send input or ask for resources.
      await tellPage({ type: 'connected', data: { session } });
      // The stream closes when this callback returns, so it stays open for as long as the app
      // runs.
      await app.ended;
      running.delete(session);
    });
  });
  routes.post('/sessions/:id', async (c) => {
    appOf(c).receive(await c.req.json());
    return c.body(null, 204);
  });
  routes.get('/sessions/:id/resource', async (c) =>
    mediumResponse(found(await appOf(c).readResource(c.req.query('address') ?? '')), c.req.header('range')),
  );

  // Without `overrideGlobalObjects: false` the adapter would replace the global `Request` and
  // `Response` of the whole process.
  const server = serve({ fetch: routes.fetch, hostname: LOOPBACK, port, overrideGlobalObjects: false }) as Server;
  // Rejects if the port is taken, so the caller gets the error instead of an address.
  await once(server, 'listening');
  return {
    address: `http://${LOOPBACK}:${(server.address() as AddressInfo).port}`,
    async close(): Promise<void> {
      await Promise.all([...running.values()].map((app) => app.end()));
      // Event streams and idle keep-alive connections would otherwise hold the server open.
      server.close().closeAllConnections();
    },
  };
}
