/*
 * Starts the standard runtime with a `fetch` that hands the host ready JSON text and builds blobs
 * from the replies.
 */
import { hostWithJson } from '../bridge.ts';
import { HostBlob } from '../web/blob.ts';
import { requestJson } from '../web/json-body.ts';
import { installStandardFetch, installStandardRuntime } from './standard.ts';

installStandardRuntime();
installStandardFetch({
  send: (request) => hostWithJson('fetch', requestJson(request)),
  // With `media` the blob holds no bytes, so the handle and the reported size are assigned over
  // the empty blob's own fields.
  blobOf(body, { media, mime, size }) {
    if (!media) return new HostBlob([body], { type: mime || 'application/json' });
    return Object.assign(new HostBlob([], { type: mime || 'application/octet-stream' }), {
      native: media,
      size: size ?? 0,
    });
  },
});
