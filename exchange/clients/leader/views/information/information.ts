/*
 * Draws the information view: the month-end forecast, the goal cards, the branch targets, the
 * announcements and the activity timeline. renderInformation fills all of these from the
 * workspace, while chooseActivityFilter redraws the timeline alone. The chosen filter lives in the
 * shared state, so a later full render still applies it. Goal cards and announcement rows carry
 * their ids as data attributes; no click handler is attached here.
 */
import { html, type Markup } from '#runtime/markup.ts';
import { draw, setTexts } from '../../../shared/elements.ts';
import { twoDigits } from '../../../shared/format.ts';
import { announcementCategoryLabels, labelOf } from '../../../shared/labels.ts';
import { bar, twoLines } from '../../../shared/pieces.ts';
import { compactYuan, formatDate, formatDateTime, signedYuan } from '../../format.ts';
import { passesChoice } from '../../kit/controls.ts';
import {
  badge,
  codeBadge,
  eyebrow,
  listOr,
  listRow,
  mark,
  person,
  ring,
  type SummaryCard,
  signTone,
  splitLine,
  summaryCard,
  toned,
  toneOf,
} from '../../kit/pieces.ts';
import { eventSymbols, forecastStatusLabels, goalLabels } from '../../labels.ts';
import { state, workspace } from '../../state.ts';
import { goalDisplay, readStateLabel, requiredDailyLabel } from '../../wording.ts';
import type { Activity, Announcement, BranchTarget, Goal } from '../../workspace.ts';

/**
 * The limit is applied after filtering, so a narrow filter can still fill the list with 14
 * matching entries, however far apart they are in the full list.
 */
const ACTIVITIES_SHOWN = 14;

/** The filter values that stand for several event types; any other names one type. */
const ACTIVITY_GROUPS: Partial<Record<string, Activity['event_type'][]>> = {
  FUND: ['FUND_IN', 'FUND_OUT'],
  MEMBER: ['JOIN', 'ACTIVE', 'KYC', 'TEAM_UPDATE'],
};

/**
 * Goal and branch amounts are held in fen, 100 to the yuan, while compactYuan expects yuan:
 * 1,234,500 fen is passed on as 12,345. Activity amounts do not go through this helper and are
 * passed to compactYuan undivided.
 */
const compactFen = (fen: number) => compactYuan(fen / 100);

/**
 * The ring is filled by the expected progress, the share of the month already gone, and not by the
 * results achieved. Its centre shows the days elapsed out of the days in the period.
 */
function forecastHero(): Markup {
  const forecast = workspace().goal_forecast;
  const { expected_progress, days_remaining } = forecast;
  const tiles: SummaryCard[] = [
    { label: '预计达标', value: forecast.on_track_count, unit: '项', note: '保持当前节奏' },
    { label: '存在风险', value: forecast.at_risk_count, unit: '项', note: '需要加速推进', tone: 'risk' },
    { label: '预计偏离', value: forecast.off_track_count, unit: '项', note: '优先调整行动', tone: 'off' },
    { label: '剩余周期', value: days_remaining, unit: '天', note: `截至 ${formatDate(forecast.as_of_date)}` },
  ];
  // The tiles are mapped through an arrow function so that summaryCard receives the tile alone.
  // Passing summaryCard straight to map would also hand it the index as a second argument.
  return html`${ring(expected_progress, forecast.days_elapsed, `/${forecast.period_days} 天`, '--forecast-period')}
    <div>
      ${eyebrow('MONTH-END FORECAST')}
      <h3>${forecast.period_label} 月末经营预测</h3>
      <p>当前自然月已过 ${expected_progress}%，剩余 ${days_remaining} 天。预测按当前月累计节奏线性外推，仅用于经营安排。</p>
    </div>
    <div class="metric-grid">${tiles.map((tile) => summaryCard(tile))}</div>`;
}

/** A progress bar, with a marker where an even pace would have brought it by today. */
function paceBar(progress: number): Markup {
  // The marker position is the same for goals and branches, since it comes from the shared
  // forecast. Fill and marker both stop at 100 so that they stay inside the bar: a progress of 130
  // draws a full bar, while the text beside it still says 130%.
  const expected = workspace().goal_forecast.expected_progress;
  return html`<div class="bar pace-bar">
    <i style="width:${Math.min(progress, 100)}%"></i><b style="left:${Math.min(expected, 100)}%"></b>
  </div>`;
}

/**
 * The index comes from the map call in renderInformation and starts at 0, so one is added before
 * it is padded: the first card is numbered 01.
 */
function goalCard(goal: Goal, index: number): Markup {
  const show = (value: number) => goalDisplay(goal, value);
  const name = `${labelOf(goalLabels, goal.goal_type)} · ${goal.period_label}`;
  const pace = `当前 ${goal.progress}% · 应达 ${workspace().goal_forecast.expected_progress}%`;
  return html`<button type="button" class="tile goal-card forecast-${toneOf(goal.forecast_status)}"
      data-goal-id="${goal.goal_id}" data-index="${twoDigits(index + 1)}">
    ${splitLine(name, codeBadge(forecastStatusLabels, goal.forecast_status))}
    <strong class="tile-figure">${show(goal.current_value)}</strong>
    <p>目标 ${show(goal.target_value)} · 月末预测 ${show(goal.projected_value)}</p>
    ${paceBar(goal.progress)}
    ${splitLine(pace, `${requiredDailyLabel(goal)} ${show(goal.required_daily)}`)}
    <small class="tile-hint">${goal.version_count} 个版本 · 查看调整</small>
  </button>`;
}

