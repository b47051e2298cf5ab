/** How a move is shown: as a preview, in its confirmation, and afterwards in the history. */

import { html, type Markup, type MarkupValue } from '#runtime/markup.ts';
import type { NetworkAdjustmentPreview, NetworkChangeRecord } from '../../../../backend/team/admin/adjustment.ts';
import { draw, setText } from '../../../shared/elements.ts';
import { number } from '../../../shared/format.ts';
import { type Labels, labelOf } from '../../../shared/labels.ts';
import { figureTiles, longText, twoLines } from '../../../shared/pieces.ts';
import type { ConfirmationRequest } from '../../frame/confirmation.ts';
import { dateTime } from '../../frame/format.ts';
import { finding, placeholder, teamAdminPill } from './pieces.ts';

const TEAM_NETWORK_RISK_NAMES: Labels = { LOW: '低风险', MEDIUM: '需关注', HIGH: '高风险', BLOCKED: '已阻止' };

const levelShift = (move: { old_level: number; new_level: number }) => `L${move.old_level} → L${move.new_level}`;

function payoutEffect({ payout_impact }: NetworkAdjustmentPreview): string {
  if (!payout_impact) return '无活动方案';
  const delta = Number(payout_impact.payout_delta);
  return `${delta < 0 ? '' : '+'}¥${delta.toFixed(2)}`;
}

function impactTiles(preview: NetworkAdjustmentPreview): MarkupValue {
  const { change, dependency } = preview;
  return figureTiles([
    ['随分支迁移', `${number(change.subtree_member_count)} 人`],
    ['层级变化', levelShift(change)],
    ['网体深度', `${change.depth_before} → ${change.depth_after} 层`],
    ['责任事项', `${number(dependency.reassignment_count)} 项`],
    ['待处理风险', `${number(dependency.open_alert_count)} 项`],
    ['分账影响', payoutEffect(preview)],
  ]);
}

export function movePreviewCard(preview: NetworkAdjustmentPreview | undefined): Markup {
  if (!preview) {
    const checks = '系统将检查组织循环、跨根迁移、层级深度、风险事项、负责人权限、未完成任务及本期分账变化。';
    return placeholder('先选择成员和新上级', checks, '析');
  }

  const { change, risk_level } = preview;
  const verdict = preview.can_execute ? '试算完成' : '方案已被系统阻止';
  const risks = preview.risks.map((risk) =>
    finding(risk.severity, risk.title, risk.message, `建议：${risk.suggestion}`),
  );
  const steps = preview.guidance.map(
    ({ step, title, description }) =>
      html`<div class="team-step"><i>${step}</i><div>${twoLines(title, description)}</div></div>`,
  );
  return html`
    <div class="move-verdict ${risk_level.toLowerCase()}">
      <div>${twoLines(verdict, `结构版本 ${preview.hierarchy_version || '—'}`)}</div>
      <b>${labelOf(TEAM_NETWORK_RISK_NAMES, risk_level)}</b>
    </div>
    <div class="move-route">
      <div><small>当前直属上级</small><strong>${change.old_parent_name}</strong></div>
      <span>→</span>
      <div><small>建议新上级</small><strong>${change.new_parent_name}</strong></div>
    </div>
    <div class="figure-tiles">${impactTiles(preview)}</div>
    <section class="stack"><h4>风险提示与系统建议</h4>${risks}</section>
    <section class="stack"><h4>推荐操作顺序</h4>${steps}</section>`;
}

export function moveConfirmation({ change, dependency, risk_level }: NetworkAdjustmentPreview): ConfirmationRequest {
  const reassigned = number(dependency.reassignment_count);
  return {
    kicker: 'NETWORK RESTRUCTURE',
    title: '确认执行网体归属调整',
    summary: `${change.member_name}及其下级将从${change.old_parent_name}调整至${change.new_parent_name}。`,
    objects: [
      ['调整分支', `${change.member_name} · ${number(change.subtree_member_count)} 人`],
      ['直属关系', `${change.old_parent_name} → ${change.new_parent_name}`],
      ['层级变化', levelShift(change)],
      ['风险等级', labelOf(TEAM_NETWORK_RISK_NAMES, risk_level)],
    ],
    impact: `系统会重算层级，把 ${reassigned} 项未完成事项迁入新网体可见范围，并保留完整调整审计；资金余额和账本不会改变。`,
    tone: risk_level === 'HIGH' ? 'high-risk' : 'standard',
    confirmLabel: '执行网体调整',
  };
}

function historyRow(change: NetworkChangeRecord): Markup {
  const size = `${change.change_no} · ${number(change.subtree_member_count)} 人随分支迁移`;
  const effect = `${levelShift(change)} · 重置 ${number(change.reassigned_record_count)} 项责任范围`;
  return html`<div class="move-record">
    <div>${twoLines(`${change.member_name} · ${change.member_role}`, size)}</div>
    <div>${twoLines(`${change.old_parent_name} → ${change.new_parent_name}`, effect)}</div>
    <div class="move-reason">${teamAdminPill(change.risk_level)}${longText(change.reason)}</div>
    <div>${twoLines(change.changed_by, dateTime(change.changed_at))}</div>
  </div>`;
}

export function renderTeamNetworkHistory(changes: readonly NetworkChangeRecord[]): void {
  const isEmpty = changes.length === 0;
  const promise = '首次调整完成后，这里会保留原上级、新上级、影响范围、依据和操作者。';
  setText('team-admin-network-history-count', isEmpty ? '尚无调整' : `最近 ${changes.length} 条`);
  draw(
    'team-admin-network-history',
    isEmpty ? placeholder('当前范围尚无网体调整', promise, '✓') : changes.map(historyRow),
  );
}
