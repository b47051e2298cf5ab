/*
 * Describes the team that runs the platform, with its operators, invitations and audit trail, and
 * supplies the roles in display order with a description of each. PlatformTeamDirectory gathers
 * the lists together with the viewer's own record and whether that viewer can manage the team.
 */
import type { OperatorIdentity, PlatformRole } from './operators.ts';

export interface PlatformOperator extends OperatorIdentity {
  id: string;
  status: 'active' | 'inactive';
  lastSeenAt?: string;
}

export interface OperatorInvitation {
  id: string;
  email: string;
  role: PlatformRole;
  status: 'pending' | 'accepted' | 'revoked' | 'expired';
  expiresAt: string;
}

export interface OperatorInvitationPreview {
  invitation: OperatorInvitation;
  user: { email: string };
}

export interface OperatorAuditEntry {
  id: string;
  targetEmail: string;
  action: string;
  actorEmail: string;
  createdAt: string;
}

export interface PlatformTeamDirectory {
  currentOperator: PlatformOperator;
  permissions: { canManage: boolean };
  operators: PlatformOperator[];
  invitations: OperatorInvitation[];
  audit: OperatorAuditEntry[];
}

/**
 * The type rejects an unknown role here but does not notice a missing one, whereas the
 * descriptions below must cover every role to compile. A new role has to be added to this list by
 * hand.
 */
export const platformRoles: readonly PlatformRole[] = ['platform_owner', 'catalog_editor', 'support', 'analyst'];

export const platformRoleDescriptions: Record<PlatformRole, string> = {
  platform_owner: '管理平台团队、卡商审核与目录发布',
  catalog_editor: '审核卡商阶段、核验证据并管理目录',
  support: '只读诊断卡商连接与平台运行状态',
  analyst: '只读查看聚合指标、目录与审核历史',
};
