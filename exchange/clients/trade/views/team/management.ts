/*
 * Draws the management tab of the team page from one workspace answer: announcements, alerts,
 * tasks and a payout summary. renderTeamManagement cuts or filters each list first, maps what is
 * left to cards, and gives the cards to cardsOr along with an empty state. Nothing here reacts to
 * a tap or changes the workspace. The buttons carry the entry's identifier in data attributes, and
 * those of alerts and tasks also carry the status to move to.
 */
import { html, type Markup } from '#runtime/markup.ts';
import { fixedPercent } from '../../../shared/format.ts';
import { announcementCategoryLabels, priorityMark } from '../../../shared/labels.ts';
import type { TeamWorkspace } from '../../answers.ts';
import { cardsOr, emptyState, figures, mark, sectionHeading, statusChip } from '../../kit/blocks.ts';
import { dateTime } from '../../kit/dates.ts';
import { teamStatusName, teamTone } from './labels.ts';

/**
 * Limits the cards alone. The heading's unread count comes from information_center, so it can be
 * higher than the number of cards below it.
 */
const ANNOUNCEMENTS_SHOWN = 5;

/**
 * One code gives both the mark and its tone: HIGH is danger, MEDIUM is warning, and a code in
 * neither of teamTone's lists comes out healthy.
 */
const urgencyMark = (urgency: string) => mark(priorityMark(urgency), teamTone(urgency));

/**
 * Pinning adds a class and a chip but does not move the card; the order is that of the answer.
 * receipt_rate is shown as answered and not worked out from the two counts, so zero recipients
 * cause no division here.
 */
function announcementCard(announcement: TeamWorkspace['announcements'][number]): Markup {
  const { is_read, read_count, recipient_count, receipt_rate } = announcement;
  const isPinned = announcement.priority === 'PINNED';
  // The && expressions yield false when their condition fails, so this layout counts on html
  // leaving false out.
  return html`
    <article class="card team-card team-announcement ${isPinned && 'pinned'} ${is_read ? 'read' : 'unread'}">
      <header class="filter-chips">
        ${statusChip({ label: announcementCategoryLabels[announcement.category] ?? '信息', tone: 'active' })}
        ${isPinned && statusChip({ label: '置顶', tone: 'danger' })}
        ${statusChip(is_read ? { label: '已确认', tone: 'done' } : { label: '待确认', tone: 'pending' })}
      </header>
      <h3>${announcement.title}</h3>
      <p>${announcement.summary}</p>
      <footer class="card-footer">
        <small>
          ${announcement.published_by} · ${dateTime(announcement.published_at)}<br>
          负责人回执 ${read_count}/${recipient_count} · ${fixedPercent(receipt_rate)}
        </small>
        <button class="small-button" data-team-announcement="${announcement.announcement_no}" ${is_read && 'disabled'}>
          ${is_read ? '已确认' : '查看并确认'}
        </button>
      </footer>
    </article>`;
}

function alertCard(alert: TeamWorkspace['alerts'][number]): Markup {
  // The status is the one to move to, not the one the alert has now.
  const moveTo = (status: string, label: string) => html`
    <button class="small-button" data-team-alert="${alert.alert_no}" data-team-alert-status="${status}">${label}</button>`;
  // An OPEN alert offers both follow-up and conclusion; one in another status offers the
  // conclusion alone. An empty latest_note gives way to the alert number, so the line is not left
  // blank.
  return html`
    <article class="card team-card team-alert ${teamTone(alert.severity)}">
      <header class="list-row">
        ${urgencyMark(alert.severity)}
        <div><strong>${alert.title}</strong><small>${alert.member_name} · ${teamStatusName(alert.status)}</small></div>
      </header>
      <p>${alert.description}</p>
      <small>${alert.latest_note || alert.alert_no}</small>
      <footer class="actions">
        ${alert.status === 'OPEN' && moveTo('ACKNOWLEDGED', '开始跟进')}${moveTo('RESOLVED', '提交结论')}
      </footer>
    </article>`;
}

function taskCard(task: TeamWorkspace['actions'][number]): Markup {
  const [next, label] = task.status === 'TODO' ? ['IN_PROGRESS', '开始'] : ['COMPLETED', '完成'];
  return html`
    <article class="card list-row team-task">
      ${urgencyMark(task.priority)}
      <div>
        <strong>${task.title}</strong>
        <small>${task.owner_name} · ${dateTime(task.due_at)}</small>
        <p>${task.description}</p>
      </div>
      <button class="small-button" data-team-task="${task.task_id}" data-team-task-status="${next}">${label}</button>
    </article>`;
}

/**
 * The default lets an answer without rates draw no tiles. The scheme may be absent too: the
 * strategy is then taken from the compensation's plan, then from the fixed text, and the version
 * reads V0. An empty strategy label counts as missing because of the || chain.
 */
function payoutCard({ dividend_center: { scheme, compensation, rates = [] } }: TeamWorkspace): Markup {
  const strategy = scheme?.plan_config.strategy_label || compensation.plan_config?.strategy_label || '平衡增长';
  const tiles = rates.map(({ label, rate_percent }) => ({ label, value: fixedPercent(rate_percent, 2) }));
  return html`
    <section class="hero team-payout">
      <header class="list-row">
        <div><small>当前分账方案</small><h3>${strategy}</h3></div>
        <span class="market-pill">V${scheme?.scheme_version ?? 0}</span>
      </header>
      ${figures(tiles)}
      <p>级差按照上级比例减去下一层比例计算；范围外上级分红不会计入当前网体可见金额。</p>
      <a href="/apps/exchange/leader/">进入完整经营中心查看算法、试算与分账明细 ↗</a>
    </section>`;
}

export function renderTeamManagement(workspace: TeamWorkspace): Markup {
  const announcements = workspace.announcements.slice(0, ANNOUNCEMENTS_SHOWN).map(announcementCard);
  // The cards rely on this filter, since alertCard offers RESOLVED whatever the status is. The
  // headings use the lengths after filtering, so their counts agree with the cards drawn.
  const alerts = workspace.alerts.filter(({ status }) => status !== 'RESOLVED').map(alertCard);
  const tasks = workspace.actions.filter(({ status }) => status !== 'COMPLETED').map(taskCard);
  const { unread } = workspace.information_center;
  return html`
    ${sectionHeading('团队信息', '制度、活动、培训和通知集中确认', html`<b>${unread} 条待确认</b>`)}
    ${cardsOr(announcements, emptyState('讯', '当前暂无团队信息', '新的制度、活动和培训通知会显示在这里'))}
    ${sectionHeading('风险处置', '风险提示只用于经营跟进，不允许直接操作成员资金', html`<b>${alerts.length} 项</b>`)}
    ${cardsOr(alerts, emptyState('✓', '当前风险已处理', '没有待跟进的团队风险提醒'))}
    ${sectionHeading('行动任务', '把经营分析转为明确负责人和处理状态', html`<b>${tasks.length} 项</b>`)}
    ${cardsOr(tasks, emptyState('✓', '当前行动已完成', '暂无待处理团队任务'))}
    ${payoutCard(workspace)}`;
}
