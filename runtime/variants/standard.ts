/*
 * Assembles a shared runtime from the language additions, the services and the web classes, with
 * `host` as the bridge for all that need one. `installStandardFetch` stands apart from
 * `installStandardRuntime`, so a variant can do without it or supply its own way of sending and of
 * building blobs. Both write globals, so they must run before the code that uses those.
 */
import { defineGlobals, host } from '../bridge.ts';
import { installConsole } from '../services/console.ts';
import { installCrypto } from '../services/crypto.ts';
import { completeLanguage } from '../services/language.ts';
import { installLocale } from '../services/locale.ts';
import { installProcess } from '../services/process.ts';
import { installTextCodecs } from '../services/text-codecs.ts';
import { installTimers } from '../services/timers.ts';
import { HostAbortController, HostAbortSignal } from '../web/abort.ts';
import { findBlob, HostBlob } from '../web/blob.ts';
import { Events } from '../web/events.ts';
import { type FetchOptions, installFetch } from '../web/fetch.ts';
import { HeaderMap } from '../web/headers.ts';
import { HostRequest } from '../web/request.ts';
import { SearchParams } from '../web/search-params.ts';
import { HostUrl } from '../web/url.ts';

/** What the exchange, the video client and the card client have in common. */
export function installStandardRuntime(): void {
  // Comes first, so that the additions are in place before anything installed below is used;
  // `HeaderMap`, for one, calls `Object.hasOwn`.
  completeLanguage();
  installTimers({
    bridge: host,
    handles: true,
    clampsDelay: false,
    passesIntervalArguments: true,
    cancelsUnarmed: false,
  });
  installConsole({ bridge: host, maxLength: 2500, silentMethods: ['log', 'warn', 'info'] });
  installCrypto(host);
  installLocale({ bridge: host, sendsLocale: false });
  installTextCodecs();
  installProcess();
  defineGlobals({
    URL: HostUrl,
    URLSearchParams: SearchParams,
    Headers: HeaderMap,
    Request: HostRequest,
    AbortController: HostAbortController,
    AbortSignal: HostAbortSignal,
    Blob: HostBlob,
    __blob: findBlob,
    __events: Events,
  });
}

export function installStandardFetch(options: Pick<FetchOptions, 'send' | 'blobOf'>): void {
  installFetch({
    ...options,
    // The map is built only for its record, which has the names in lower case: `X-Name` goes out
    // as `x-name`.
    headerRecord: (headers) => new HeaderMap(headers).record,
    cancelledMessage: 'Request cancelled',
  });
}
