/*
 * Opens the drawer for one goal, showing its forecast, branch split and version history, and lets
 * the target be changed. The target is stored in one unit and typed in another: goalInputConfig
 * divides it for the input, and updateGoalTarget converts the typed value back before sending it.
 * Both take the factor from GOAL_INPUTS, so the two directions stay in agreement. After a change,
 * the drawer is rebuilt through openGoal from the workspace.
 */
import { html, type Markup, type MarkupValue } from '#runtime/markup.ts';
import { fieldValue } from '../../../shared/elements.ts';
import { onSubmit } from '../../../shared/events.ts';
import { labelOf } from '../../../shared/labels.ts';
import { toStoredUnits } from '../../../shared/numbers.ts';
import { showDrawer } from '../../frame/drawer.ts';
import { drawerForm, inputField, noteField } from '../../kit/fields.ts';
import { cells, listRow, toneOf } from '../../kit/pieces.ts';
import { hero, section, type TimelineEntry, timeline } from '../../kit/sections.ts';
import { forecastStatusLabels, goalLabels } from '../../labels.ts';
import { runCommand } from '../../session/commands.ts';
import { workspace } from '../../state.ts';
import { goalDisplay, requiredDailyLabel } from '../../wording.ts';
import type { Goal } from '../../workspace.ts';

/**
 * The maximum is in yuan, the typed unit. At 100 stored units per yuan it comes to
 * 1,000,000,000,000, still well within the integers a JavaScript number holds exactly.
 */
const MONEY_INPUT = { unit: '元', storedPerUnit: 100, max: 10_000_000_000, step: 100 };

/** A target is typed in a larger unit than the one it is stored in. */
const GOAL_INPUTS = {
  TURNOVER: MONEY_INPUT,
  COMMISSION: MONEY_INPUT,
  ACTIVE_RATE: { unit: '%', storedPerUnit: 100, max: 100, step: 0.1 },
  NEW_MEMBER: { unit: '人', storedPerUnit: 1, max: 1000, step: 1 },
};

/**
 * Turns the stored target into the starting value of the input: 5,000,000 for TURNOVER becomes
 * 50,000, 6,550 for ACTIVE_RATE becomes 65.5, and 12 for NEW_MEMBER stays 12. storedPerUnit is
 * split off so that it does not end up among the input's attributes.
 */
function goalInputConfig(goal: Goal) {
  const { storedPerUnit, ...input } = GOAL_INPUTS[goal.goal_type];
  return { value: goal.target_value / storedPerUnit, min: 1, ...input };
}

function goalHero(goal: Goal): Markup {
  // goalDisplay is given stored values as they are. Dividing them first, as the form does, would
  // change the amounts shown.
  const outlook = `当前完成 ${goalDisplay(goal, goal.current_value)}，月末预测 ${goalDisplay(goal, goal.projected_value)}`;
  return hero({
    tone: toneOf(goal.forecast_status),
    caption: `${goal.period_label} 自然月目标`,
    tag: forecastStatusLabels[goal.forecast_status],
    headline: goalDisplay(goal, goal.target_value),
    text: `${outlook}。目标调整后预测、剩余日均和直属分支拆解将立即重算。`,
    foot: `${goal.goal_id} · ${workspace().scope.member_name}网体`,
  });
}

function goalCells(goal: Goal): Markup {
  return cells([
    ['当前累计', goalDisplay(goal, goal.current_value)],
    ['当前目标', goalDisplay(goal, goal.target_value)],
    ['完成进度', `${goal.progress}%`],
    ['月末预测', goalDisplay(goal, goal.projected_value)],
    [requiredDailyLabel(goal), goalDisplay(goal, goal.required_daily)],
    ['版本数量', `${goal.version_count} 个`],
  ]);
}

/**
 * Branch targets are held once for the whole forecast and not per goal, and they are shown for
 * TURNOVER alone. For another goal type, or with no branches, the result is undefined and the
 * drawer has no such section.
 */
function branchSplit(goal: Goal): MarkupValue {
  const branches = workspace().goal_forecast.branch_targets;
  if (goal.goal_type !== 'TURNOVER' || branches.length === 0) return undefined;
  const rows = branches.map((branch) =>
    listRow({
      title: `${branch.member_name}网体`,
      lines: [`${branch.allocation_rate}% 分配权重`],
      trail: html`<strong>${goalDisplay(goal, branch.target_value)}</strong>`,
    }),
  );
  return section('直属分支拆解影响', rows, `${branches.length} 个分支`);
}

function targetForm(goal: Goal): Markup {
  // The unit goes into the label, and the rest is spread into the input as its value and limits.
  // The fields have ids because updateGoalTarget reads them one by one with fieldValue.
  const { unit, ...range } = goalInputConfig(goal);
  const fields = [
    inputField(`新目标值（${unit}）`, { id: 'goal-target-input', type: 'number', ...range, required: true }),
    noteField('调整依据', {
      id: 'goal-change-reason',
      minlength: 4,
      required: true,
      placeholder: '说明客户意向、市场变化、资源投入或管理要求等调整依据',
    }),
  ];
  const hint = '保存后只更新当前自然月目标，不回写历史版本，也不会改变资金、交易或成员权限。';
  return drawerForm('goal-update-form', fields, '保存目标并重新预测', hint);
}

function versionEntries(goal: Goal): TimelineEntry[] {
  return goal.history.map(({ from_target_value: from, to_target_value: to, actor_name, reason, created_at }) => {
    // A version whose old and new targets are equal marks the creation of the goal: from 500,000
    // to 500,000 reads 目标建立, while from 500,000 to 600,000 shows both amounts with an arrow.
    const isCreation = from === to;
    const change = isCreation ? '目标建立' : `${goalDisplay(goal, from)} → ${goalDisplay(goal, to)}`;
    return {
      tone: isCreation ? '' : 'goal-change',
      title: `${change} · ${actor_name}`,
      texts: [reason],
      time: created_at,
    };
  });
}

/**
 * A goal id that is not in the workspace leaves the drawer as it was. The submit handler is
 * attached after showDrawer because the form does not exist before it.
 */
export function openGoal(goalId: string): void {
  const goal = workspace().goals.find(({ goal_id }) => goal_id === goalId);
  if (!goal) return;
  showDrawer({
    eyebrow: 'GOAL VERSION CONTROL',
    title: labelOf(goalLabels, goal.goal_type),
    body: [
      goalHero(goal),
      section('当前执行口径', goalCells(goal)),
      branchSplit(goal),
      section('调整本月目标', targetForm(goal)),
      section('目标版本历史', timeline(versionEntries(goal), '暂无目标版本记录')),
    ],
  });
  onSubmit('goal-update-form', (form) => updateGoalTarget(form, goal));
}

function updateGoalTarget(form: HTMLFormElement, { goal_id, goal_type }: Goal): Promise<void> {
  // The factor has to come from the type of the goal being edited. A typed 65.5 for ACTIVE_RATE
  // belongs to a stored 6,550, whereas NEW_MEMBER is stored just as it is typed. The body is built
  // by hand because of this conversion.
  const target = toStoredUnits(fieldValue('goal-target-input'), GOAL_INPUTS[goal_type].storedPerUnit);
  return runCommand('PATCH /api/team/goals/:goalId', {
    id: goal_id,
    form,
    body: { target_value: target, reason: fieldValue('goal-change-reason') },
    fallback: '目标调整失败',
    reopen: () => openGoal(goal_id),
    notice: '经营目标已更新，预测与分支拆解已重算',
  });
}
