import type { AccessMember } from '../domain/access-control.ts';
import type { ManifestPage, Project, ProjectManifest } from '../domain/project.ts';

/** What the back office hands to the panel of a page; each panel picks what it needs. */
export interface PanelProps {
  page: ManifestPage;
  pageId: string;
  manifest: ProjectManifest;
  project: Project;
  activeMember?: AccessMember;
  onUpdate: (project: Project) => void;
}
