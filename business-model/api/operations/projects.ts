/*
 * Turns calls about projects into HTTP requests: an entry builds a path, adds the tenant id to the
 * query of a read or the body of a write, and hands both to the helpers of `rows.ts`, which send
 * through `request`. Nothing is kept between calls, so a failed one can leave no state behind
 * here.
 */
import type {
  AiDesign,
  ModelConfig,
  ModelTemplate,
  ModelType,
  Project,
  ProjectCustomizations,
  Tenant,
} from '../../domain/project.ts';
import { asRecord, command, create, fillPath, getList, send, withQuery } from '../rows.ts';

interface NewProject {
  tenantId: string;
  name: string;
  description: string;
  modelType: ModelType;
}

/**
 * Only `resource` is inserted by the template; `{projectId}` stays literal until `fillPath`
 * replaces it with the encoded id. The id `a/b` with `config` gives `/api/projects/a%2Fb/config`,
 * still one segment.
 */
const ofProject = (projectId: string, resource: string) => fillPath(`/api/projects/{projectId}/${resource}`, projectId);

export const projectOperations = {
  templates: () => getList<ModelTemplate>('/api/model-templates'),
  tenants: () => getList<Tenant>('/api/tenants'),
  projects: (tenantId: string) => getList<Project>(withQuery('/api/projects', { tenantId })),
  createProject: create<NewProject, Project>('/api/projects'),
  copyProject: command<object>('/api/projects/{projectId}/copies'),
  projectReleases: (projectId: string, tenantId: string) =>
    getList(withQuery(ofProject(projectId, 'releases'), { tenantId })),
  saveConfig: (projectId: string, tenantId: string, config: ModelConfig) =>
    send<Project>('PUT', ofProject(projectId, 'config'), { tenantId, config }),
  // The four members are copied by name, so a member added to `ProjectCustomizations` is not sent
  // until it is listed here too.
  saveCustomizations: (projectId: string, tenantId: string, customizations: ProjectCustomizations) =>
    send<Project>('PUT', ofProject(projectId, 'customizations'), {
      tenantId,
      customFields: customizations.customFields,
      customRules: customizations.customRules,
      customModules: customizations.customModules,
      disabledModuleIds: customizations.disabledModuleIds,
    }),
  // `asRecord` rejects an answer that is a text or a number, but lets null or a missing one
  // through, so a caller must expect both.
  analyzeModelRequirement: (projectId: string, tenantId: string, requirement: string) =>
    asRecord(send<AiDesign>('POST', ofProject(projectId, 'ai-design'), { tenantId, requirement })),
  compile: (projectId: string, tenantId: string) =>
    send<Project>('POST', ofProject(projectId, 'compile'), { tenantId }),
  publish: (projectId: string, tenantId: string) =>
    send<Project>('POST', ofProject(projectId, 'publish'), { tenantId }),
};
