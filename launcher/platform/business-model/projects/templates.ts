/*
 * Turns each entry of standardModels into a short listing for choosing a model, and builds a
 * fuller snapshot with fields and starting values for one chosen type; both give a type the same
 * id.
 */
import type { ModelTemplate, ModelType, TemplateField, TemplateSnapshot } from '#business-model/domain/project.ts';
import { standardModels } from './standard-models.ts';

const VERSION = '1.0.0';

export const templates: ModelTemplate[] = (Object.keys(standardModels) as ModelType[]).map((type) => {
  const { name, description, shortName } = standardModels[type];
  return { id: `ixu.${type}`, type, name, description, shortName };
});

/**
 * A field without a default starts at 0, so every field key is present in the result.
 */
export function defaultsOf(fields: TemplateField[]) {
  return Object.fromEntries(fields.map(({ key, defaultValue = 0 }) => [key, defaultValue]));
}

export function snapshotOf(type: ModelType): TemplateSnapshot {
  const { fields } = standardModels[type];
  return {
    id: `ixu.${type}`,
    type,
    version: VERSION,
    moduleSchemaVersion: `${type}@${VERSION}`,
    engineVersion: `ixu-engine ${VERSION}`,
    fields,
    defaults: defaultsOf(fields),
  };
}
