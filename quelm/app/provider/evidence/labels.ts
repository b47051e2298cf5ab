/*
 * Holds the display texts for evidence types and statuses; the Record types make the compiler
 * demand an entry for each member of either union.
 */
import type { EvidenceStatus, EvidenceType } from '../../../lib/evidence.ts';

export const evidenceTypeLabels: Record<EvidenceType, string> = {
  fees: '费率与限额',
  capability: '能力与覆盖',
  handoff: '用户交接',
};

export const evidenceTypeDetails: Record<EvidenceType, string> = {
  fees: '公开费率表、限额或正式条款',
  capability: '钱包、地区、场景或卡组织说明',
  handoff: '用户可访问的申请或产品入口',
};

export const evidenceStatusLabels: Record<EvidenceStatus, string> = {
  submitted: '等待核验',
  verified: '已核验',
  rejected: '未通过',
  withdrawn: '已撤回',
};
