/*
 * Puts the team page together: a hero with the score, the tab bar, the body of the chosen tab and
 * a notice. renderTeam asks the lookup for the workspace and falls back to an explanation when
 * there is none. The chosen tab lives in state.teamTab, which is read afresh on every draw and not
 * changed here.
 */
import { html, type Markup } from '#runtime/markup.ts';
import type { TeamWorkspace } from '../../answers.ts';
import { type Choice, emptyState, tabs } from '../../kit/blocks.ts';
import { riskTip, servicePage } from '../../kit/shell.ts';
import { teamWorkspaceData } from '../../lookups.ts';
import { state } from '../../state.ts';
import { renderTeamManagement } from './management.ts';
import { renderTeamOverview } from './overview.ts';
import { renderTeamPeople } from './people.ts';
import { renderTeamPerformance } from './performance.ts';

const TABS: Choice[] = [
  ['OVERVIEW', '概览'],
  ['PEOPLE', '组织'],
  ['PERFORMANCE', '分析'],
  ['MANAGEMENT', '管理'],
];
/**
 * The keys must match the codes in TABS and the values of state.teamTab; a tab without an entry
 * here would fail when its body is called.
 */
const TAB_BODIES = {
  OVERVIEW: renderTeamOverview,
  PEOPLE: renderTeamPeople,
  PERFORMANCE: renderTeamPerformance,
  MANAGEMENT: renderTeamManagement,
};

/**
 * Both limits belong to the better tone: 80 is healthy, 79 and 70 are warnings, 69 is danger.
 */
function scoreTone(score: number): string {
  if (score >= 80) return 'healthy';
  return score >= 70 ? 'warning' : 'danger';
}

function hero({ me, scope, overview, diagnostics }: TeamWorkspace): Markup {
  const { score } = diagnostics.overall;
  return html`
    <section class="hero list-row team-hero">
      <div>
        <small>${me.member_role || '团队负责人'}</small>
        <h2>${scope.member_name || '我的'}团队</h2>
        <p>${me.region} · ${overview.member_count} 人网体 · ${overview.max_network_level} 层深度</p>
      </div>
      <aside class="team-score ${scoreTone(score)}"><strong>${score}</strong><small>健康度</small></aside>
    </section>`;
}

function workspaceContent(workspace: TeamWorkspace): Markup {
  return html`
    ${hero(workspace)}
    ${tabs('data-team-tab', TABS, state.teamTab)}
    ${TAB_BODIES[state.teamTab](workspace)}
    ${riskTip('团队数据仅限本人及下级网体。风险处理、目标和方案调整都会保留记录；团队长不能直接划转或冻结成员资金。')}`;
}

/**
 * The server's message is used only when the answer says available is false. With no answer yet,
 * or an empty message, the standard text appears.
 */
function notLinked(): Markup {
  const answer = state.teamWorkspace;
  const reason = answer?.available === false && answer.message;
  return emptyState('组', '当前账户尚未关联团队身份', reason || '完成团队身份关联后，可查看本人及下级网体数据。');
}

export function renderTeam(): Markup {
  const workspace = teamWorkspaceData();
  return servicePage('我的团队', workspace ? workspaceContent(workspace) : notLinked(), 'profile');
}
