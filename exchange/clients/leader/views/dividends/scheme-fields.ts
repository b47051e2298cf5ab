/** The fields of the scheme form, and the way between what is typed into them and what the server keeps. */

import { html, type Markup, type MarkupValue } from '#runtime/markup.ts';
import { toStoredUnits } from '../../../shared/numbers.ts';
import { formFields } from '../../kit/controls.ts';
import { inputField } from '../../kit/fields.ts';
import type { DividendCenter, DividendPlan } from '../../workspace.ts';

/**
 * Ties what is typed to what is stored: the stored number is the typed one times `storedPerUnit`.
 * The bounds and the step are in typed units.
 */
interface Unit {
  /** Basis points to the percent, or fen to the yuan. */
  storedPerUnit: number;
  /**
   * Left out for amounts and counts, which are then shown without padding.
   */
  decimals?: number;
  min: number;
  /**
   * Left out for amounts, which have no upper bound in the form.
   */
  max?: number;
  step: number;
}

/**
 * A typed 0.8 is stored as 80 basis points.
 */
const percent = (max: number): Unit => ({ storedPerUnit: 100, decimals: 2, min: 0, max, step: 0.01 });
/**
 * A typed 1000 yuan is stored as 100000 fen; `step` only sets the increment of the input.
 */
const amount = (step: number): Unit => ({ storedPerUnit: 100, min: 0, step });
const count = (min: number): Unit => ({ storedPerUnit: 1, min, max: 100, step: 1 });

/**
 * Without the two strategy texts, the table keys are those whose values are a number or a list of
 * numbers, the two cases that `planInputs` handles.
 */
type PlanKey = Exclude<keyof DividendPlan, 'strategy_code' | 'strategy_label'>;

/** A list of rates has a length: its inputs are named `name_0`, `name_1`…, and "#" in its label counts from 1. */
type PlanField = readonly [key: PlanKey, name: string, label: string, unit: Unit, length?: number];

/**
 * The levels that are read back from the form. The inputs are drawn from the centre's `rates`, so
 * a further level has to be added here before it is sent.
 */
const LEVELS = [0, 1, 2, 3];
const LEVEL_RATE = percent(20);

/**
 * The length at the end is used when the form is read, while drawing follows the stored list. The
 * two must agree, or an input is ignored or a missing one is sent as 0.
 */
const BONUS_FIELDS: PlanField[] = [
  ['generation_rates_bp', 'generation', '第#代管理奖（%）', percent(5), 3],
  ['incremental_rate_bp', 'incremental_rate', '增量奖励（%）', percent(10)],
  ['payout_cap_bp', 'payout_cap', '总拨出封顶（%）', percent(20)],
];

const THRESHOLD_FIELDS: PlanField[] = [
  ['active_min_pv_cents', 'active_min_pv', '有效活跃最低 PV（元）', amount(100)],
  ['qualified_leg_min_gv_cents', 'qualified_leg_min_gv', '有效线最低 GV（元）', amount(1000)],
  ['qualified_leg_min_active', 'qualified_leg_min_active', '有效线最低活跃人数', count(1)],
  ['rank_min_pv_cents', 'rank_min_pv', '晋级最低 PV（元）', amount(1000)],
  ['rank_min_gv_cents', 'rank_min_gv', '晋级最低 GV（元）', amount(1000)],
  ['rank_min_active_directs', 'rank_min_active_directs', '晋级直属活跃人数', count(0)],
];

const LIBRARY_FIELDS: PlanField[] = [
  ['fixed_level_rates_bp', 'fixed', '逐级分润第#层（%）', percent(20), 3],
  ['unilevel_rates_bp', 'unilevel', '单轨第#层（%）', percent(20), 4],
  ['breakaway_override_bp', 'breakaway_override', '脱离后管理津贴（%）', percent(10)],
  ['weak_leg_rate_bp', 'weak_leg_rate', '弱区奖励（%）', percent(10)],
  ['bonus_pool_rate_bp', 'bonus_pool_rate', '奖金池提取（%）', percent(10)],
];

