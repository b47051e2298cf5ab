import { host } from '../bridge.ts';
import { HostBlob } from '../web/blob.ts';
import { installStandardFetch, installStandardRuntime } from './standard.ts';

installStandardRuntime();
installStandardFetch({
  send: (request) => host('fetch', request),
  blobOf(body, { media, mime, size }) {
    if (!media) return new HostBlob([body], { type: mime || 'application/json' });
    return Object.assign(new HostBlob([], { type: mime || 'application/octet-stream' }), {
      native: media,
      size: size ?? 0,
    });
  },
});
