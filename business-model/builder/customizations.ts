/*
 * Holds the choices of the customization form and turns its drafts into the records that are
 * saved. The tables are keyed by phase or effect type, and `phaseDefaults` combines them so that a
 * phase comes with a matching effect, target and metric. The two draft functions are pure checks
 * apart from the clock used for a rule's id: they return undefined for an unfit draft and leave
 * the error message to the caller.
 */
import type { CustomRule, RulePhase, TemplateField } from '../domain/project.ts';
import { entryOf } from '../domain/tables.ts';

/**
 * Two to 64 characters: a lowercase letter and then at least one more, so `a` fails and `a1`
 * passes.
 */
const CUSTOM_KEY = /^[a-z][A-Za-z0-9_]{1,63}$/;
const FIRST_PRIORITY = 100;

export const emptyFieldDraft = { label: '', key: '', defaultValue: 0 };

/** The custom parameter of a draft; none while its key or name is unfit. Duplicate keys are the server's to refuse. */
export function customFieldOf(draft: typeof emptyFieldDraft): TemplateField | undefined {
  const key = draft.key.trim();
  const label = draft.label.trim();
  if (!CUSTOM_KEY.test(key) || !label) return undefined;
  return {
    key,
    label,
    description: '客户实例自定义参数',
    type: 'number',
    required: true,
    min: 0,
    max: 100_000_000,
    step: 1,
    defaultValue: draft.defaultValue,
  };
}

type Labels = Record<string, string>;

/**
 * Doubles as the test in `customRuleOf` for metrics that can be the basis of a fixed reward, so an
 * entry added here changes more than the list of choices.
 */
const volumeMetrics: Labels = { personalRv: '个人RV', personalPv: '个人PV', personalBv: '个人BV', groupPv: '团队PV' };
const earningMetrics: Labels = {
  ...volumeMetrics,
  activeCustomers: '活跃客户',
  qualifiedMarkets: '合格市场',
  rankOrder: '职级顺序',
};
const clawbackMetrics: Labels = {
  refundRatioBps: '退款比例(bps)',
  reversedBasis: '冲回业绩',
  earningBasis: '原收益基数',
  earningAmountMinor: '原收益金额',
  alreadyClawedMinor: '已追回金额',
};

export const phaseLabels: Record<RulePhase, string> = {
  qualification: '资格',
  earning: '收益',
  distribution: '倍率',
  cap: '封顶',
  clawback: '退款冲回',
};

/**
 * The order of the entries matters: the first key becomes the preselected effect of the phase.
 */
const phaseEffects: Record<RulePhase, Labels> = {
  qualification: { require: '资格要求' },
  earning: { rate_reward: '比例奖励', fixed_reward: '固定奖励' },
  distribution: { multiplier: '金额倍率' },
  cap: { cap: '金额封顶' },
  clawback: { multiplier: '冲回倍率', cap: '冲回封顶', require: '冲回要求' },
};

const phaseTargets: Record<RulePhase, string> = {
  qualification: 'settlementEligible',
  earning: 'CUSTOM_BONUS',
  distribution: '*',
  cap: '*',
  clawback: 'clawback',
};

export const operatorLabels: Labels = { gte: '≥', gt: '>', eq: '=', neq: '≠', lte: '≤', lt: '<' };

/** The effect `require` has no value to enter. */
export const effectValueLabels: Labels = {
  rate_reward: '效果值(bps)',
  multiplier: '效果值(bps)',
  fixed_reward: '效果值(最小币种)',
  cap: '效果值(最小币种)',
};

/** The first effect of a phase is its default. */
export function phaseEffectOptions(phase: string): Labels {
  return entryOf(phaseEffects, phase) ?? phaseEffects.clawback;
}

export function metricLabels(phase: RulePhase): Labels {
  return phase === 'clawback' ? clawbackMetrics : earningMetrics;
}

/** The entries that choosing a phase sets. */
export function phaseDefaults(phase: RulePhase) {
  const [effectType = ''] = Object.keys(phaseEffectOptions(phase));
  const metric: string = phase === 'clawback' ? 'refundRatioBps' : 'personalPv';
  return { phase, effectType, target: entryOf(phaseTargets, phase) ?? '*', metric };
}

/**
 * `effectValue` is one number whose unit follows the effect: 500 means 500 bps, or 5%, for
 * `rate_reward`, but 500 minor currency units for `fixed_reward`. Changing the effect or phase
 * keeps the number.
 */
export const initialRuleDraft = {
  name: '',
  operator: 'gte',
  threshold: 1000,
  effectValue: 500,
  ...phaseDefaults('earning'),
};

/** The rule of a draft, to follow `ruleCount` others; none while its name or target is blank. */
export function customRuleOf(draft: typeof initialRuleDraft, ruleCount: number): CustomRule | undefined {
  const { phase, metric, operator, effectType } = draft;
  const name = draft.name.trim();
  const target = draft.target.trim();
  if (!name || !target) return undefined;

  // A rate needs a metric to be a rate of, so it takes the one from the condition. A fixed reward
  // does so just for volume metrics: `personalPv` becomes its basis, `rankOrder` leaves it
  // undefined.
  const hasBasis = effectType === 'rate_reward' || (effectType === 'fixed_reward' && metric in volumeMetrics);
  // `require` stores true and ignores the number still held in the draft.
  const value = effectType === 'require' ? true : draft.effectValue;
  return {
    id: `custom_${Date.now().toString(36)}`,
    name,
    phase,
    priority: FIRST_PRIORITY + ruleCount,
    enabled: true,
    conditions: [{ metric, operator, value: draft.threshold }],
    effects: [{ type: effectType, target, value, basisMetric: hasBasis ? metric : undefined }],
  };
}
