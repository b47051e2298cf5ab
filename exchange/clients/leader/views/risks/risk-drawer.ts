/*
 * Builds the drawer of a single risk alert and sends the status changes made in it. Opening finds
 * the alert in the current workspace and lays out its facts, linked tasks, status form and history
 * as one body. Each transition button carries the next status and the alert number in data
 * attributes. The update takes such a pair as arguments, reads the note from the drawer's own
 * field and leaves the request, the notice and the reopening to runCommand.
 */
import type { Markup, MarkupValue } from '#runtime/markup.ts';
import { fieldValue } from '../../../shared/elements.ts';
import { labelOf } from '../../../shared/labels.ts';
import { formatDateTime } from '../../format.ts';
import { showDrawer } from '../../frame/drawer.ts';
import { noteArea, type Transition, transitionButtons } from '../../kit/fields.ts';
import { badge, cells, codeBadge, listOr, listRow, toneOf } from '../../kit/pieces.ts';
import { hero, note, section, statusEntry, timeline } from '../../kit/sections.ts';
import { actionSourceLabels, actionStatusLabels, alertTypeLabels, riskLabels, riskStatusLabels } from '../../labels.ts';
import { runCommand } from '../../session/commands.ts';
import { workspace } from '../../state.ts';
import { actionDueLabel } from '../../wording.ts';
import type { ActionTask, RiskAlert } from '../../workspace.ts';

const RESOLVE: Transition = ['RESOLVED', '解决风险', 'primary'];

/**
 * Keyed by the alert's current status; each entry names the target status, the button's label and,
 * for resolving, its look. A RESOLVED alert offers only OPEN, so it has to be reopened before it
 * can be acknowledged again.
 */
const TRANSITIONS: Record<RiskAlert['status'], Transition[]> = {
  OPEN: [['ACKNOWLEDGED', '标记知悉'], RESOLVE],
  ACKNOWLEDGED: [['OPEN', '退回研判'], RESOLVE],
  RESOLVED: [['OPEN', '重新打开']],
};

function responsibilityCells(alert: RiskAlert): Markup {
  return cells([
    ['当前状态', codeBadge(riskStatusLabels, alert.status)],
    ['风险等级', riskLabels[alert.severity]],
    ['涉及成员', alert.member_name],
    ['成员角色', alert.member_role],
    ['首次发现', formatDateTime(alert.created_at)],
    ['最近更新', formatDateTime(alert.updated_at)],
  ]);
}

/**
 * The task id in `data-open-action` is what identifies the clicked row. For a task that is neither
 * completed nor overdue, the second line rounds days up: 2.3 days remaining reads "3 天后到期", and 1
 * or less reads "今日到期".
 */
function relatedTaskRow(task: ActionTask): Markup {
  return listRow({
    className: 'risk-related-row',
    data: { 'data-open-action': task.task_id },
    lead: badge(labelOf(actionSourceLabels, task.source_type), `source-chip ${toneOf(task.source_type)}`),
    title: task.title,
    lines: [`${task.owner_name} · ${actionDueLabel(task)}`],
    trail: codeBadge(actionStatusLabels, task.status),
  });
}

/**
 * The conclusion section is made only when `latest_note` has text. The count beside the linked
 * tasks is the record's `related_action_count`, not the length of the list drawn under it.
 */
function riskResolution(alert: RiskAlert): MarkupValue {
  const history = alert.history.map((event) => statusEntry(riskStatusLabels, event));
  return [
    hero({
      tone: toneOf(alert.severity),
      caption: labelOf(alertTypeLabels, alert.alert_type),
      tag: riskLabels[alert.severity],
      headline: alert.title,
      text: alert.description,
      foot: `${alert.alert_no} · ${alert.member_name} · ${alert.city}`,
    }),
    section('风险责任信息', responsibilityCells(alert)),
    alert.latest_note && section('最近处理结论', note(alert.latest_note)),
    section(
      '关联行动任务',
      listOr(alert.related_actions, relatedTaskRow, '尚未关联行动任务'),
      `${alert.related_action_count} 项`,
    ),
    section('更新处置状态', [
      noteArea({ id: 'risk-note', placeholder: '填写核验进展；解决或重新打开风险时必须填写处理结论' }),
      transitionButtons(TRANSITIONS[alert.status], (status) => ({
        'data-alert-status': status,
        'data-alert-no': alert.alert_no,
      })),
    ]),
    section('不可覆盖的处置历史', timeline(history, '暂无处置记录')),
  ];
}

/**
 * Does nothing when the workspace holds no alert of that number, so a stale number opens no empty
 * drawer.
 */
export function openRisk(alertNo: string): void {
  const alert = workspace().alerts.find(({ alert_no }) => alert_no === alertNo);
  if (alert) showDrawer({ eyebrow: 'RISK RESOLUTION', title: alert.title, body: riskResolution(alert) });
}

export function updateRiskStatus(alertNo: string, status: string, form: Element): Promise<void> {
  return runCommand('PATCH /api/team/alerts/:alertNo', {
    id: alertNo,
    form,
    body: { status, note: fieldValue('risk-note') },
    fallback: '风险状态更新失败',
    // Captures the number and not the record, so the alert is looked up again in whatever
    // workspace is held when the drawer reopens.
    reopen: () => openRisk(alertNo),
    notice: `风险已更新为${labelOf(riskStatusLabels, status)}`,
  });
}
