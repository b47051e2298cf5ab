/*
 * Joins a project's template fields with its custom ones and checks a configuration against that
 * list. A missing value is refused along with unfit and unknown ones, so a saved config is
 * complete.
 */
import type { ConfigValue, ModelConfig, Project, TemplateField } from '#business-model/domain/project.ts';
import { ensure } from '../../refusal.ts';

export function fieldsOf({ templateSnapshot, customizations }: Project): TemplateField[] {
  return templateSnapshot.fields.concat(customizations.customFields);
}

/**
 * Bounds left out count as 0, so a numeric field without a range accepts nothing but 0.
 */
function checkValue({ label, type, options = [], min = 0, max = 0 }: TemplateField, value?: ConfigValue): void {
  const demand = (holds: boolean, fault: string) => ensure(holds, label + fault, 400);
  if (type === 'boolean') {
    demand(typeof value === 'boolean', '必须是开关值');
  } else if (type === 'select') {
    demand(
      options.some((option) => option.value === value),
      '选项无效',
    );
  } else {
    // Both bounds are inclusive, and NaN fails the comparisons.
    demand(typeof value === 'number' && value >= min && value <= max, `必须在 ${min} 至 ${max} 之间`);
    // Percentages may have fractions, such as 12.5, while other numbers must be whole. The field's
    // step is not enforced.
    demand(type === 'percentage' || Number.isInteger(value), '必须是整数');
  }
}

/** Refuses a configuration unless it gives each parameter a fit value, and nothing else. */
export function checkConfig(fields: TemplateField[], config: ModelConfig): void {
  const stray = Object.keys(config).find((key) => !fields.some((field) => field.key === key));
  ensure(stray === undefined, `模型没有参数 ${stray}`, 400);
  for (const field of fields) checkValue(field, config[field.key]);
}
