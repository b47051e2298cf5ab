/*
 * Opens the sheets through which a team leader confirms an announcement, moves an alert or task
 * on, or adjusts a goal. Each opener looks its item up in the loaded workspace and refuses if it
 * is not there, then builds a sheet whose confirm button reads the fields and calls
 * `runTeamMutation`. That posts the change, shows the success message and reloads the team data.
 * The wording of alerts and tasks lives in `Step` constants, while the openers supply the rows.
 */
import { html, type Markup } from '#runtime/markup.ts';
import { encodePart } from '#runtime/text.ts';
import { fieldValue } from '../../../shared/elements.ts';
import { fixedPercent } from '../../../shared/format.ts';
import { announcementCategoryLabels, labelOf } from '../../../shared/labels.ts';
import { asNumber, toStoredUnits } from '../../../shared/numbers.ts';
import type { TeamGoal } from '../../answers.ts';
import { own, type Payload, postForm, RequestFailure } from '../../api.ts';
import { loadTeamData } from '../../data/services.ts';
import { showEffects } from '../../frame/mutation.ts';
import { openSheet, type Sheet, sendFromSheet } from '../../frame/sheet.ts';
import { refuse, toast } from '../../frame/toast.ts';
import { rows, warning } from '../../kit/blocks.ts';
import { dateTime } from '../../kit/dates.ts';
import { field, textArea, textField } from '../../kit/fields.ts';
import { teamWorkspaceData } from '../../lookups.ts';
import { forecastName, GOAL_NAMES, goalsOf, goalUnit, teamStatusName } from './labels.ts';

/**
 * Shared by `noteField`, which draws the area, and `typedNote`, which reads it back. A sheet can
 * therefore hold one note only.
 */
const NOTE_ID = 'team-action-note';
const SHORTEST_NOTE = 4;
/**
 * More than wording: `typedNote` compares the hint with this constant to decide whether to check
 * the length, so a required note must use it and not a similar text.
 */
const REQUIRED = '必填';

interface Note {
  label: string;
  /** A note with the hint `REQUIRED` is checked for its length. */
  hint: string;
  placeholder: string;
  /**
   * Text the area starts with; the user may change or clear it.
   */
  preset?: string;
}

/** One move of an alert or a task to another status. */
interface Step extends Pick<Sheet, 'title' | 'confirm' | 'tone'> {
  /**
   * `note` and `success` are not part of a sheet. The openers take them out before spreading the
   * rest into `openSheet`.
   */
  note: Note;
  success: string;
}

/**
 * The hint is only a recommendation, so the note may be sent empty.
 */
const FOLLOW_ALERT: Step = {
  title: '开始跟进风险提醒',
  confirm: '确认跟进',
  tone: 'red',
  note: {
    label: '跟进记录',
    hint: '建议填写',
    placeholder: '填写当前跟进动作',
    preset: '已接收提醒，开始核对相关信息。',
  },
  success: '风险提醒已进入跟进',
};
/**
 * No preset here, so the conclusion has to be typed before it can pass the length check.
 */
const RESOLVE_ALERT: Step = {
  title: '提交风险处理结论',
  confirm: '确认解决',
  tone: 'green',
  note: { label: '处理结论', hint: REQUIRED, placeholder: '说明核验结果、凭证和后续安排' },
  success: '风险提醒已解决',
};
const START_TASK: Step = {
  title: '开始处理行动任务',
  confirm: '开始处理',
  tone: 'green',
  note: { label: '开始记录', hint: '选填', placeholder: '说明结果、证据或下一步', preset: '已开始处理并进入跟进。' },
  success: '行动任务已开始',
};
const COMPLETE_TASK: Step = {
  title: '提交任务处理结果',
  confirm: '确认完成',
  tone: 'green',
  note: { label: '处理结果', hint: REQUIRED, placeholder: '说明结果、证据或下一步' },
  success: '行动任务已完成',
};
const GOAL_REASON: Note = { label: '调整依据', hint: REQUIRED, placeholder: '说明业务变化、资源安排或风险依据' };

function noteField({ label, hint, placeholder, preset }: Note): Markup {
  return field({ label, hint, control: textArea({ id: NOTE_ID, rows: 3, maxlength: 500, placeholder }, preset) });
}

/**
 * A required note of three characters throws and one of four passes. Any other note is returned as
 * it is, even when empty.
 */
function typedNote({ label, hint }: Note): string {
  const note = fieldValue(NOTE_ID);
  if (hint === REQUIRED && note.length < SHORTEST_NOTE) throw new Error(`${label}至少需要 ${SHORTEST_NOTE} 个字符`);
  return note;
}

/** A team action changes nothing but the workspace, so nothing else is read again. */
async function runTeamMutation(path: string, fields: Payload, successMessage: string): Promise<void> {
  try {
    // A failure leaves through the catch, so the success message and the reload below run only
    // after the post has succeeded.
    await sendFromSheet(() => postForm(`/api/mobile/${path}`, own(fields)));
  } catch (error) {
    // The team routes give their reason in the API error payload, not in the envelope.
    throw error instanceof RequestFailure && error.response.message ? new Error(error.response.message) : error;
  }
  await showEffects(successMessage, { reload: loadTeamData });
}