function branchTargetRow(branch: BranchTarget): Markup {
  const facts = `${branch.region} ${branch.city} · ${branch.member_count} 人 · 活跃率 ${branch.active_rate}%`;
  // The variance is in fen, so compactFen is passed along as the formatter. The tone needs just
  // the sign, which is the same in either unit. A variance of -250,000 is formatted as an amount
  // of 2,500 yuan with a negative tone.
  const variance = toned(signedYuan(branch.variance, compactFen), signTone(branch.variance));
  return html`<article class="tile branch-target-row ${toneOf(branch.forecast_status)}">
    ${person(branch, facts, `${branch.member_name}网体`)}
    ${splitLine(`目标 ${compactFen(branch.target_value)}`, `${branch.progress}%`)}
    ${paceBar(branch.progress)}
    <small>当前 ${compactFen(branch.current_value)} · 分配 ${branch.allocation_rate}%</small>
    <div class="detail-grid">
      <div><span>月末预测</span>${twoLines(compactFen(branch.projected_value), variance)}</div>
      <div><span>剩余日均</span>${twoLines(compactFen(branch.required_daily), `实际贡献 ${branch.actual_share}%`)}</div>
    </div>
    ${codeBadge(forecastStatusLabels, branch.forecast_status)}
  </article>`;
}

/**
 * Being pinned takes precedence in the leading mark, which then no longer tells whether the row
 * was read. The class and the badge at the end of the row still carry the read state, so neither
 * fact is lost.
 */
function announcementRow(announcement: Announcement): Markup {
  const { is_read, category, published_at, audience_name, is_inherited, read_count, recipient_count } = announcement;
  const isPinned = announcement.priority === 'PINNED';
  const readTone = is_read ? 'read' : 'unread';
  const readSymbol = is_read ? '✓' : '讯';
  return listRow({
    className: `announcement-row ${readTone}${isPinned ? ' pinned' : ''}`,
    data: { 'data-announcement-no': announcement.announcement_no },
    lead: mark(isPinned ? '置' : readSymbol),
    title: [announcement.title, isPinned && badge('置顶', 'pinned')],
    trail: badge(readStateLabel(announcement), readTone),
    foot: html`<p>${announcement.summary}</p>
      ${splitLine(
        `${labelOf(announcementCategoryLabels, category)} · ${formatDateTime(published_at)}`,
        `${audience_name}网体${is_inherited ? ' · 上级下发' : ''}`,
      )}
      ${bar(announcement.receipt_rate, 'success')}
      <small>负责人回执 ${read_count}/${recipient_count}</small>`,
  });
}

function activityMatches({ event_type }: Activity): boolean {
  // For a group filter, includes gives true or false, and ?? keeps both, so a JOIN event under
  // FUND is rejected at once. The lookup is undefined when the filter names no group, as with KYC,
  // and passesChoice then decides. Using || here would send the rejected events on to passesChoice
  // as well.
  return ACTIVITY_GROUPS[state.activityFilter]?.includes(event_type) ?? passesChoice(state.activityFilter, event_type);
}

function activityRow(activity: Activity): Markup {
  // The sign is chosen by the event type and not read from the amount: FUND_OUT gets a minus, and
  // other types get a plus. It appears only when has_amount is set.
  const sign = activity.event_type === 'FUND_OUT' ? '−' : '+';
  return listRow({
    className: `activity-row ${toneOf(activity.event_type)}`,
    lead: mark(eventSymbols[activity.event_type]),
    title: activity.title,
    lines: [activity.description, `${activity.member_name} · ${activity.member_role} · ${activity.city}`],
    trail: html`${activity.has_amount && html`<strong>${sign}${compactYuan(activity.amount)}</strong>`}
      <small>${formatDateTime(activity.created_at)}</small>`,
  });
}

function renderActivityTimeline(): void {
  // Neither filter nor slice changes the order, so the workspace must list activities newest first
  // for these to be the newest.
  const newest = workspace().activities.filter(activityMatches).slice(0, ACTIVITIES_SHOWN);
  draw('activity-timeline', listOr(newest, activityRow, '当前分类下暂无网体动态'));
}

export function chooseActivityFilter(filter: string): void {
  // The filter has to be stored before the redraw, because activityMatches reads it from the
  // state.
  state.activityFilter = filter;
  renderActivityTimeline();
}

/**
 * The branch and announcement lists have a message for the empty case. The goal board has none, so
 * without goals it is drawn from an empty array.
 */
export function renderInformation(): void {
  const { information_center: center, goals, goal_forecast, announcements } = workspace();
  const branches = goal_forecast.branch_targets;
  setTexts({
    'info-summary-chip': `${center.unread} 条未读 · ${center.in_scope} 条当前网体`,
    'branch-target-count': branches.length > 0 ? `${branches.length} 个直属分支 · 低预测优先` : '当前范围无直属分支',
    'announcement-count': `${center.total} 条 · 回执 ${center.receipt_rate}%`,
  });
  draw('goal-forecast-hero', forecastHero());
  draw('goal-board', goals.map(goalCard));
  draw('branch-target-list', listOr(branches, branchTargetRow, '当前网体没有可拆解的直属分支目标'));
  draw('announcement-list', listOr(announcements, announcementRow, '当前网体暂无团队公告'));
  renderActivityTimeline();
}
