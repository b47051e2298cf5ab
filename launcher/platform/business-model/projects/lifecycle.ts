/*
 * Creates projects and moves them from draft through validated to published. Saving parameters or
 * customizations puts a project back to draft, so it must be compiled again before it can be
 * published. All later changes go through one helper that updates the project in place and stamps
 * the time.
 */
import type { ModelConfig, Project, ProjectCustomizations } from '#business-model/domain/project.ts';
import { ensure } from '../../refusal.ts';
import { ProjectRecords, type Store, TENANT } from '../frame/store.ts';
import { manifestOf } from './manifest.ts';
import { checkConfig, fieldsOf } from './parameters.ts';
import { defaultsOf, snapshotOf } from './templates.ts';

/**
 * The id and slug are optional because a stamped id supplies them when they are left out.
 */
type ProjectStart = Pick<Project, 'name' | 'description' | 'modelType'> & Partial<Pick<Project, 'id' | 'slug'>>;

export function createProject(store: Store, start: ProjectStart): ProjectRecords {
  const name = start.name.trim();
  // The comparison uses the trimmed name, so a name that differs only in surrounding spaces counts
  // as a duplicate.
  ensure(!store.projects.some(({ project }) => project.name === name), '当前租户已有同名项目');
  const { id, createdAt } = store.stamp('project');
  const templateSnapshot = snapshotOf(start.modelType);
  // The order of the spread matters: a given id or slug replaces the generated one, while the
  // trimmed name comes afterwards and replaces the raw one. The defaults are copied so that the
  // project's config and its template snapshot are separate objects.
  const records = new ProjectRecords(store, {
    id,
    slug: id.replace('_', '-'),
    ...start,
    name,
    tenantId: TENANT.id,
    status: 'draft',
    config: { ...templateSnapshot.defaults },
    customizations: { customFields: [], customRules: [], customModules: [], disabledModuleIds: [] },
    templateSnapshot,
    source: { templateId: templateSnapshot.id, templateVersion: templateSnapshot.version },
    draftRevision: 1,
    updatedAt: createdAt,
  });
  store.projects.push(records);
  return records;
}

function change({ store, project }: ProjectRecords, changes: Partial<Project>): Project {
  // Modifies the existing object, so code that already holds the project sees the change as well.
  return Object.assign(project, changes, { updatedAt: store.now() });
}

export function saveConfig(records: ProjectRecords, config: ModelConfig): Project {
  checkConfig(fieldsOf(records.project), config);
  return change(records, { config, status: 'draft' });
}

/** A new field starts at its default, and the value of a removed one goes with it. */
export function saveCustomizations(records: ProjectRecords, customizations: ProjectCustomizations): Project {
  const { project } = records;
  const fields = fieldsOf({ ...project, customizations });
  // A field is a repeat when its key first occurs at a lower index. For the keys a, b, a the third
  // field finds index 0, which is below 2. This also catches a custom field that reuses a template
  // key.
  const repeated = fields.find((field, index) => fields.findIndex(({ key }) => key === field.key) < index);
  // The message is built even when nothing is repeated, hence the optional access.
  ensure(!repeated, `参数 key ${repeated?.key} 已存在`);
  // Walking the defaults, not the old config, is what drops removed keys. The nullish fallback
  // keeps a stored false or 0, which a plain or would replace with the default.
  const values = Object.entries(defaultsOf(fields)).map(([key, fallback]) => [key, project.config[key] ?? fallback]);
  return change(records, { customizations, config: Object.fromEntries(values), status: 'draft' });
}

export function compile(records: ProjectRecords): Project {
  // The revision has to rise before the manifest is built, since the manifest derives its version
  // from it. A new project at revision 1 compiles to version 1.0.2.
  const project = change(records, { draftRevision: records.project.draftRevision + 1, status: 'validated' });
  return change(records, { manifest: manifestOf(project) });
}

export function publish(records: ProjectRecords): Project {
  // A published project is no longer validated, so publishing twice without compiling in between
  // is refused.
  ensure(records.project.status === 'validated', '只有已编译且尚未发布的模型可以发布');
  return change(records, { status: 'published' });
}

const DEMO_PROJECTS: ProjectStart[] = [
  {
    id: 'project_demo',
    slug: 'sea-channel',
    name: '东南亚渠道业务',
    description: '用于演示体验、顾问、门店、推荐关系和合格部门的配置化业务项目。',
    modelType: 'experience_partner',
  },
  {
    id: 'project_health',
    name: '悦活健康社群',
    description: '顾问、留存与加权奖金池。',
    modelType: 'health_community',
  },
  { id: 'project_binary', name: '双轨会员网络', description: '左右碰对与培育奖励。', modelType: 'binary_network' },
  { id: 'project_channel', name: '工业设备渠道', description: '授权伙伴、报备与返利。', modelType: 'channel_project' },
  { id: 'project_merchant', name: '城市商圈积分', description: '商户让利与消费积分。', modelType: 'merchant_points' },
];

/** One compiled project of each model type. */
export function seedProjects(store: Store): void {
  // Demo projects pass through the normal creation path, so seeding a store that already holds
  // these names is refused.
  for (const start of DEMO_PROJECTS) compile(createProject(store, start));
}
