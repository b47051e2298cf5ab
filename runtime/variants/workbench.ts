/*
 * Assembles the workbench's runtime from many of the standard services, but with its own bridge,
 * settings and web classes. Timers give bare ids and report every clearing, the caller's locale is
 * passed on, and header names keep their case. The page is installed last, when the other globals
 * are in place.
 */
import { workbenchHost as bridge, defineGlobals, isHostFailure } from '../bridge.ts';
import { installConsole } from '../services/console.ts';
import { installCrypto } from '../services/crypto.ts';
import { completeLanguage } from '../services/language.ts';
import { installLocale } from '../services/locale.ts';
import { installTextCodecs } from '../services/text-codecs.ts';
import { installTimers } from '../services/timers.ts';
import { HostAbortController, HostAbortSignal } from '../web/abort.ts';
import { installFetch } from '../web/fetch.ts';
import { WorkbenchHeaderMap } from '../web/headers.ts';
import { HostRequest } from '../web/request.ts';
import { WorkbenchSearchParams } from '../web/search-params.ts';
import { WorkbenchUrl } from '../web/url.ts';
import { installWorkbenchPage } from '../web/workbench-page.ts';

completeLanguage();
// `clampsDelay` acts on `setTimeout` alone, where a delay of -5 becomes 0; an interval's delay is
// passed on as given.
installTimers({ bridge, handles: false, clampsDelay: true, passesIntervalArguments: false, cancelsUnarmed: true });
installConsole({ bridge, maxLength: 2000, silentMethods: ['log', 'warn'] });
installCrypto(bridge);
installLocale({ bridge, sendsLocale: true });
installTextCodecs();
defineGlobals({
  URL: WorkbenchUrl,
  URLSearchParams: WorkbenchSearchParams,
  Headers: WorkbenchHeaderMap,
  Request: HostRequest,
  AbortController: HostAbortController,
  AbortSignal: HostAbortSignal,
});
installFetch({
  send(request) {
    // A request that the host did not take would otherwise stay pending for good.
    const answer = bridge('request', { ...request, body: request.body || null });
    // `hostFetch` calls `send` inside its promise, so this throw reaches the caller as a rejection
    // and no pending entry is left behind.
    if (isHostFailure(answer)) throw new Error(answer.__error);
  },
  cancel: (id) => bridge('cancelRequest', { id }),
  headerRecord: (headers) => new WorkbenchHeaderMap(headers).record,
  cancelledMessage: '请求已取消',
});
installWorkbenchPage();