export function openTeamAnnouncementAction(announcementNo: string) {
  // The workspace may not be loaded yet; the optional chaining then leads to the same refusal as
  // an unknown number.
  const announcement = teamWorkspaceData()?.announcements.find((item) => item.announcement_no === announcementNo);
  if (!announcement) return refuse('团队信息不存在或已超出当前网体');
  // An announcement already confirmed gets a toast instead of a sheet, so no second receipt is
  // sent from here.
  if (announcement.is_read) return toast('该团队信息已确认');
  openSheet({
    kicker: '团队信息回执',
    title: announcement.title,
    body: html`
      ${rows([
        ['信息类型', labelOf(announcementCategoryLabels, announcement.category)],
        ['发布人', announcement.published_by],
        ['目标网体', `${announcement.audience_name}团队`],
        ['当前回执', `${announcement.read_count}/${announcement.recipient_count}`],
      ])}
      <p class="message-text">${announcement.summary}</p>
      ${warning('确认后会记录当前团队身份和确认时间，不会代替其他负责人完成回执。')}`,
    confirm: '确认已阅',
    tone: 'green',
    onConfirm: () =>
      runTeamMutation(`team-announcements/${encodePart(announcementNo)}/read`, {}, '团队信息已确认并记录回执'),
  });
}

export function openTeamAlertAction(alertNo: string, status?: string) {
  const alert = teamWorkspaceData()?.alerts.find(({ alert_no }) => alert_no === alertNo);
  if (!alert) return refuse('风险提醒不存在或已超出当前网体');
  // Only 'RESOLVED' selects the closing step; any other status, or none, gets the wording for
  // following up.
  const { note, success, ...sheet } = status === 'RESOLVED' ? RESOLVE_ALERT : FOLLOW_ALERT;
  openSheet({
    ...sheet,
    kicker: '团队风险闭环',
    body: html`
      ${rows([
        ['风险事项', alert.title],
        ['涉及成员', alert.member_name],
        ['风险等级', alert.severity],
        ['当前状态', teamStatusName(alert.status)],
      ])}
      ${noteField(note)}
      ${warning('团队长只能记录和推动风险处置，不能在这里直接冻结、划转或扣减成员资金。')}`,
    // The note is read when the user confirms, not when the sheet opens. It is an argument of the
    // call, so a note that is too short throws before anything is posted.
    onConfirm: () =>
      runTeamMutation(`team-alerts/${encodePart(alertNo)}/status`, { status, note: typedNote(note) }, success),
  });
}

export function openTeamTaskAction(taskId: string, status?: string) {
  const task = teamWorkspaceData()?.actions.find(({ task_id }) => task_id === taskId);
  if (!task) return refuse('行动任务不存在或已超出当前网体');
  // As with alerts, one status picks the closing step and everything else the starting one.
  const { note, success, ...sheet } = status === 'COMPLETED' ? COMPLETE_TASK : START_TASK;
  openSheet({
    ...sheet,
    kicker: '团队行动闭环',
    body: html`
      ${rows([
        ['行动任务', task.title],
        ['负责人', task.owner_name],
        ['优先级', task.priority],
        ['截止时间', dateTime(task.due_at)],
      ])}
      ${noteField(note)}`,
    onConfirm: () =>
      runTeamMutation(`team-actions/${encodePart(taskId)}/status`, { status, note: typedNote(note) }, success),
  });
}

function saveGoal(goal: TeamGoal): Promise<void> {
  // The field holds the target in the unit shown to the user, and `toStoredUnits` takes it back to
  // the stored scale. Zero and negative targets are turned away before the reason is looked at.
  const target = asNumber(fieldValue('team-goal-target'));
  if (target <= 0) throw new Error('请输入有效目标');
  const change = { target_value: toStoredUnits(target, goalUnit(goal).scale), reason: typedNote(GOAL_REASON) };
  return runTeamMutation(`team-goals/${encodePart(goal.goal_id)}`, change, '经营目标已调整');
}

export function openTeamGoalEditor(goalId: string) {
  const workspace = teamWorkspaceData();
  const goal = workspace && goalsOf(workspace).find(({ goal_id }) => goal_id === goalId);
  if (!goal) return refuse('经营目标不存在或不可调整');
  const { name, scale, max, step } = goalUnit(goal);
  // The reverse of the conversion in `saveGoal`: with a scale of 100, a stored 5000 appears in the
  // field as 50. Both sides must take the scale from `goalUnit`, or saving an untouched target
  // would change it.
  const value = goal.target_value / scale;
  openSheet({
    kicker: '经营目标调整',
    title: `${GOAL_NAMES[goal.goal_type] ?? '经营'}目标`,
    body: html`
      ${rows([
        ['当前完成', fixedPercent(goal.progress)],
        ['预测状态', forecastName(goal)],
      ])}
      ${textField('新目标', name, { id: 'team-goal-target', type: 'number', min: 1, max, step, value })}
      ${noteField(GOAL_REASON)}
      ${warning('目标调整不会修改历史完成值；新目标会保留版本记录并重新计算预测进度。')}`,
    confirm: '保存目标',
    tone: 'green',
    // Hands over the goal found when the sheet was opened, so its id and scale match the figure
    // the user was shown.
    onConfirm: () => saveGoal(goal),
  });
}