function numberInput(name: string, label: string, unit: Unit, typed: number, required: boolean): Markup {
  const { decimals, min, max, step } = unit;
  // Pads percents to two places, so 0.8 appears as 0.80.
  const value = decimals ? typed.toFixed(decimals) : typed;
  return inputField(label, { name, type: 'number', min, max, step, value, required });
}

/**
 * Stored numbers are divided back into typed units. Generation rates of 80, 50 and 30 become
 * `generation_0` to `generation_2` with 0.80, 0.50 and 0.30, labelled from 1.
 */
function planInputs(plan: DividendPlan, fields: PlanField[], { required = false } = {}): MarkupValue {
  return fields.map(([key, name, label, unit]) => {
    const stored = plan[key];
    // The stored value itself decides between one input and several; the field's length is not
    // consulted.
    if (typeof stored === 'number') return numberInput(name, label, unit, stored / unit.storedPerUnit, required);
    return stored.map((rate, index) =>
      numberInput(`${name}_${index}`, label.replace('#', String(index + 1)), unit, rate / unit.storedPerUnit, required),
    );
  });
}

function block(heading: string, inputs: MarkupValue, hint?: string): Markup {
  return html`<div class="scheme-block">
    <h4>${heading}</h4>
    ${hint && html`<p class="field-hint">${hint}</p>`}
    ${inputs}
  </div>`;
}

export function schemeInputs({ rates, compensation: { plan_config: plan } }: DividendCenter): Markup {
  // `rate_percent` is already in percent, so it is passed on without the division that the plan's
  // basis points need.
  const levelInputs = rates.map(({ level, label, rate_percent }) =>
    numberInput(`rate_${level}`, `${label}费率（%）`, LEVEL_RATE, rate_percent, true),
  );
  const bonusInputs = planInputs(plan, BONUS_FIELDS, { required: true });
  // Hidden, but a form field all the same: a preset can overwrite it and the payload picks it up.
  // The fields in the folded part are optional, unlike the rates above it.
  return html`<input type="hidden" name="strategy_code" value="${plan.strategy_code}">
    ${block('个人佣金与职级级差', levelInputs, '0级至3级比例必须单调不增。')}
    ${block('有限代管理奖与增量奖', bonusInputs, '不合格管理层自动跳过，只计算前3代。')}
    <details>
      <summary>资格门槛与规则库高级设置</summary>
      ${block('活跃、有效线与晋级门槛', planInputs(plan, THRESHOLD_FIELDS))}
      ${block('九类规则库模拟比例', planInputs(plan, LIBRARY_FIELDS), '只影响规则对比，不会自动加入推荐组合。')}
    </details>`;
}

/** The form as typed (`data`), and the scheme that it describes in the server's units. An empty field counts as 0. */
export function dividendSchemePayload(form: HTMLFormElement) {
  const data = formFields(form);
  const stored = (name: string, unit: Unit) => toStoredUnits(data[name] || 0, unit.storedPerUnit);
  // Rebuilds the input names just as `planInputs` made them, so a change to the naming must be
  // made in both. For the first generation it reads `generation_0`, and 0.80 becomes 80.
  const planEntries = [...BONUS_FIELDS, ...THRESHOLD_FIELDS, ...LIBRARY_FIELDS].map(([key, name, , unit, length]) => [
    key,
    length ? Array.from({ length }, (_, index) => stored(`${name}_${index}`, unit)) : stored(name, unit),
  ]);
  // `rates` is an object keyed by level, not a list. The strategy code is added by hand because
  // the field tables leave it out.
  return {
    data,
    rates: Object.fromEntries(LEVELS.map((level) => [level, stored(`rate_${level}`, LEVEL_RATE)])),
    config: { strategy_code: data.strategy_code, ...Object.fromEntries(planEntries) },
  };
}
