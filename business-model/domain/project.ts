import type { Scope } from './common-fields.ts';

export const modelTypes = [
  'experience_partner',
  'health_community',
  'binary_network',
  'channel_project',
  'merchant_points',
] as const;

export type ModelType = (typeof modelTypes)[number];

export interface Tenant {
  id: string;
  name: string;
}

/** A switch is a boolean, a choice the text of its option; percentages are percent numbers, money is minor units. */
export type ConfigValue = number | boolean | string;
export type ModelConfig = Record<string, ConfigValue>;

interface FieldOption {
  value: string;
  label: string;
}

/** One model parameter. */
export interface TemplateField {
  key: string;
  label: string;
  description: string;
  type: 'number' | 'percentage' | 'boolean' | 'select';
  required?: boolean;
  min?: number;
  max?: number;
  step?: number;
  options?: FieldOption[];
  /** The field switches one feature of the model on or off. */
  featureToggle?: boolean;
  enabledBy?: string;
  enabledByAny?: string[];
  defaultValue?: ConfigValue;
}

export interface ModelTemplate {
  id: string;
  type: ModelType;
  name: string;
  description: string;
  shortName: string;
}

/** The frozen copy of a template inside a project. */
export interface TemplateSnapshot {
  id: string;
  type: ModelType;
  version: string;
  /** A schema name and a version, joined by "@". */
  moduleSchemaVersion: string;
  engineVersion: string;
  fields: TemplateField[];
  defaults: ModelConfig;
}

export type RulePhase = 'qualification' | 'earning' | 'distribution' | 'cap' | 'clawback';

export interface CustomRule {
  id: string;
  name: string;
  phase: RulePhase;
  priority: number;
  enabled: boolean;
  conditions: { metric: string; operator: string; value: number }[];
  effects: { type: string; target: string; value: number | true; basisMetric?: string }[];
}

export interface ProjectCustomizations {
  customFields: TemplateField[];
  customRules: CustomRule[];
  customModules: ManifestModule[];
  disabledModuleIds: string[];
}

export interface ManifestPage {
  id: string;
  /** "dashboard", "tree", "form" or "settings"; any other kind is a table page. */
  kind: string;
  title: string;
  description: string;
  columns?: { key: string; label: string }[];
}

export interface ManifestModule {
  id: string;
  label: string;
  icon: string;
  pages: ManifestPage[];
}

export interface ManifestCheck {
  code: string;
  /** "pass" counts as passed. */
  level: string;
  message: string;
}

/** What a compile makes of a project: the layout of its back office. */
export interface ProjectManifest {
  version: string;
  brand: { accent: string };
  modules: ManifestModule[];
  model: { type: ModelType; name: string; config: ModelConfig };
  checks: ManifestCheck[];
}

/** Written by the server, and replaced whole by every reply that carries it. */
export interface Project {
  id: string;
  tenantId: string;
  name: string;
  description: string;
  slug: string;
  modelType: ModelType;
  status: 'draft' | 'validated' | 'published';
  config: ModelConfig;
  customizations: ProjectCustomizations;
  templateSnapshot: TemplateSnapshot;
  source: { templateId: string; templateVersion: string };
  draftRevision: number;
  /** Absent until the project has been compiled. */
  manifest?: ProjectManifest;
  updatedAt: string;
}

/** The server's reading of a requirement written in free text. */
export interface AiDesign {
  analyzer: string;
  projectRevision: number;
  matches: { key: string; label: string; value: ConfigValue; evidence: string }[];
  warnings: string[];
  suggestedConfig: ModelConfig;
}

/** A parameter read as a number; a choice such as "90" counts too. */
export function configNumber(config: ModelConfig, key: string, fallback = 0): number {
  return Number(config[key] ?? fallback);
}

/** The template's parameters, followed by the tenant's own. */
export function projectFields(project: Project): TemplateField[] {
  return [...project.templateSnapshot.fields, ...project.customizations.customFields];
}

export function scopeOf(project: Project): Scope {
  return { tenantId: project.tenantId, projectId: project.id };
}
