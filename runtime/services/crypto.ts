import { type Bridge, defineGlobals, host } from '../bridge.ts';
import { type ByteSource, copyToArrayBuffer, fromBase64, toBase64, toBytes } from './bytes.ts';

/** Random bytes and digests raise on a host failure under either bridge: a failure record is no secret to rely on. */
export function installCrypto(bridge: Bridge): void {
  defineGlobals({
    crypto: {
      randomUUID: () => bridge('uuid'),
      getRandomValues<View extends ArrayBufferView>(view: View): View {
        toBytes(view).set(fromBase64(host('random', { size: view.byteLength })));
        return view;
      },
      subtle: {
        async digest(_algorithm: unknown, data: ByteSource): Promise<ArrayBuffer> {
          return copyToArrayBuffer(fromBase64(host('hash', { algorithm: 'sha256', data: toBase64(data) })));
        },
      },
    },
  });
}
