/*
 * Shows the security audit events of one project, newest first, to members who hold the audit
 * permission, and a refusal card to others. The permission is checked in an outer component, and
 * the inner one that loads data is rendered after the check passes. Loading state, the refresh
 * header and the load failure text go through useDesk, while the column list decides how an event
 * becomes a table row.
 */
import { ShieldAlert, ShieldCheck } from 'lucide-react';
import { api } from '../../api/api.ts';
import type { PanelProps } from '../../back-office/panel-props.ts';
import { can, type SecurityAuditEvent } from '../../domain/access-control.ts';
import { formatDate } from '../../kit/format.ts';
import { Chip, type Column, Table } from '../../kit/layout.tsx';
import { newestFirst } from '../../kit/lists.ts';
import { EmptyState } from '../../kit/messages.tsx';
import { idOf, TwoLines } from '../shared/cells.tsx';
import { DeskHeader } from '../shared/desk-header.tsx';
import { useDesk } from '../shared/use-desk.ts';

type Props = Pick<PanelProps, 'project' | 'activeMember'>;

const columns: Column<SecurityAuditEvent>[] = [
  { label: '时间', cell: (event) => formatDate(event.createdAt, 'dateTime') },
  { label: '操作人', cell: (event) => event.actorUserId },
  { label: '操作', cell: (event) => <Chip tone="ready">{event.action}</Chip> },
  { label: '资源', cell: (event) => <TwoLines main={event.resourceType} detail={event.resourceId} /> },
  { label: '权限', cell: (event) => event.permission },
  {
    label: '请求 ID / 证据',
    // Both a missing list and an empty one end as a dash, since joining an empty list gives an
    // empty string. Two references a and b show as "a · b".
    cell: (event) => <TwoLines main={event.requestId} detail={event.evidenceRefs?.join(' · ') || '—'} />,
  },
];

export function SecurityAuditPanel({ project, activeMember }: Props) {
  // The check sits outside AuditTrail because a hook cannot be called conditionally. Without the
  // permission AuditTrail is never mounted, so its read does not start.
  if (can(activeMember, 'audit.security.view')) return <AuditTrail project={project} activeMember={activeMember} />;
  return (
    <div className="card blocked">
      <ShieldAlert size={28} />
      <strong>当前角色无权查看安全审计日志</strong>
      <p>审计数据包含操作人、请求 ID 和资金操作证据，仅租户管理员与安全审计角色可访问。</p>
    </div>
  );
}

function AuditTrail({ project, activeMember }: Props) {
  const {
    data: events,
    loading,
    header,
  } = useDesk<SecurityAuditEvent[]>({
    panel: 'audit',
    project,
    activeMember,
    initial: [],
    // Sorting happens as part of the read, so the table can show the rows in the order it gets
    // them.
    read: () => api.securityAuditEvents(project.tenantId, project.id).then(newestFirst),
    loadFailure: '审计日志加载失败',
  });

  // While loading is true the message replaces the table, even if events already holds rows.
  return (
    <section className="card stacked-rows">
      <DeskHeader
        icon={ShieldCheck}
        title="不可变安全审计"
        note={`${events.length} 条项目级操作记录`}
        refreshDisabled={loading}
        {...header}
      />
      {loading || events.length === 0 ? (
        <EmptyState>{loading ? '正在读取审计事件…' : '当前项目还没有安全审计事件。'}</EmptyState>
      ) : (
        <Table columns={columns} rows={events} rowKey={idOf} />
      )}
    </section>
  );
}
