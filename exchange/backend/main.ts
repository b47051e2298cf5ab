/*
 * Runs the exchange backend inside a host runtime. One callback builds the app and tells the host
 * that it is ready or has failed, and the other answers a request with its status and body text.
 */
import '#runtime/variants/exchange.ts';
import { defineCallbacks, defineGlobals, host } from '#runtime/bridge.ts';
import { type App, buildApp } from './api/app.ts';
import { IN_APP_CONFIG } from './api/config.ts';
import { createLocalRequest } from './api/local-request.ts';

let backend: App | undefined;
/**
 * Takes a getter because the app does not exist until startBackend has assigned it.
 */
const request = createLocalRequest(() => backend);

async function startBackend(): Promise<App> {
  backend = await buildApp(IN_APP_CONFIG, { fetchImpl: () => Promise.reject(new Error('不支持外部网络请求')) });
  return backend;
}

defineGlobals({ fetch: request });

defineCallbacks({
  async __startBackend() {
    try {
      await startBackend();
      host('backendReady');
    } catch (error) {
      host('error', { message: `${error}\n${error instanceof Error ? error.stack : ''}` });
    }
  },

  async __localRequest(url, init) {
    const response = await request(url, init);
    return { status: response.status, body: await response.text() };
  },
});
