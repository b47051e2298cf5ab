import { DAY_MS } from '../context.ts';
import { requireUser } from './access.ts';
import { conflict, forbidden, found } from './answers.ts';
import { hashOf, issueSecret } from './secrets.ts';
import type { CardStore, InvitationRow } from './store.ts';

const VALIDITY_MS = 7 * DAY_MS;

type Invitation = InvitationRow<string>;

export const isOpen = (store: CardStore, { status, expiresAt }: Invitation) =>
  status === 'pending' && !store.hasPassed(expiresAt);

export function invitationView<Role>(store: CardStore, { id, email, role, status, expiresAt }: InvitationRow<Role>) {
  const expired = status === 'pending' && store.hasPassed(expiresAt);
  return { id, email, role, status: expired ? ('expired' as const) : status, expiresAt };
}

interface Invitee<Role> {
  email: string;
  role: Role;
  /** The route of the page that accepts the invitation. */
  page: string;
}

/** A new invitation with its one-time link. It ends any among `earlier` that is for the same address. */
export function issueInvitation<Role>(store: CardStore, earlier: Invitation[], { email, role, page }: Invitee<Role>) {
  for (const other of earlier) {
    if (other.email === email && other.status === 'pending') other.status = 'revoked';
  }
  const { secret, hash } = issueSecret('');
  const invitation: InvitationRow<Role> = {
    id: store.nextId('invitation'),
    email,
    role,
    status: 'pending',
    expiresAt: store.time(VALIDITY_MS),
    tokenHash: hash,
  };
  return { invitation, inviteUrl: `${store.platform.origin}/quelm${page}?token=${secret}` };
}

/** The invitation that a token names, as long as it can still be accepted. */
export function openInvitation<Row extends Invitation>(store: CardStore, invitations: Row[], token: unknown): Row {
  const hash = hashOf(typeof token === 'string' ? token : '');
  const invitation = found(
    invitations.find(({ tokenHash }) => tokenHash === hash),
    '邀请链接无效',
  );
  if (invitation.status === 'accepted') throw conflict('这份邀请已经被使用');
  if (invitation.status === 'revoked') throw conflict('这份邀请已经被撤销');
  if (store.hasPassed(invitation.expiresAt)) throw conflict('这份邀请已经过期');
  return invitation;
}

/** Uses an invitation up. The link alone is not enough: the caller must be the one it was made out to. */
export function acceptInvitation<Row extends Invitation>(store: CardStore, invitations: Row[], token: unknown) {
  const user = requireUser(store);
  const invitation = openInvitation(store, invitations, token);
  if (invitation.email !== user.email.toLowerCase()) throw forbidden('当前登录邮箱与邀请邮箱不一致');
  invitation.status = 'accepted';
  return { user, invitation };
}

export function revokeInvitation(invitation: Invitation): void {
  if (invitation.status !== 'pending') throw conflict('只有待接受的邀请可以撤销');
  invitation.status = 'revoked';
}
