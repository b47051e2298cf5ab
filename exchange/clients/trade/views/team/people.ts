/*
 * Draws the people tab: one figure per talent segment, then a card for each member in the order of
 * the answer. Both lists come straight from the workspace, with no filtering or paging, so the
 * heading's count equals the number of cards.
 */
import { html, type Markup, rowList } from '#runtime/markup.ts';
import { fixedPercent } from '../../../shared/format.ts';
import { labelOf } from '../../../shared/labels.ts';
import type { TeamWorkspace } from '../../answers.ts';
import { figures, sectionHeading, statusChip } from '../../kit/blocks.ts';
import { firstCharacter } from '../../kit/format.ts';
import { compactYuan, teamStatusName, teamTone } from './labels.ts';

/**
 * Keyed by the segment codes of people_insights; labelOf looks the captions up here.
 */
const SEGMENT_NAMES = { CORE: '核心', GROWTH: '成长', STABLE: '稳定', REACTIVATE: '唤醒', ATTENTION: '关注' };

/**
 * The chip names the role but takes its tone from the risk level, so a HIGH risk shows the
 * member's role in the danger tone.
 */
function memberCard(member: TeamWorkspace['members'][number]): Markup {
  // The fallback name serves the avatar's character alone; the name beside it is printed as
  // answered.
  return html`
    <article class="card list-row team-member">
      <i class="avatar" style="background:${member.avatar_color || '#315b72'}">${firstCharacter(member.member_name || '员')}</i>
      <div>
        <header>
          <strong>${member.member_name}</strong>
          ${statusChip({ label: member.member_role, tone: teamTone(member.risk_level) })}
        </header>
        <small>${member.region} · ${member.city} · ${teamStatusName(member.member_status)}</small>
        <small>${member.talent_reason || '当前经营状态等待分析'}</small>
      </div>
      <div class="trailing">
        <strong>${compactYuan(member.branch_turnover)}</strong><small>${member.branch_member_count} 人网体</small>
      </div>
    </article>`;
}

export function renderTeamPeople({ people_insights, members }: TeamWorkspace): Markup {
  const segments = people_insights.segments.map(({ segment, count, rate }) => ({
    label: labelOf(SEGMENT_NAMES, segment),
    value: count,
    note: fixedPercent(rate),
  }));
  return html`
    ${figures(segments, 'card overview')}
    ${sectionHeading('网体成员', '只能查看本人及下级网体，不展示范围外人员', html`<b>${members.length} 人</b>`)}
    <div class="card-list">${rowList(members.map(memberCard))}</div>`;
}
