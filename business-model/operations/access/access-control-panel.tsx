/*
 * Shows who belongs to a tenant, which roles exist and, for members allowed to audit, the recent
 * security events. One loader reads members and roles together and then the events, which are kept
 * in a state of their own. The loader and the member form share one action, so a failed read and
 * the outcome of a command appear in the same message area. After a command the form can call the
 * loader's `reload`, which reads all three again.
 */
import { ShieldCheck } from 'lucide-react';
import { useState } from 'react';
import { api } from '../../api/api.ts';
import type { PanelProps } from '../../back-office/panel-props.ts';
import {
  type AccessMember,
  can,
  type RoleDefinition,
  roleLabel,
  type SecurityAuditEvent,
} from '../../domain/access-control.ts';
import { formatDate, initialOf } from '../../kit/format.ts';
import { Card, Chip, RecordRow } from '../../kit/layout.tsx';
import { EmptyState, Messages } from '../../kit/messages.tsx';
import { useAction } from '../../kit/use-action.ts';
import { readAll, useLoader } from '../../kit/use-loader.ts';
import { Banner, Figure } from '../shared/banner.tsx';
import { MemberForm } from './member-form.tsx';

/**
 * Caps the rows drawn, not the count in the card's header: with 45 events the chip says 45 and the
 * list ends after 30.
 */
const LISTED_EVENTS = 30;

interface Directory {
  members: AccessMember[];
  roles: RoleDefinition[];
}

export function AccessControlPanel({ project, activeMember }: Pick<PanelProps, 'project' | 'activeMember'>) {
  // This is also one of the loader's inputs, so gaining or losing the permission starts a new
  // read.
  const mayAudit = can(activeMember, 'audit.security.view');
  const { tenantId, id: projectId } = project;
  const [events, setEvents] = useState<SecurityAuditEvent[]>([]);
  const action = useAction('members', project, '成员创建失败');
  const directory = useLoader<Directory>({
    inputs: [projectId, tenantId, activeMember?.user.id, mayAudit],
    initial: { members: [], roles: [] },
    read: () => readAll({ members: api.accessMembers(tenantId, projectId), roles: api.accessRoleDefinitions() }),
    // Runs once members and roles are applied, so a failure here shows the error line but leaves
    // both lists on screen. Without the audit permission no request is sent, and the empty trail
    // clears events read for an earlier member.
    async readMore(_directory, isCurrent) {
      const trail = mayAudit ? await api.securityAuditEvents(tenantId, projectId) : [];
      // The loader does not guard this separate state, so an overtaken read has to be stopped
      // here, or it would put its events over those of a newer one. Reversing comes before the cut
      // in `RecentEvents`, so the rows drawn are the last 30 of the answer, last one first.
      if (isCurrent()) setEvents(trail.reverse());
    },
    action,
    loadFailure: '权限目录读取失败',
  });
  const { members, roles } = directory.data;

  return (
    <div className="stack">
      <Banner
        tag="生产身份与 RBAC"
        title="真实成员身份替代自由文本操作人"
        text="资金敏感接口从认证会话解析用户 ID，并同时验证租户成员、项目范围和最小权限。"
      >
        <Figure value={members.filter(({ membership }) => membership.status === 'active').length} caption="有效成员" />
        <small>{`${roles.length} 个标准角色`}</small>
      </Banner>
      <Messages of={action} />
      <Card title="租户成员" caption="角色可以组合，项目范围单独限制。" aside={<Chip>{members.length}</Chip>}>
        <div className="records">
          {members.map((member) => (
            <MemberRow key={member.membership.id} member={member} current={member.user.id === activeMember?.user.id} />
          ))}
        </div>
      </Card>
      <RoleCatalogue roles={roles} />
      {can(activeMember, 'access.members.manage') && (
        <MemberForm project={project} roles={roles} action={action} reload={() => directory.reload()} />
      )}
      <Card
        title="安全审计事件"
        caption="记录认证用户、请求 ID、所用权限、动作与资源。"
        aside={<Chip>{mayAudit ? events.length : '需审计权限'}</Chip>}
      >
        {mayAudit ? (
          <RecentEvents events={events} />
        ) : (
          <p className="restricted">
            <ShieldCheck size={18} />
            当前身份只能查看成员目录，安全审计需要审计员或租户管理员角色。
          </p>
        )}
      </Card>
    </div>
  );
}

/**
 * `current` marks the row of the signed-in member; while there is no active member, no row has it.
 * The chip counts `projectIds` only when the scope is not `ALL`.
 */
function MemberRow({ member: { user, membership }, current }: { member: AccessMember; current: boolean }) {
  return (
    <div className={current ? 'record member current' : 'record member'} aria-current={current || undefined}>
      <span className="avatar">{initialOf(user.displayName)}</span>
      <div className="record-text">
        <strong>{current ? `${user.displayName} · 当前` : user.displayName}</strong>
        <small>{user.oidcSubject ? `${user.email} · OIDC 已绑定` : user.email}</small>
        <small>{membership.roles.map(roleLabel).join(' · ')}</small>
      </div>
      <Chip>{membership.projectScope === 'ALL' ? '全部项目' : `${membership.projectIds.length} 个项目`}</Chip>
    </div>
  );
}

function RoleCatalogue({ roles }: { roles: RoleDefinition[] }) {
  return (
    <Card
      title="标准角色与权限"
      caption="资金链路默认一人一职，管理员也受职责分离约束。"
      aside={<Chip>{roles.length}</Chip>}
    >
      <div className="records role-catalogue">
        {roles.map((role) => (
          <RecordRow key={role.code} title={role.label} detail={role.description}>
            <Chip>{`${role.permissions.length} 权限`}</Chip>
          </RecordRow>
        ))}
      </div>
    </Card>
  );
}

/**
 * Expects the events already in display order, as it only cuts the list and does not sort it.
 */
function RecentEvents({ events }: { events: SecurityAuditEvent[] }) {
  if (events.length === 0) return <EmptyState>当前项目还没有资金敏感操作事件。</EmptyState>;
  return (
    <div className="records audit-events">
      {events.slice(0, LISTED_EVENTS).map((event) => (
        <RecordRow
          key={event.id}
          title={event.action}
          detail={`${event.actorUserId} · ${formatDate(event.createdAt, 'monthDayTime')}`}
        >
          <code>{event.permission}</code>
          <small>{`${event.resourceType} · ${event.resourceId}`}</small>
        </RecordRow>
      ))}
    </div>
  );
}
