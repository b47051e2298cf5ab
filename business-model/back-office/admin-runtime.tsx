/*
 * Shows the back office of a project: a side menu made from the manifest's modules, a bar for
 * going back and publishing, and the chosen page. AdminRuntime keeps that page in state; the menu
 * sets it, and the header and RuntimePage read it. Publishing hands the returned project up
 * through onUpdate, the same callback that the page's panel gets.
 */
import { ArrowLeft, Rocket } from 'lucide-react';
import { type CSSProperties, useState } from 'react';
import { api } from '../api/api.ts';
import type { AccessMember } from '../domain/access-control.ts';
import { displayProject, displayUser, localText, roleLabel2 } from '../domain/display-locale.ts';
import type { ManifestModule, ManifestPage, Project, ProjectManifest } from '../domain/project.ts';
import { Button } from '../kit/controls.tsx';
import { FaultBoundary } from '../kit/fault-boundary.tsx';
import { initialOf } from '../kit/format.ts';
import { Chip } from '../kit/layout.tsx';
import { EmptyState, ErrorLine } from '../kit/messages.tsx';
import { untranslated } from '../kit/untranslated.ts';
import { useAction } from '../kit/use-action.ts';
import { RuntimePage } from './runtime-page.tsx';
import { SideMenu } from './side-menu.tsx';

interface Props {
  project: Project;
  manifest: ProjectManifest;
  activeMember?: AccessMember;
  onBack: () => void;
  onUpdate: (project: Project) => void;
}

/** The back office that a compiled project's manifest lays out. */
export function AdminRuntime({ project, manifest, activeMember, onBack, onUpdate }: Props) {
  const modules = manifest.modules ?? [];
  // Starts on the first page found in module order: if the first module has no pages and the
  // second has three, it is the first of those three. With no pages at all it is undefined and the
  // empty state shows. The initializer runs on mount only; afterwards the menu sets the page.
  const [page, setPage] = useState(() => modules.flatMap((module) => module.pages).at(0));
  // The page does not name its module, so the module is looked up by page id. It serves the
  // header's label, which stays blank when nothing is found.
  const module = modules.find(({ pages }) => pages.some(({ id }) => id === page?.id));

  return (
    <div className="runtime-shell" style={{ '--accent': manifest.brand?.accent } as CSSProperties}>
      <SideMenu name={displayProject(project).name} modules={modules} activePageId={page?.id} onChoose={setPage} />
      <main className="runtime-main">
        <PreviewBar project={project} manifest={manifest} onBack={onBack} onUpdate={onUpdate} />
        {page ? (
          <>
            <PageHeader module={module} page={page} member={activeMember} />
            <FaultBoundary subject={page.id}>
              <RuntimePage
                page={page}
                manifest={manifest}
                project={project}
                activeMember={activeMember}
                onUpdate={onUpdate}
              />
            </FaultBoundary>
          </>
        ) : (
          <EmptyState>当前 Manifest 没有任何页面，请返回配置后重新生成。</EmptyState>
        )}
      </main>
    </div>
  );
}

function PreviewBar({ project, manifest, onBack, onUpdate }: Props) {
  // A local copy, so that the bar can show the published state as soon as the call succeeds,
  // whether or not the parent has passed down the new project.
  const [published, setPublished] = useState(project.status === 'published');
  const action = useAction('publication', project, '发布失败');
  // Catches up when the project becomes published by another way than this button. React allows
  // setting state during render under a condition like this one: it renders again at once, and the
  // check on published keeps that from looping.
  if (project.status === 'published' && !published) setPublished(true);
  const idleLabel = published ? '已生成正式模型' : '生成正式模型';

  function onPublished(publishedProject: Project): void {
    onUpdate(publishedProject);
    setPublished(true);
  }
  // The button is disabled while the action is busy and once the model is published, so a further
  // click starts no second publication. The action's error appears below the bar.
  const publish = () => action.run({ task: () => api.publish(project.id, project.tenantId), onDone: onPublished });

  return (
    <>
      <div className="preview-bar">
        <Button onClick={onBack}>
          <ArrowLeft size={16} />
          返回配置
        </Button>
        <span className="badge">{`Manifest ${manifest.version}`}</span>
        <Chip tone={published ? 'live' : 'neutral'}>{published ? '正式模型' : '预览环境'}</Chip>
        <Button tone="primary" disabled={action.busy || published} onClick={publish}>
          <Rocket size={16} />
          {action.busy ? '处理中…' : idleLabel}
        </Button>
      </div>
      <ErrorLine text={action.error} />
    </>
  );
}

/**
 * The member is optional. Without one the name reads as unauthenticated, the line of roles stays
 * empty and the avatar is made from '?'.
 */
function PageHeader({ module, page, member }: { module?: ManifestModule; page: ManifestPage; member?: AccessMember }) {
  const name = member && displayUser(member.user);
  return (
    <header className="runtime-header">
      <div>
        <span className="eyebrow">{module?.label}</span>
        <h1>{page.title}</h1>
        <p>{page.description}</p>
      </div>
      <div className="runtime-user">
        <div>
          <strong {...untranslated}>{name ?? localText('未认证', 'Unauthenticated')}</strong>
          <small {...untranslated}>{member?.membership.roles.map(roleLabel2).join(' · ')}</small>
        </div>
        <span className="avatar">{initialOf(name ?? '?')}</span>
      </div>
    </header>
  );
}
