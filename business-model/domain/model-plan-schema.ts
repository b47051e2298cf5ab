/*
 * Sorts a model's parameters into designer sections, checks a draft against the field definitions,
 * compares two configurations and adds up the direct payout rates. The functions keep no state and
 * leave their arguments unchanged. One test of the feature switches decides both whether a field
 * is shown and whether its rate counts, while validation takes no notice of it.
 */
import type { ModelPlanSchema, ModelPlanSection } from './model-plan-schemas.ts';
import type { ConfigValue, ModelConfig, TemplateField } from './project.ts';
import { entryOf } from './tables.ts';

export interface PlanFieldSection extends ModelPlanSection {
  /**
   * Follows the order of fieldKeys, and is shorter than that list when a key has no definition.
   */
  fields: TemplateField[];
}

/**
 * One entry for each broken rule, so the same field can occur more than once.
 */
export interface PlanFieldIssue {
  fieldKey: string;
  message: string;
}

interface PlanFieldDifference {
  fieldKey: string;
  /**
   * Undefined when the configuration has no such key.
   */
  before: ConfigValue | undefined;
  after: ConfigValue | undefined;
}

/** The schema's sections with their fields; the fields that no section lists form one more. */
export function groupPlanFields(schema: ModelPlanSchema, fields: readonly TemplateField[]): PlanFieldSection[] {
  // A Map keeps the last value for a repeated key. With the template's fields first and the
  // tenant's after, as projectFields lists them, the tenant's definition wins.
  const byKey = new Map(fields.map((field) => [field.key, field]));
  const sections = schema.sections.map((section) => ({
    ...section,
    fields: section.fieldKeys.flatMap((key) => byKey.get(key) ?? []),
  }));

  const listed = new Set(schema.sections.flatMap((section) => section.fieldKeys));
  // Filters the list as given, not the map, so the original order holds here.
  const unlisted = fields.filter((field) => !listed.has(field.key));
  if (unlisted.length === 0) return sections;
  const custom = {
    id: 'custom',
    title: '客户定制参数',
    description: '当前租户在标准模型之上增加的字段。',
    fieldKeys: unlisted.map((field) => field.key),
    fields: unlisted,
  };
  return [...sections, custom];
}

/**
 * Both limits are inclusive. An integer step on a number field asks for a whole number only, and a
 * percentage skips that check, so 2.5 with step 1 passes.
 */
function numberFaults({ type, min, max, step }: TemplateField, value: number): string[] {
  const faults: string[] = [];
  if (typeof min === 'number' && value < min) faults.push(`不能低于 ${min}`);
  if (typeof max === 'number' && value > max) faults.push(`不能高于 ${max}`);
  if (type === 'number' && Number.isInteger(step) && !Number.isInteger(value)) faults.push('必须是整数');
  return faults;
}

function valueFaults(field: TemplateField, value: unknown): string[] {
  // Has to come first, or a blank optional field would be reported as not a number. Zero and false
  // are real values and go on to the type checks.
  if (value === undefined || value === null || value === '') return field.required ? ['不能为空'] : [];
  if (field.type === 'boolean') return typeof value === 'boolean' ? [] : ['必须是开关值'];
  // The comparison is strict: the number 30 does not match the option '30'.
  if (field.type === 'select') return field.options?.some((option) => option.value === value) ? [] : ['选项无效'];
  // NaN is stopped here because it compares false with either limit and would pass both.
  return typeof value === 'number' && Number.isFinite(value) ? numberFaults(field, value) : ['必须是数字'];
}

/** Fields that are switched off are checked too: their values are saved with the rest. */
export function validateModelPlanDraft(fields: readonly TemplateField[], config: ModelConfig): PlanFieldIssue[] {
  return fields.flatMap((field) =>
    valueFaults(field, entryOf(config, field.key)).map((fault) => ({
      fieldKey: field.key,
      message: field.label + fault,
    })),
  );
}

export function modelPlanDifferences(
  saved: ModelConfig,
  draft: ModelConfig,
  fields: readonly TemplateField[],
): PlanFieldDifference[] {
  return fields
    .map(({ key }) => ({ fieldKey: key, before: entryOf(saved, key), after: entryOf(draft, key) }))
    .filter(({ before, after }) => before !== after);
}

/**
 * Both conditions must hold: the single switch, if named, and at least one of the list. An absent
 * or empty list asks for nothing.
 */
export function isModelFieldEnabled(field: TemplateField, config: ModelConfig): boolean {
  const isOn = (key: string) => config[key] === true;
  if (field.enabledBy && !isOn(field.enabledBy)) return false;
  return !field.enabledByAny?.length || field.enabledByAny.some(isOn);
}

/** A feature switch is always on the form; any other field only while it is in force. */
export function isModelFieldShown(field: TemplateField, config: ModelConfig): boolean {
  return Boolean(field.featureToggle) || isModelFieldEnabled(field, config);
}

/** The sum, in percent, of the direct payout rates that are in force. */
export function payoutRateCeiling(
  schema: ModelPlanSchema,
  config: ModelConfig,
  fields: readonly TemplateField[] = [],
): number {
  // Rates of 20 and 5 give 25, or 5 when the first one's switch is off. A rate stored as text adds
  // nothing, and a key without a definition counts as in force.
  return schema.payoutRateKeys.reduce((sum, key) => {
    const field = fields.find((candidate) => candidate.key === key);
    const value = config[key];
    const counts = typeof value === 'number' && (!field || isModelFieldEnabled(field, config));
    return counts ? sum + value : sum;
  }, 0);
}
