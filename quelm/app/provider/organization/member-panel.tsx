/*
 * Lists an organisation's members and, for a caller who may manage it, adds a form for inviting
 * another, the link just made and the invitations still open. Nothing here holds state: form
 * values, the link and the request handlers come from the organisation hook, while the members and
 * invitations come from the loaded portal. What a caller may do is asked of the permission helpers
 * on each render, and their answers decide which controls exist at all.
 */
import { SectionHeading } from '../../../kit/blocks.tsx';
import { Button } from '../../../kit/controls.tsx';
import { optionsOf, Select, TextInput } from '../../../kit/fields.tsx';
import { initialsOf } from '../../../lib/format.ts';
import { isOwner, mayChangeRole, mayManage, mayRemove, type OrganizationMember } from '../../../lib/organization.ts';
import type { Organization, PanelProps } from './use-organization.ts';

/**
 * Offered for an existing member whoever the caller is; mayChangeRole decides beforehand whether
 * the select appears.
 */
const MEMBER_ROLES = optionsOf(['admin', 'developer', 'viewer']);
const ROLES_OF_ADMINS = optionsOf({ developer: 'Developer', viewer: 'Viewer' });
/**
 * Puts admin in front of the two roles that other managers can offer. The hook keeps to the same
 * split by turning an admin choice into developer for a caller who is not an owner.
 */
const ROLES_OF_OWNERS = [{ value: 'admin', label: 'Admin' }, ...ROLES_OF_ADMINS];

/**
 * The select's value is the role in the portal, not a local draft, so a pick goes straight to the
 * server and the shown role follows the record. Without permission the role is still readable, as
 * a plain chip.
 */
function MemberRow({ organization, portal, member }: PanelProps & { member: OrganizationMember }) {
  return (
    <article className="person">
      <div className="record-header">
        <i className="avatar">{initialsOf(member.displayName)}</i>
        <div>
          <strong>{member.displayName}</strong>
          <small>{member.email}</small>
        </div>
      </div>
      <div className="person-access">
        {mayChangeRole(portal, member) ? (
          <Select
            aria-label={`修改 ${member.displayName} 的角色`}
            options={MEMBER_ROLES}
            value={member.role}
            disabled={organization.isBusy}
            onValue={(role) => organization.changeMemberRole(member.id, role)}
          />
        ) : (
          <span className="chip">{member.role}</span>
        )}
        {mayRemove(portal, member) && (
          <Button tone="danger" disabled={organization.isBusy} onClick={() => organization.removeMember(member.id)}>
            移除
          </Button>
        )}
      </div>
    </article>
  );
}

function OpenInvitations({ organization, portal: { invitations } }: PanelProps) {
  // Covers both a portal without an invitations list and an empty list.
  if (!invitations?.length) return <p className="empty-line">暂无待接受邀请</p>;
  return (
    <ol className="record-list">
      {invitations.map(({ id, email, role, expiresAt }) => (
        <li key={id} className="record-row">
          <div className="record-lines">
            <strong>{email}</strong>
            <small>{`${role} · 有效至 ${expiresAt}`}</small>
          </div>
          <Button tone="danger" disabled={organization.isBusy} onClick={() => organization.revokeMemberInvitation(id)}>
            撤销
          </Button>
        </li>
      ))}
    </ol>
  );
}

/**
 * An empty inviteUrl means there is no link to show. The hook holds the link in memory only, so a
 * page reload loses it.
 */
export function InviteLink({ organization: { inviteUrl, copyInviteLink } }: { organization: Organization }) {
  if (!inviteUrl) return null;
  return (
    <div className="shown-once inverse">
      <code>{inviteUrl}</code>
      <Button tone="primary" onClick={copyInviteLink}>
        复制链接
      </Button>
      <small>还需在身份网关中允许这个邮箱访问。</small>
    </div>
  );
}

/**
 * form.role is the hook's effective role rather than the raw choice, so it stays within the
 * options offered here: a caller who is not an owner sees developer even if admin was picked
 * earlier. An email of blanks alone keeps the button disabled.
 */
function MemberInvite({ organization, portal }: PanelProps) {
  const { form, isBusy, phase } = organization;
  return (
    <section className="member-invite well">
      <div className="spread">
        <strong>邀请新成员</strong>
        <small>链接只显示一次，7天后过期</small>
      </div>
      <TextInput
        type="email"
        aria-label="受邀成员邮箱"
        placeholder="name@company.example"
        value={form.email}
        onValue={form.setEmail}
      />
      <div className="pair">
        <Select
          aria-label="受邀成员角色"
          options={isOwner(portal) ? ROLES_OF_OWNERS : ROLES_OF_ADMINS}
          value={form.role}
          onValue={form.setRole}
        />
        <Button tone="primary" disabled={isBusy || !form.email.trim()} onClick={organization.inviteMember}>
          {phase === 'inviting' ? '正在生成…' : '生成邀请'}
        </Button>
      </div>
      <InviteLink organization={organization} />
      <OpenInvitations organization={organization} portal={portal} />
    </section>
  );
}

/**
 * A portal without members renders no rows. The invitation form is left out entirely, not just
 * disabled, when mayManage refuses; the page then shows InviteLink itself.
 */
export function MemberPanel(props: PanelProps) {
  const { portal } = props;
  return (
    <section className="member-panel card">
      <SectionHeading
        eyebrow="02 · PEOPLE & ROLES"
        title="谁可以做什么。"
        text="角色在服务端校验，隐藏按钮不会被当成权限管理。"
      />
      {portal.members?.map((member) => (
        <MemberRow key={member.id} {...props} member={member} />
      ))}
      {mayManage(portal) && <MemberInvite {...props} />}
    </section>
  );
}
