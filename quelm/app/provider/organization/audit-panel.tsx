/*
 * Renders an organisation's audit entries as a card of rows, turning each entry's action code into
 * a Chinese title through a lookup table. It keeps no state and neither sorts nor filters, so rows
 * follow the order of the array it is given and the count in the chip is that array's length.
 */
import { SectionHeading } from '../../../kit/blocks.tsx';
import { RecordList, RecordRow } from '../../../kit/records.tsx';
import { type Labels, labelOf } from '../../../lib/labels.ts';
import type { OrganizationAuditEntry } from '../../../lib/organization.ts';

/**
 * The keys must match the action strings of the entries exactly, because labelOf looks titles up
 * by them. A new kind of action therefore needs its own key here to get a Chinese title.
 */
const organizationAuditLabels: Labels = {
  'organization.created': '建立组织边界',
  'organization.legacy_claimed': '完成旧项目安全迁移',
  'application.created': '创建卡商项目',
  'application.status_changed': '更新项目状态',
  'adapter.readiness_checked': '执行Adapter准备度检查',
  'adapter.mapping_published': '发布Adapter映射',
  'sandbox.connection_created': '创建沙盒连接',
  'sandbox.token_rotated': '轮换沙盒令牌',
  'credential.created': '生成API密钥',
  'credential.revoked': '撤销API密钥',
  'invitation.created': '生成成员邀请',
  'invitation.revoked': '撤销成员邀请',
  'invitation.accepted': '接受成员邀请',
  'membership.role_changed': '修改成员角色',
  'membership.removed': '移除组织成员',
  'production.requested': '提交生产上线申请',
  'production.approved': '批准生产上线',
  'production.rejected': '驳回生产上线',
  'production.cancelled': '撤销生产上线申请',
  'platform.application_status_changed': '平台更新项目状态',
  'card_product.created': '创建卡产品草稿',
  'card_product.submitted': '提交卡产品审核',
  'card_product.withdrawn': '撤回卡产品审核',
  'platform.card_product_status_changed': '平台更新卡产品发布状态',
};

/**
 * Needs a real array, since length and map are used unchecked. The page passes an empty one when
 * the portal has no audits, which reads "0 EVENTS".
 */
export function AuditPanel({ audits }: { audits: OrganizationAuditEntry[] }) {
  return (
    <section className="audit-panel card">
      <SectionHeading eyebrow="04 · IMMUTABLE CONTEXT" title={['不只记录结果。', '也记录责任。']}>
        <span className="chip plain">{`${audits.length} EVENTS`}</span>
      </SectionHeading>
      <RecordList empty="建立组织后，关键操作会出现在这里">
        {audits.map((entry) => (
          <RecordRow key={entry.id} mark="✓" title={labelOf(organizationAuditLabels, entry.action)}>
            <div className="spread">
              <small>{entry.actorEmail}</small>
              <code>{entry.targetType}</code>
            </div>
            <small>{entry.createdAt}</small>
          </RecordRow>
        ))}
      </RecordList>
    </section>
  );
}
