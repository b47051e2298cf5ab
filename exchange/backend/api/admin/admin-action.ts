/*
 * Turns an administrator route into a request handler. The handler retries waiting audit events,
 * authenticates the key, checks the route's permission, runs the route and then records the
 * outcome if the route is audited. Errors from authentication, authorization and the route itself
 * meet in one place, which audits them and sends the error answer.
 */
import { pick } from '../../../shared/lists.ts';
import type { AdminAuditEventRow } from '../../db/schema/control.ts';
import { failureOf } from '../../domain/errors.ts';
import type { Fields } from '../../domain/input.ts';
import type { Reply, RouteRequest } from '../../system/http.ts';
import type { Handler } from '../../system/router.ts';
import type { AdminUser } from '../admin-auth.ts';
import { sendApiError } from '../api-contract.ts';
import type { Backend } from '../backend.ts';
import { bodyOf, idempotencyKeyOf } from '../request-fields.ts';
import { sanitizedAuditDetail } from './audit-detail.ts';
import type { AuditWriter } from './audit-writer.ts';
import type { AdminCall, AdminRoute } from './route-kinds.ts';

/** How a failure is answered when it does not say itself. */
const FALLBACKS = {
  DENIED: { statusCode: 403, fallbackCode: 'FORBIDDEN', fallbackMessage: '管理身份无权执行该操作' },
  REJECTED: { statusCode: 400, fallbackCode: 'ADMIN_OPERATION_FAILED', fallbackMessage: '管理操作失败' },
};

interface Attempt {
  /**
   * Undefined when authentication failed; the event then names `unauthenticated` as its actor.
   */
  caller: AdminUser | undefined;
  outcome: AdminAuditEventRow['outcome'];
  error?: unknown;
}

/** Authenticates, authorizes, runs and audits one administrator route. */
export function adminAction(backend: Backend, writer: AuditWriter, route: AdminRoute): Handler {
  return async (request, reply) => {
    // Comes before this request's own event, so that older events are written first.
    writer.catchUp();
    let caller: AdminUser | undefined;
    // Flips to `REJECTED` once the permission check has passed, so a failure is audited as denied
    // or as rejected by how far the request got.
    let outcomeIfFailed: keyof typeof FALLBACKS = 'DENIED';
    let answer: unknown;
    try {
      caller = backend.adminAuth.authenticate(request.headers['x-admin-key']);
      backend.adminAuth.authorize(caller, route.permission);
      outcomeIfFailed = 'REJECTED';
      // Without `await`, a rejected promise would escape the `catch` and be neither audited nor
      // answered here.
      answer = await route.handle(adminCall(backend, caller, reply));
    } catch (error) {
      // The command's transaction has rolled back by now, so this event survives it.
      writeAudit(writer, route, request, { caller, outcome: outcomeIfFailed, error });
      const fallback = FALLBACKS[outcomeIfFailed];
      // A status carried by the error wins: a conflict thrown with 409 stays 409, and an error
      // without one gets 400 after authorization.
      sendApiError(reply, error, { ...fallback, statusCode: failureOf(error).statusCode ?? fallback.statusCode });
      return undefined;
    }
    // Outside the `try`, so nothing that goes wrong here can record a finished command as
    // `REJECTED`.
    writeAudit(writer, route, request, { caller, outcome: 'SUCCESS' });
    return answer;
  };
}

function adminCall(backend: Backend, caller: AdminUser, reply: Reply): AdminCall {
  const { request } = reply;
  const body = bodyOf(request);
  return {
    ...backend,
    reply,
    caller,
    actor: caller.username,
    body,
    requestKey: idempotencyKeyOf(request),
    headerKey: request.headers['x-idempotency-key'],
    param: (name) => request.params[name] ?? '',
    // A route gets just the body fields it names, so an extra field in the request does not slip
    // into a command through this helper.
    fields: (...names) => pick(body, ...names),
    query: (...names) => pick(request.query, ...names),
    paged: <Name extends string>(...names: Name[]) =>
      pick<Fields, Name | 'limit' | 'offset'>(request.query, ...names, 'limit', 'offset'),
  };
}

function writeAudit(writer: AuditWriter, { audit }: AdminRoute, request: RouteRequest, attempt: Attempt): void {
  if (!audit) return;
  const { code = null, message = null } = failureOf(attempt.error);
  writer.write({
    actor: attempt.caller?.username ?? 'unauthenticated',
    action: audit.action,
    target: typeof audit.target === 'string' ? audit.target : audit.target(request),
    outcome: attempt.outcome,
    requestMethod: request.method,
    requestPath: request.url,
    detail: sanitizedAuditDetail(request.body),
    errorCode: code,
    errorMessage: message,
  });
}
