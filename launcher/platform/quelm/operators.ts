/*
 * Manages the people who run the platform, from the first owner to later invitations, role changes
 * and deactivation. The first operator comes from `bootstrapPlatform`, which works only while the
 * operator list is empty; later ones join by accepting an invitation from an owner. `addOperator`
 * creates the row in both cases. Changes to the team also go into `store.operatorAudit`, which
 * only owners get to read.
 */
import type { Hono } from 'hono';
import type { PlatformRole } from '#quelm/lib/operators.ts';
import type { OperatorInvitationPreview, PlatformTeamDirectory } from '#quelm/lib/platform-team.ts';
import { type Body, bodyOf } from '../body.ts';
import type { PlatformUser } from '../context.ts';
import { requireOperator, requireUser } from './access.ts';
import { answer, conflict, forbidden, readChoice, readEmail, rowById } from './answers.ts';
import { acceptInvitation, invitationView, issueInvitation, openInvitation, revokeInvitation } from './invitations.ts';
import { bearerHashOf, hashOf } from './secrets.ts';
import type { CardStore, OperatorRow } from './store.ts';

const ROLES: PlatformRole[] = ['platform_owner', 'catalog_editor', 'support', 'analyst'];

/**
 * Used by the actions that change the team, while reading the directory is open to other operator
 * roles too.
 */
const requireOwner = (store: CardStore) => requireOperator(store, ['platform_owner']);

export function addOperator(store: CardStore, user: PlatformUser, role: PlatformRole): OperatorRow {
  const operator: OperatorRow = {
    id: store.nextId('operator'),
    userId: user.id,
    displayName: user.displayName,
    email: user.email,
    role,
    status: 'active',
    createdAt: store.time(),
  };
  store.operators.push(operator);
  return operator;
}

/**
 * The actor is the user signed in to the current request, so this can only be called while one is
 * being handled.
 */
function recordSecurityEvent(store: CardStore, action: string, targetEmail: string): void {
  const actorEmail = requireUser(store).email;
  store.operatorAudit.push({ id: store.nextId('security'), action, targetEmail, actorEmail, createdAt: store.time() });
}

function bootstrapPlatform(store: CardStore, keyHash: string): OperatorRow {
  const user = requireUser(store);
  // Deactivated operators keep their row, so the list does not become empty again and this way in
  // stays closed after its first use.
  if (store.operators.length > 0) throw conflict('平台已经完成初始化，请由现有负责人发送邀请');
  const key = store.platform.settings.IXU_CARD_BOOTSTRAP_KEY;
  // Without a configured key nobody can bootstrap the platform. Otherwise the hashes are compared,
  // as the caller's key arrives here only in hashed form.
  if (!key || keyHash !== hashOf(key)) throw forbidden('初始化密钥不正确');
  recordSecurityEvent(store, 'platform.bootstrapped', user.email);
  return addOperator(store, user, 'platform_owner');
}

/**
 * Other roles receive the operator list but empty invitations and audit. The audit is reversed
 * with `toReversed` because it is the store's own array, whereas `map` has already made a new one
 * for the invitations.
 */
function directoryOf(store: CardStore, currentOperator: OperatorRow): PlatformTeamDirectory {
  const canManage = currentOperator.role === 'platform_owner';
  return {
    currentOperator,
    permissions: { canManage },
    operators: store.operators,
    invitations: canManage ? store.operatorInvitations.map((row) => invitationView(store, row)).reverse() : [],
    audit: canManage ? store.operatorAudit.toReversed() : [],
  };
}

function inviteOperator(store: CardStore, body: Body) {
  requireOwner(store);
  const email = readEmail(body.email);
  const role = readChoice(body.role, '平台角色', ROLES);
  if (store.operators.some((operator) => operator.email === email)) throw conflict('这个邮箱已经是平台成员');
  // Comes after the checks because it revokes pending invitations for the same address. An invalid
  // role or an existing operator must not cost someone a link that still works.
  const issued = issueInvitation(store, store.operatorInvitations, { email, role, page: '/platform/join' });
  store.operatorInvitations.push(issued.invitation);
  recordSecurityEvent(store, 'invitation.created', email);
  // The link has to be passed on now: the stored row keeps only a hash of its token, from which
  // the link cannot be rebuilt.
  return { invitation: invitationView(store, issued.invitation), inviteUrl: issued.inviteUrl };
}

function updateOperator(store: CardStore, id: string, body: Body): OperatorRow {
  const owner = requireOwner(store);
  const operator = rowById(store.operators, id, '没有找到这位平台成员');
  // This also keeps the platform from losing its last owner.
  if (operator === owner) throw forbidden('不能修改自己的平台权限');
  // One request makes one change. If `role` is present, `status` is ignored, so a body with the
  // role 'support' and the status 'inactive' changes only the role.
  if (body.role === undefined) {
    operator.status = readChoice(body.status, '成员状态', ['active', 'inactive']);
    recordSecurityEvent(
      store,
      operator.status === 'active' ? 'operator.restored' : 'operator.deactivated',
      operator.email,
    );
  } else {
    operator.role = readChoice(body.role, '平台角色', ROLES);
    recordSecurityEvent(store, 'operator.role_changed', operator.email);
  }
  return operator;
}

export function operatorRoutes(api: Hono, store: CardStore): void {
  api.post('/platform/bootstrap', (c) => answer(c, bootstrapPlatform(store, bearerHashOf(c))));

  api.get('/platform/operators', (c) => answer(c, directoryOf(store, requireOperator(store))));
  api.post('/platform/operators', async (c) => answer(c, inviteOperator(store, await bodyOf(c))));
  api.patch('/platform/operators/:id', async (c) =>
    answer(c, updateOperator(store, c.req.param('id'), await bodyOf(c))),
  );

  // Shows the invitation without using it up. The address is not compared with the user's here;
  // that happens on acceptance.
  api.get('/platform/operator-invitations/accept', (c) => {
    const user = requireUser(store);
    const invitation = invitationView(store, openInvitation(store, store.operatorInvitations, c.req.query('token')));
    return answer(c, { invitation, user } satisfies OperatorInvitationPreview);
  });

  api.post('/platform/operator-invitations/accept', async (c) => {
    // Marks the invitation as accepted before the operator is added, so the same token cannot add
    // a second one. The role is taken from the invitation, not from the request.
    const { user, invitation } = acceptInvitation(store, store.operatorInvitations, (await bodyOf(c)).token);
    recordSecurityEvent(store, 'invitation.accepted', user.email);
    return answer(c, addOperator(store, user, invitation.role));
  });

  api.delete('/platform/operator-invitations/:id', (c) => {
    requireOwner(store);
    const invitation = rowById(store.operatorInvitations, c.req.param('id'), '没有找到这份邀请');
    revokeInvitation(invitation);
    recordSecurityEvent(store, 'invitation.revoked', invitation.email);
    return answer(c, invitationView(store, invitation));
  });
}
