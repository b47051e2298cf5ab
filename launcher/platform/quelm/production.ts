/*
 * Takes a provider application's request to go live from pending to approved, rejected or
 * cancelled. The two routes read the body first and then call a synchronous function, so its
 * checks and its write run without another request in between. The launch checks must pass when
 * the request is made and again when it is approved. Both steps leave an audit record.
 */
import type { Hono } from 'hono';
import type { ProductionRequest } from '#quelm/lib/organization.ts';
import { type Body, bodyOf } from '../body.ts';
import { MANAGING_MEMBERS, requireMember, WRITING_MEMBERS } from './access.ts';
import { answer, conflict, forbidden, readChoice, rowById } from './answers.ts';
import { recordAudit } from './audit.ts';
import { launchReadinessOf } from './launch-checks.ts';
import { requireClaimed } from './organizations.ts';
import { type ApplicationRow, type CardStore, type Owned, ownedBy } from './store.ts';

function requireLaunchChecks(store: CardStore, application: ApplicationRow): void {
  if (launchReadinessOf(store, application).launchScore < 100) throw conflict('请先完成全部上线检查');
}

function requestProduction(store: CardStore, body: Body): ProductionRequest {
  const { user, application } = requireMember(store, body.applicationId, WRITING_MEMBERS);
  requireClaimed(store, application.id);
  requireLaunchChecks(store, application);
  // An application has at most one pending request. Decided ones do not block, so a rejected or
  // cancelled request can be followed by a new one.
  if (ownedBy(store.productionRequests, application.id).some(({ status }) => status === 'pending')) {
    throw conflict('已经有一份上线申请在等待审批');
  }

  const request: Owned<ProductionRequest> = {
    id: store.nextId('request'),
    applicationId: application.id,
    status: 'pending',
    requestedByUserId: user.id,
    requestedByEmail: user.email,
  };
  store.productionRequests.push(request);
  recordAudit(store, application.id, 'production.requested', 'production_request');
  return request;
}

function decideRequest(store: CardStore, id: string, body: Body): ProductionRequest {
  const request = rowById(store.productionRequests, id, '没有找到这份上线申请');
  const decision = readChoice(body.decision, '审批决定', ['approved', 'rejected', 'cancelled']);
  const cancelling = decision === 'cancelled';
  // Cancelling passes no role list, because the requester check below settles who may do it.
  // Approving and rejecting ask for a managing member, who must also be someone other than the
  // requester.
  const { user, application } = requireMember(store, request.applicationId, cancelling ? undefined : MANAGING_MEMBERS);
  const isRequester = user.id === request.requestedByUserId;
  if (request.status !== 'pending') throw conflict('这份上线申请已经有了结论');
  if (cancelling && !isRequester) throw forbidden('只有申请人可以撤销上线申请');
  if (!cancelling && isRequester) throw forbidden('申请人不能审批自己的上线申请');
  // The score may have dropped since the request was made, so approval measures it again.
  // Rejecting and cancelling skip this, which lets an application whose score has fallen still
  // close its request.
  if (decision === 'approved') requireLaunchChecks(store, application);

  request.status = decision;
  recordAudit(store, application.id, `production.${decision}`, 'production_request');
  return request;
}

/** Going to production takes two people: one asks, and another decides. */
export function productionRoutes(api: Hono, store: CardStore): void {
  api.post('/production-requests', async (c) => answer(c, requestProduction(store, await bodyOf(c))));
  api.patch('/production-requests/:id', async (c) =>
    answer(c, decideRequest(store, c.req.param('id'), await bodyOf(c))),
  );
}
