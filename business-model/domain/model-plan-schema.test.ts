/*
 * Pins how the plan field helpers group fields, check drafts, apply switches, add up rates and
 * list differences. A small factory builds number fields, so each case states only what it varies.
 * The experience partner schema is the fixture wherever a real section list matters.
 */
import { expect, test } from 'vitest';
import { catalog } from './builder-catalog.ts';
import {
  groupPlanFields,
  isModelFieldEnabled,
  modelPlanDifferences,
  payoutRateCeiling,
  validateModelPlanDraft,
} from './model-plan-schema.ts';
import { modelPlanDesignerSchemas } from './model-plan-schemas.ts';
import { type ConfigValue, modelTypes, type TemplateField } from './project.ts';

const schema = modelPlanDesignerSchemas.experience_partner;

function field(key: string, more: Partial<TemplateField> = {}): TemplateField {
  return { key, label: '值', description: '', type: 'number', ...more };
}

test.each(modelTypes)('the sections of %s list each standard parameter once', (type) => {
  const keys = modelPlanDesignerSchemas[type].sections.flatMap((section) => section.fieldKeys);
  // Sorting both sides makes order irrelevant, yet a key listed twice still fails because the
  // arrays then differ in length.
  expect(keys.toSorted()).toEqual(Object.keys(catalog[type].fields).toSorted());
});

test('a later field takes the place of its namesake, and unlisted fields form a last section', () => {
  const namesake = field('rankCount', { label: '定制' });
  // Both fields share a key that the schema lists, so its four sections gain no fifth.
  expect(groupPlanFields(schema, [field('rankCount'), namesake])).toHaveLength(4);
  const sections = groupPlanFields(schema, [field('rankCount'), field('vip'), namesake]);
  expect(sections.map(({ fields }) => fields)).toEqual([[], [], [namesake], [], [field('vip')]]);
});

test.each<[Partial<TemplateField>, ConfigValue, string[]]>([
  [{ required: true }, '', ['值不能为空']],
  [{ required: true }, 0, []],
  [{ min: 1 }, '', []],
  [{ type: 'boolean' }, 1, ['值必须是开关值']],
  [{ type: 'select', options: [{ value: '30', label: '' }] }, 30, ['值选项无效']],
  [{}, '5', ['值必须是数字']],
  [{ min: 0.5, step: 1 }, 0.25, ['值不能低于 0.5', '值必须是整数']],
  [{ type: 'percentage', max: 2, step: 1 }, 2.5, ['值不能高于 2']],
  [{ step: 0.5, enabledBy: 'off', max: 1 }, 2.25, ['值不能高于 1']],
])('%j holding %j', (definition, value, messages) => {
  // A minimum of 0.5 with step 1 makes 0.25 break two rules at once, and the limit is reported
  // before the whole number rule.
  const issues = validateModelPlanDraft([field('a', definition)], { a: value });
  expect(issues.map(({ message }) => message)).toEqual(messages);
});

test('only the value true switches a field on, and only rates in force count', () => {
  const rate = field('personalRetailRate', { enabledByAny: ['a', 'b'] });
  // Both 1 and 'true' are truthy, so a loose test would wrongly pass here.
  expect(isModelFieldEnabled(rate, { a: 1, b: 'true' })).toBe(false);
  expect(isModelFieldEnabled(field('x', { enabledByAny: [] }), {})).toBe(true);
  const config = { personalRetailRate: 20, storeServiceRate: 5 };
  // With a and b off the 20 drops out, while storeServiceRate has no definition in the list and
  // still counts.
  expect(payoutRateCeiling(schema, config, [rate])).toBe(5);
  expect(payoutRateCeiling(schema, { ...config, b: true, storeServiceRate: '5' }, [rate])).toBe(20);
});

test('differences are strict, in field order, and about fields only', () => {
  const fields = ['b', 'a', 'same'].map((key) => field(key));
  // The stray key is ignored because only the given fields are compared.
  expect(modelPlanDifferences({ a: 5, same: 1, stray: 1 }, { a: '5', b: 1, same: 1 }, fields)).toEqual([
    { fieldKey: 'b', before: undefined, after: 1 },
    { fieldKey: 'a', before: 5, after: '5' },
  ]);
});
