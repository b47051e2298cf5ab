/*
 * Compares tables as plain data, without launching an app. Each project template is checked for
 * fields that the designer schema can group, defaults that pass validation and texts in English;
 * the role definitions of both sides are then compared as a whole.
 */
import { expect, test } from 'vitest';
import { tenantRoleDefinitions } from '#business-model/domain/access-control.ts';
import { displayModelField, displayModelTemplate } from '#business-model/domain/builder-locale.ts';
import { groupPlanFields, validateModelPlanDraft } from '#business-model/domain/model-plan-schema.ts';
import { modelPlanDesignerSchemas } from '#business-model/domain/model-plan-schemas.ts';
import { roleDefinitions } from '#launcher/platform/business-model/access/roles.ts';
import { snapshotOf, templates } from '#launcher/platform/business-model/projects/templates.ts';

// The stand-in server keeps its own tables, as the real one does. These tests hold the workbench's to them.

test.each(templates)('the workbench knows every parameter and text of $id', (template) => {
  const { fields, defaults } = snapshotOf(template.type);
  const sections = groupPlanFields(modelPlanDesignerSchemas[template.type], fields);
  expect(sections.map(({ id }) => id)).not.toContain('custom');
  expect(validateModelPlanDraft(fields, defaults)).toEqual([]);

  const english = [
    displayModelTemplate(template, 'en'),
    fields.map((field) => displayModelField(template, field, 'en')),
  ];
  // One Han character anywhere in the serialised names fails the template, so a label that falls
  // back to Chinese shows up here. The `u` flag is what makes `\p{…}` work.
  expect(JSON.stringify(english)).not.toMatch(/\p{Script=Han}/u);
});

test('both sides give each role the same permissions', () => {
  // Sorting a copy of each permission list makes the order within a role irrelevant; the roles
  // themselves must still come in the same order.
  const unordered = (roles: typeof tenantRoleDefinitions) =>
    roles.map((role) => ({ ...role, permissions: role.permissions.toSorted() }));
  expect(unordered(roleDefinitions)).toEqual(unordered(tenantRoleDefinitions));
});
