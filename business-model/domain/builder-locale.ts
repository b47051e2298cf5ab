/*
 * Translates the model builder for display, without changing stored data. Screen texts go through
 * `builderText`, while templates and their fields go through `standardEntry`, which finds catalog
 * texts for standard templates only. Names, descriptions and labels are then replaced one by one
 * through `exact`, so edited ones survive. Where there is nothing to look up, the caller gets back
 * the very object it passed in.
 */
import { type CatalogModel, catalog } from './builder-catalog.ts';
import { copy } from './builder-copy.ts';
import { displayTemplate, exact, localText, resolveBusinessLocale } from './display-locale.ts';
import type { ModelTemplate, TemplateField } from './project.ts';
import { entryOf } from './tables.ts';

/**
 * Enough to find the catalog entry, so a caller can translate a field without having the whole
 * template at hand.
 */
type TemplateIdentity = Pick<ModelTemplate, 'id' | 'type'>;

/**
 * The Chinese text itself is the key: '条' gives 'rules' in English. A text that `copy` lacks comes
 * back unchanged in either locale.
 */
export function builderText(text: string, locale = resolveBusinessLocale()): string {
  return localText(text, entryOf(copy, text) ?? text, locale);
}

/**
 * Both parts must agree: the id 'ixu.merchant_points' with the type `merchant_points` finds its
 * entry, whereas the id 'own' with the same type finds none and keeps its own wording.
 */
function standardEntry(template: TemplateIdentity): CatalogModel | undefined {
  return template.id === `ixu.${template.type}` ? entryOf(catalog, template.type) : undefined;
}

/**
 * Gives a shallow copy whose fields are still untranslated; they need `displayModelField` one at a
 * time.
 */
export function displayModelTemplate(template: ModelTemplate, locale = resolveBusinessLocale()): ModelTemplate {
  const entry = standardEntry(template);
  if (!entry) return template;
  return {
    ...template,
    name: exact(template.name, entry.name, locale),
    description: exact(template.description, entry.description, locale),
    shortName: displayTemplate(template.type, template.shortName, locale),
  };
}

export function displayModelField(
  template: TemplateIdentity,
  field: TemplateField,
  locale = resolveBusinessLocale(),
): TemplateField {
  // A template without a catalog entry searches an empty table, which leads to the early return
  // below.
  const entry = entryOf(standardEntry(template)?.fields ?? {}, field.key);
  if (!entry) return field;
  // Only the label changes. `value` is the lookup key and what the option stands for, so it must
  // stay as it is.
  const options = field.options?.map((option) => ({
    ...option,
    label: exact(option.label, entryOf(entry.options, option.value), locale),
  }));
  // `options` is set only if the field had some, so a field without options doesn't gain an
  // `options: undefined` key.
  return {
    ...field,
    label: exact(field.label, entry.label, locale),
    description: exact(field.description, entry.description, locale),
    ...(options && { options }),
  };
}
