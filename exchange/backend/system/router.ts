/*
 * Matches a request to a route and runs it through fixed stages, all within one call of inject.
 * That call parses the URL, finds the route, builds the request and a Reply, and then serves:
 * request hooks, shared pre-handlers, the route's own, and the handler. The Reply is the state
 * they share, and as soon as a hook has sent it the later ones are skipped. A failure while
 * serving goes to the error handler, and the response hooks run after either outcome. Routes are
 * tried in order of registration, so specific paths must be registered before wider ones.
 */
import { type Answer, type HeaderRecord, type Logger, type OutputChannel, Reply, type RouteRequest } from './http.ts';

/** Request paths are parsed against this origin; nothing listens on it. */
export const LOCAL_BASE_ORIGIN = 'http://exchange.local';

export type Handler = (request: RouteRequest, reply: Reply) => unknown;
/** A hook that declares the third parameter ends when it calls it; any other is simply awaited. */
type RequestHook = (request: RouteRequest, reply: Reply, done: (failure?: unknown) => void) => unknown;
type ErrorHandler = (failure: unknown, request: RouteRequest, reply: Reply) => unknown;

interface RouteSettings {
  preHandler?: RequestHook | RequestHook[];
}

interface RouteOptions extends RouteSettings {
  method: string;
  url: string;
}

interface Injection {
  url: string;
  method?: string;
  payload?: unknown;
  headers?: HeaderRecord;
  /** Carries what a streaming handler writes; without one, such output is discarded. */
  channel?: OutputChannel;
}

interface Hooks {
  onRoute: (route: RouteOptions) => void;
  onRequest: RequestHook;
  preHandler: RequestHook;
  onResponse: Handler;
  onClose: () => unknown;
}

interface Route {
  options: RouteOptions;
  matcher: RegExp;
  parameterNames: string[];
  handler: Handler;
}

/**
 * The settings in the middle are optional; the registrar tells the two forms apart by their
 * length.
 */
type Registration = [url: string, handler: Handler] | [url: string, settings: RouteSettings, handler: Handler];

const SILENT_LOGGER: Logger = { info() {}, warn() {}, error() {}, debug() {} };

/** Dispatches HTTP-shaped requests without a network: the first registered route that matches answers. */
export class Router {
  readonly log = SILENT_LOGGER;
  private readonly routes: Route[] = [];
  private readonly hooks: { [Name in keyof Hooks]: Hooks[Name][] } = {
    onRoute: [],
    onRequest: [],
    preHandler: [],
    onResponse: [],
    onClose: [],
  };
  private errorHandler: ErrorHandler = sendPlainError;
  private notFoundHandler: Handler = sendNotFound;

  readonly get = this.registrar('GET');
  readonly post = this.registrar('POST');
  readonly put = this.registrar('PUT');
  readonly patch = this.registrar('PATCH');
  readonly delete = this.registrar('DELETE');
  readonly options = this.registrar('OPTIONS');

  route({ handler, ...rest }: RouteSettings & { method: string | string[]; url: string; handler: Handler }): void {
    for (const method of [rest.method].flat()) {
      // A route with several methods is stored once per method, and each copy is announced to the
      // hooks separately.
      const options = { ...rest, method };
      this.routes.push({ options, handler, ...compilePattern(options.url) });
      // A hook hears of routes registered after it, so onRoute hooks must be added before the
      // routes they are to see.
      for (const hook of this.hooks.onRoute) hook(options);
    }
  }

  addHook<Name extends keyof Hooks>(name: Name, hook: Hooks[Name]): void {
    this.hooks[name].push(hook);
  }

  /** Makes each of `members` a member of the router itself. */
  decorate<Members extends object>(members: Members): this & Members {
    return Object.assign(this, members);
  }

  setErrorHandler(handler: ErrorHandler): void {
    this.errorHandler = handler;
  }

  setNotFoundHandler(handler: Handler): void {
    this.notFoundHandler = handler;
  }

