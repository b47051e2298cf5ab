/**
 * Defines the permission names, the tenant roles that bundle them, and the checks that screens
 * use. The permission list is the root: the `Permission` type is derived from it, so a misspelt or
 * removed name in a role fails to compile. The role table then feeds the lookup map and the
 * labels. What a member may do is decided apart from that table, by the list of effective
 * permissions that arrives with the member.
 */
export const allAccessPermissions = [
  'access.members.view',
  'access.members.manage',
  'audit.security.view',
  'project.manage',
  'business.operations.manage',
  'model_policy.coverage.review',
  'model_policy.finance.review',
  'model_policy.compliance.review',
  'model_policy.shadow.run',
  'model_policy.reconciliation.review',
  'model_policy.rollout.authorize',
  'model_policy.rollout.control',
  'model_policy.rollout.execute',
  'model_policy.rollout.review',
  'plan.activate',
  'settlement.calculate',
  'wallet.rollout.post',
  'wallet.settlement.post',
  'channel.plan.manage',
  'channel.plan.finance.review',
  'channel.plan.compliance.review',
  'channel.partner.manage',
  'channel.authorization.approve',
  'channel.deal.register',
  'channel.deal.review',
  'channel.quote.approve',
  'channel.sale.record',
  'channel.sale.return',
  'channel.mdf.submit',
  'channel.mdf.review',
  'channel.mdf.verify',
  'channel.settlement.calculate',
  'merchant.plan.manage',
  'merchant.plan.finance.review',
  'merchant.plan.compliance.review',
  'merchant.region.approve',
  'merchant.bd.manage',
  'merchant.account.approve',
  'merchant.transaction.record',
  'merchant.transaction.risk.review',
  'merchant.transaction.refund',
  'merchant.points.redeem',
  'merchant.points.expire',
  'merchant.settlement.calculate',
  'finance.reconciliation.run',
] as const;

/**
 * Follows the list above through `as const`; without that the type would widen to `string` and
 * misspelt names would pass.
 */
export type Permission = (typeof allAccessPermissions)[number];

/**
 * `code` is what a membership stores in `roles`; `label` and `description` are display text.
 */
export interface RoleDefinition {
  code: string;
  label: string;
  description: string;
  permissions: readonly Permission[];
}

export type ProjectScope = 'ALL' | 'SELECTED';

export interface AccessUser {
  id: string;
  displayName: string;
  email: string;
  oidcSubject?: string;
}

export interface AccessMember {
  user: AccessUser;
  /**
   * Roles are plain strings, so a membership can carry a code that the role table does not know;
   * `roleLabel` allows for that. `can` reads neither the status nor the project scope, so a screen
   * that depends on them has to look at them itself.
   */
  membership: { id: string; status: string; roles: string[]; projectScope: ProjectScope; projectIds: string[] };
  /** The effective permissions, as the server computes them. */
  permissions: string[];
}

/**
 * `permission` is a plain string and not a `Permission`, so an event can hold a name that is
 * absent from the list above. `evidenceRefs` may be missing.
 */
export interface SecurityAuditEvent {
  id: string;
  createdAt: string;
  actorUserId: string;
  action: string;
  resourceType: string;
  resourceId: string;
  permission: string;
  requestId: string;
  evidenceRefs?: string[];
}

/**
 * The administrator refers to the whole permission list, so a new permission reaches that role
 * without an edit here, while other roles need it added by hand. Every role includes
 * `access.members.view`. The steps of one process are spread over several roles: MDF requests are
 * submitted by `CHANNEL_OPERATOR`, reviewed by `CHANNEL_FINANCE` and verified by
 * `CHANNEL_REVIEWER`, and `ROLLOUT_OPERATOR` calculates settlements that `WALLET_POSTER` posts.
 * Adding a permission to a role can undo such a split, so check who holds the neighbouring steps
 * first.
 */
