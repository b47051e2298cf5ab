/*
 * Declares the project endpoints and the shapes of their request bodies. The readers settle the
 * form of the input, and the lifecycle functions then apply the rules that depend on the project,
 * such as unique names, parameter ranges and the required status. Listing is filtered by what the
 * member may see, while the listed writes ask for the project management permission.
 */
import { maySee } from '../access/members.ts';
import {
  anyText,
  flag,
  listOf,
  mapOf,
  number,
  oneOf,
  optional,
  type Reader,
  record,
  scalar,
  text,
  whole,
} from '../frame/readers.ts';
import { asPut, type Call, generalRead, type Topic, tenantWrite, write } from '../frame/routes.ts';
import { compile, createProject, publish, saveConfig, saveCustomizations } from './lifecycle.ts';
import { analyzeRequirement } from './requirement-analysis.ts';
import { templates } from './templates.ts';

/**
 * Custom parameters can only be numbers. They carry their own range because they are checked by
 * the same code as template fields.
 */
const customField = record({
  key: text,
  label: text,
  description: anyText,
  type: oneOf('number'),
  required: flag,
  min: number,
  max: number,
  step: number,
  defaultValue: number,
});

/**
 * Passes true through unchanged and hands everything else to the number reader, for effects that
 * act as a switch and have no amount.
 */
const effectValue: Reader<number | true> = (value, name) => (value === true ? value : number(value, name));

/**
 * The phase and operator are limited to fixed lists, while metrics, effect types and targets are
 * accepted here as free text.
 */
const customRule = record({
  id: text,
  name: text,
  phase: oneOf('qualification', 'earning', 'distribution', 'cap', 'clawback'),
  priority: whole,
  enabled: flag,
  conditions: listOf(record({ metric: text, operator: oneOf('gte', 'gt', 'eq', 'neq', 'lte', 'lt'), value: number })),
  effects: listOf(record({ type: text, target: text, value: effectValue, basisMetric: optional(text) })),
});

const customPage = record({ id: text, kind: text, title: text, description: anyText });

/**
 * The body describes the complete customizations: saving replaces the previous set, so an item
 * left out is removed.
 */
const customizations = {
  customFields: listOf(customField),
  customRules: listOf(customRule),
  customModules: listOf(record({ id: text, label: text, icon: text, pages: listOf(customPage) })),
  disabledModuleIds: listOf(text),
};

/**
 * The accepted model types are read from the templates, so a new template can be used without a
 * change here.
 */
const newProject = { name: text, description: anyText, modelType: oneOf(...templates.map(({ type }) => type)) };

/**
 * Filters the projects one by one, so a member without access to any of them gets an empty list
 * and not an error.
 */
export function visibleProjects({ store, member }: Call) {
  return store.projects.map(({ project }) => project).filter(({ id }) => maySee(member, id));
}

/**
 * The two saves are wrapped as PUT because each replaces a whole value. The config is read as a
 * map of scalars here, and its keys and ranges are checked in saveConfig, where the project's own
 * fields are known. Creation returns the project inside the new records and not the records
 * themselves.
 */
export const projects: Topic = {
  routes: [
    generalRead('/model-templates', () => templates),
    { method: 'GET', path: '/projects', answer: visibleProjects },
    tenantWrite('/projects', 'project.manage', newProject, ({ store }, body) => createProject(store, body).project),
    asPut(
      write('/projects/:projectId/config', 'project.manage', { config: mapOf(scalar) }, ({ records }, { config }) =>
        saveConfig(records, config),
      ),
    ),
    asPut(
      write('/projects/:projectId/customizations', 'project.manage', customizations, ({ records }, body) =>
        saveCustomizations(records, body),
      ),
    ),
    write('/projects/:projectId/ai-design', 'project.manage', { requirement: text }, ({ records }, { requirement }) =>
      analyzeRequirement(records.project, requirement),
    ),
    write('/projects/:projectId/compile', 'project.manage', {}, ({ records }) => compile(records)),
    write('/projects/:projectId/publish', 'project.manage', {}, ({ records }) => publish(records)),
  ],
};