  async inject({ url, method = 'GET', payload, headers = {}, channel }: Injection): Promise<Answer> {
    const { pathname: path, search, searchParams } = new URL(url, LOCAL_BASE_ORIGIN);
    const verb = method.toUpperCase();
    // The test uses the path without its search text and before any percent escapes are decoded.
    const route = this.routes.find(({ options, matcher }) => options.method === verb && matcher.test(path));
    // Header names become lower case, and a missing payload becomes an empty object. Decoding the
    // parameters can throw here, outside the try below, in which case neither the error handler
    // nor the response hooks run.
    const request: RouteRequest = {
      id: crypto.randomUUID(),
      url: path + search,
      path,
      method: verb,
      headers: Object.fromEntries(Object.entries(headers).map(([name, value]) => [name.toLowerCase(), value])),
      params: route ? parametersOf(route, path) : {},
      query: Object.fromEntries(searchParams),
      ip: '127.0.0.1',
      log: this.log,
      routeOptions: route?.options ?? { url: path },
      body: payload ?? {},
    };
    const reply = new Reply(request, channel);

    try {
      await this.serve(route, request, reply);
    } catch (failure) {
      // If the error handler throws as well, the response hooks still run and the injection then
      // rejects.
      await this.errorHandler(failure, request, reply);
    } finally {
      // The hooks run one after another. One that throws makes the injection reject and keeps the
      // later ones from running.
      for (const hook of this.hooks.onResponse) await hook(request, reply);
    }
    return reply.toAnswer();
  }

  async close(): Promise<void> {
    for (const hook of this.hooks.onClose) await hook();
  }

  private async serve(route: Route | undefined, request: RouteRequest, reply: Reply): Promise<void> {
    // The shared hooks come before the route's own, which may be one function or a list. An
    // unmatched request has no pre-handlers, though its request hooks still run.
    const preHandlers = route ? [this.hooks.preHandler, route.options.preHandler ?? []].flat() : [];
    for (const hook of [...this.hooks.onRequest, ...preHandlers]) {
      await runHook(hook, request, reply);
      // Covers hijack as well, since that also marks the reply as sent.
      if (reply.sent) return;
    }
    if (!route) {
      await this.notFoundHandler(request, reply);
      return;
    }
    const result = await route.handler(request, reply);
    // A handler may send by itself or return its body. Once it has sent, its return value is
    // ignored; a returned undefined is sent as the JSON text null.
    if (!reply.sent) reply.send(result);
  }

  private registrar(method: string) {
    return (...registration: Registration): void => {
      const [url, settings, handler] =
        registration.length === 3 ? registration : [registration[0], {}, registration[1]];
      this.route({ ...settings, method, url, handler });
    };
  }
}

function compilePattern(pattern: string): Pick<Route, 'matcher' | 'parameterNames'> {
  const parameterNames: string[] = [];
  const source = pattern
    .replace(/[.+?^${}()|[\]\\]/g, '\\$&')
    .replace(/\*/g, '.*')
    .replace(/:([A-Za-z_]+)/g, (_, name: string) => {
      parameterNames.push(name);
      return '([^/]+)';
    });
  // The expression has no global flag, so it keeps no position between the test in inject and the
  // later exec. Names are in the order of their capture groups.
  return { matcher: new RegExp(`^${source}$`), parameterNames };
}

function parametersOf({ matcher, parameterNames }: Route, path: string): Record<string, string> {
  // The first element is the whole match; after the slice, value and name share an index.
  const values = matcher.exec(path)?.slice(1) ?? [];
  return Object.fromEntries(parameterNames.map((name, index) => [name, decodeURIComponent(values[index] ?? '')]));
}

function runHook(hook: RequestHook, request: RouteRequest, reply: Reply): unknown {
  // The function's declared parameter count decides. A hook that declares done must call it, or
  // the request never finishes.
  if (hook.length < 3) return hook(request, reply, () => {});
  return new Promise<void>((resolve, reject) => {
    // A falsy argument means success. An error thrown synchronously by the hook also rejects,
    // because it happens inside the promise's executor.
    hook(request, reply, (failure) => (failure ? reject(failure) : resolve()));
  });
}

/** The answer to a failure that nothing else shapes. */
export function sendPlainError(error: unknown, _request: RouteRequest, reply: Reply): void {
  // Object() turns a thrown null or undefined into an empty object, so the destructuring cannot
  // fail. The answer is then status 500 with the code ERROR and no message in the JSON.
  const { statusCode, code, message }: { statusCode?: number; code?: string; message?: string } = Object(error);
  reply.code(statusCode || 500).send({ error: code || 'ERROR', message });
}

function sendNotFound(_request: RouteRequest, reply: Reply): void {
  reply.code(404).send({ error: 'NOT_FOUND', message: '入口不存在' });
}
