/*
 * Builds the fixed list of roles from which permissions are derived and which new members are
 * checked against. The duties come first, and the administrator is then computed from them, so a
 * permission added to a duty reaches the administrator without a second edit. The codes are the
 * link to memberships: renaming one here leaves members who hold the old code without its
 * permissions.
 */
import type { Permission, RoleDefinition } from '#business-model/domain/access-control.ts';

/** Each role combines the right to see the members with the permissions of one duty. */
function duty(code: string, label: string, description: string, permissions: Permission[]): RoleDefinition {
  // The shared permission is added here, so the duties below list only what is particular to them.
  return { code, label, description, permissions: ['access.members.view', ...permissions] };
}

/**
 * The steps of one process are split over several duties: authorizing, controlling, executing and
 * reviewing a rollout are four roles. Putting two of them into one duty would let a single role
 * holder do both. A permission may still recur, as 'business.operations.manage' does in four
 * duties.
 */
const duties = [
  duty(
    'GOVERNANCE_OPERATOR',
    '制度运营',
    '维护通用业务数据、运行影子结算并激活已通过双审的制度，但不能审批或发布钱包。',
    ['business.operations.manage', 'model_policy.shadow.run', 'plan.activate'],
  ),
  duty('COVERAGE_REVIEWER', '算子验收', '独立验收制度专属算子的覆盖完整性。', ['model_policy.coverage.review']),
  duty('FINANCE_REVIEWER', '财务审批', '执行制度财务审批。', ['model_policy.finance.review']),
  duty('COMPLIANCE_REVIEWER', '合规审批', '执行制度合规审批。', [
    'model_policy.compliance.review',
    'channel.plan.compliance.review',
    'merchant.plan.compliance.review',
  ]),
  duty('RECONCILIATION_REVIEWER', '影子对账', '独立复核候选制度和基准制度的差异。', [
    'model_policy.reconciliation.review',
  ]),
  duty('ROLLOUT_AUTHORIZER', '放量授权', '冻结流量、敞口和时间窗。', ['model_policy.rollout.authorize']),
  duty('RISK_CONTROLLER', '风险控制', '暂停、恢复或永久终止灰度授权。', ['model_policy.rollout.control']),
  duty('ROLLOUT_OPERATOR', '灰度执行', '运行稳定分桶、双重结算重放和受控结算计算。', [
    'model_policy.rollout.execute',
    'settlement.calculate',
  ]),
  duty('PAYOUT_REVIEWER', '放款复核', '独立复核灰度草稿和风险敞口。', ['model_policy.rollout.review']),
  duty('WALLET_POSTER', '钱包发布', '将已批准结算发布为钱包双分录。', [
    'wallet.rollout.post',
    'wallet.settlement.post',
  ]),
  duty('AUDITOR', '安全审计', '只读查看成员、权限和安全审计事件。', ['audit.security.view']),
  duty('CHANNEL_OPERATOR', '渠道运营', '维护渠道伙伴、报备项目、终端销售和 MDF 申请。', [
    'business.operations.manage',
    'channel.plan.manage',
    'channel.partner.manage',
    'channel.deal.register',
    'channel.sale.record',
    'channel.mdf.submit',
  ]),
  duty('CHANNEL_REVIEWER', '渠道审核', '独立审核区域授权、项目保护、项目价格、退货和 MDF 执行证据。', [
    'channel.authorization.approve',
    'channel.deal.review',
    'channel.quote.approve',
    'channel.sale.return',
    'channel.mdf.verify',
  ]),
  duty('CHANNEL_FINANCE', '渠道财务', '审核渠道制度和 MDF 预算并运行渠道返利结算。', [
    'channel.plan.finance.review',
    'channel.mdf.review',
    'channel.settlement.calculate',
  ]),
  duty('MERCHANT_OPERATOR', '商户运营', '维护商户积分制度、BD、真实交易与消费积分核销。', [
    'business.operations.manage',
    'merchant.plan.manage',
    'merchant.bd.manage',
    'merchant.transaction.record',
    'merchant.points.redeem',
  ]),
  duty('MERCHANT_RISK', '商户风控', '独立审批区域与商户准入，处理风险交易、退款和积分到期批次。', [
    'business.operations.manage',
    'merchant.region.approve',
    'merchant.account.approve',
    'merchant.transaction.risk.review',
    'merchant.transaction.refund',
    'merchant.points.expire',
  ]),
  duty('MERCHANT_FINANCE', '商户财务', '审核商户积分制度并运行区域、BD 和商户应付结算。', [
    'merchant.plan.finance.review',
    'merchant.settlement.calculate',
  ]),
  duty('FINANCE_RECONCILIATION', '财务对账', '独立运行跨账本财务一致性检查，不能计算或发布收益。', [
    'finance.reconciliation.run',
  ]),
];

/**
 * Has to follow `duties`, which it reads while the module loads. The set collapses repeats such as
 * 'access.members.view', which each duty brings along. The two permissions named before it occur
 * in no duty and would appear twice if one were given them.
 */
const administrator: RoleDefinition = {
  code: 'TENANT_ADMIN',
  label: '租户管理员',
  description: '管理租户成员、角色和全部业务权限。',
  permissions: ['access.members.manage', 'project.manage', ...new Set(duties.flatMap((role) => role.permissions))],
};

export const roleDefinitions = [administrator, ...duties];
