/*
 * Starts the standard runtime with a `fetch` that rewrites one path prefix and wraps reply bodies
 * as JSON blobs.
 */
import { host } from '../bridge.ts';
import { HostBlob } from '../web/blob.ts';
import { installStandardFetch, installStandardRuntime } from './standard.ts';

installStandardRuntime();
installStandardFetch({
  // `/quelm/api/v1/a` goes out as `/api/apps/quelm/v1/a`; an address without that prefix is
  // unchanged.
  send: (request) =>
    host('fetch', { ...request, url: request.url.replace(/^\/quelm\/api\/v1\//, '/api/apps/quelm/v1/') }),
  blobOf: (body) => new HostBlob([body], { type: 'application/json' }),
});