export const tenantRoleDefinitions: readonly RoleDefinition[] = [
  {
    code: 'TENANT_ADMIN',
    label: '租户管理员',
    description: '管理租户成员、角色和全部业务权限。',
    permissions: allAccessPermissions,
  },
  {
    code: 'GOVERNANCE_OPERATOR',
    label: '制度运营',
    description: '维护通用业务数据、运行影子结算并激活已通过双审的制度，但不能审批或发布钱包。',
    permissions: ['access.members.view', 'business.operations.manage', 'model_policy.shadow.run', 'plan.activate'],
  },
  {
    code: 'COVERAGE_REVIEWER',
    label: '算子验收',
    description: '独立验收制度专属算子的覆盖完整性。',
    permissions: ['access.members.view', 'model_policy.coverage.review'],
  },
  {
    code: 'FINANCE_REVIEWER',
    label: '财务审批',
    description: '执行制度财务审批。',
    permissions: ['access.members.view', 'model_policy.finance.review'],
  },
  {
    code: 'COMPLIANCE_REVIEWER',
    label: '合规审批',
    description: '执行制度合规审批。',
    permissions: [
      'access.members.view',
      'model_policy.compliance.review',
      'channel.plan.compliance.review',
      'merchant.plan.compliance.review',
    ],
  },
  {
    code: 'RECONCILIATION_REVIEWER',
    label: '影子对账',
    description: '独立复核候选制度和基准制度的差异。',
    permissions: ['access.members.view', 'model_policy.reconciliation.review'],
  },
  {
    code: 'ROLLOUT_AUTHORIZER',
    label: '放量授权',
    description: '冻结流量、敞口和时间窗。',
    permissions: ['access.members.view', 'model_policy.rollout.authorize'],
  },
  {
    code: 'RISK_CONTROLLER',
    label: '风险控制',
    description: '暂停、恢复或永久终止灰度授权。',
    permissions: ['access.members.view', 'model_policy.rollout.control'],
  },
  {
    code: 'ROLLOUT_OPERATOR',
    label: '灰度执行',
    description: '运行稳定分桶、双重结算重放和受控结算计算。',
    permissions: ['access.members.view', 'model_policy.rollout.execute', 'settlement.calculate'],
  },
  {
    code: 'PAYOUT_REVIEWER',
    label: '放款复核',
    description: '独立复核灰度草稿和风险敞口。',
    permissions: ['access.members.view', 'model_policy.rollout.review'],
  },
  {
    code: 'WALLET_POSTER',
    label: '钱包发布',
    description: '将已批准结算发布为钱包双分录。',
    permissions: ['access.members.view', 'wallet.rollout.post', 'wallet.settlement.post'],
  },
  {
    code: 'AUDITOR',
    label: '安全审计',
    description: '只读查看成员、权限和安全审计事件。',
    permissions: ['access.members.view', 'audit.security.view'],
  },
  {
    code: 'CHANNEL_OPERATOR',
    label: '渠道运营',
    description: '维护渠道伙伴、报备项目、终端销售和 MDF 申请。',
    permissions: [
      'access.members.view',
      'business.operations.manage',
      'channel.plan.manage',
      'channel.partner.manage',
      'channel.deal.register',
      'channel.sale.record',
      'channel.mdf.submit',
    ],
  },
  {
    code: 'CHANNEL_REVIEWER',
    label: '渠道审核',
    description: '独立审核区域授权、项目保护、项目价格、退货和 MDF 执行证据。',
    permissions: [
      'access.members.view',
      'channel.authorization.approve',
      'channel.deal.review',
      'channel.quote.approve',
      'channel.sale.return',
      'channel.mdf.verify',
    ],
  },
  {
    code: 'CHANNEL_FINANCE',
    label: '渠道财务',
    description: '审核渠道制度和 MDF 预算并运行渠道返利结算。',
    permissions: [
      'access.members.view',
      'channel.plan.finance.review',
      'channel.mdf.review',
      'channel.settlement.calculate',
    ],
  },
  {
    code: 'MERCHANT_OPERATOR',
    label: '商户运营',
    description: '维护商户积分制度、BD、真实交易与消费积分核销。',
    permissions: [
      'access.members.view',
      'business.operations.manage',
      'merchant.plan.manage',
      'merchant.bd.manage',
      'merchant.transaction.record',
      'merchant.points.redeem',
    ],
  },
  {
    code: 'MERCHANT_RISK',
    label: '商户风控',
    description: '独立审批区域与商户准入，处理风险交易、退款和积分到期批次。',
    permissions: [
      'access.members.view',
      'business.operations.manage',
      'merchant.region.approve',
      'merchant.account.approve',
      'merchant.transaction.risk.review',
      'merchant.transaction.refund',
      'merchant.points.expire',
    ],
  },
  {
    code: 'MERCHANT_FINANCE',
    label: '商户财务',
    description: '审核商户积分制度并运行区域、BD 和商户应付结算。',
    permissions: ['access.members.view', 'merchant.plan.finance.review', 'merchant.settlement.calculate'],
  },
  {
    code: 'FINANCE_RECONCILIATION',
    label: '财务对账',
    description: '独立运行跨账本财务一致性检查，不能计算或发布收益。',
    permissions: ['access.members.view', 'finance.reconciliation.run'],
  },
];

/**
 * Codes must stay unique: a repeated one would keep its last permissions here, whereas `roleLabel`
 * would find its first label. An unknown code yields undefined. The arrays are the ones in the
 * table, not copies.
 */
export const permissionsByRole: ReadonlyMap<string, readonly Permission[]> = new Map(
  tenantRoleDefinitions.map((role) => [role.code, role.permissions]),
);

/**
 * An unknown code is shown as it is, so a role added on the server still has something to display:
 * `AUDITOR` gives 安全审计, while an unlisted `GUEST` gives `GUEST`.
 */
export function roleLabel(code: string): string {
  return tenantRoleDefinitions.find((role) => role.code === code)?.label ?? code;
}

/** Screens ask the server's list of permissions and never derive one from a role. */
export function can(member: AccessMember | undefined, permission: Permission): boolean {
  // Denies by default: a member not yet loaded, or one without a permission list, gets false.
  // Names are compared whole, so `channel.plan.manage` does not imply
  // `channel.plan.finance.review`. A `TENANT_ADMIN` whose list is empty is refused as well, since
  // the role itself is not consulted.
  return member?.permissions?.includes(permission) ?? false;
}
