/*
 * Lays out the whole application: the top bar, the current view, the dialog for a new project and
 * a toast for notices. The workspace supplies the data and the navigation decides what is shown;
 * both come in as props, and the shell keeps no state of its own. What the views change goes back
 * through the navigation's callbacks.
 */
import { CircleAlert, X } from 'lucide-react';
import { AdminRuntime } from '../back-office/admin-runtime.tsx';
import { ModelBuilder } from '../builder/model-builder.tsx';
import { Button } from '../kit/controls.tsx';
import { FaultBoundary } from '../kit/fault-boundary.tsx';
import { CreateProjectDialog } from './create-project-dialog.tsx';
import { ProjectDashboard } from './project-dashboard.tsx';
import { Topbar } from './topbar.tsx';
import type { Navigation } from './use-navigation.ts';
import type { Workspace } from './use-workspace.ts';

interface Props {
  workspace: Workspace;
  navigation: Navigation;
}

// The shell's lists are read only at start-up.
const startAgain = () => location.reload();

export function AppShell({ workspace, navigation }: Props) {
  const { tenant, runtimeConfig, notice } = workspace;
  const { view, project } = navigation;
  // Names what is on screen for both boundaries. It changes with the view or the project, as from
  // runtime:p1 to runtime:p2.
  const subject = `${view}:${project?.id}`;
  // With two boundaries, a fault in the current view leaves the top bar usable. The toast stands
  // outside both and does not depend on either. The projects view gets no way to leave, and
  // signing out is offered only in oidc mode.
  return (
    <div className="app-shell">
      <FaultBoundary subject={subject} onRetry={startAgain}>
        <Topbar
          tenant={tenant}
          view={view}
          project={project}
          members={workspace.members}
          activeUserId={workspace.activeUserId}
          runtimeConfig={runtimeConfig}
          onActiveUserChange={workspace.changeActiveUser}
          onHome={navigation.home}
          onLogout={runtimeConfig?.authenticationMode === 'oidc' ? workspace.signOut : undefined}
        />
      </FaultBoundary>
      <FaultBoundary subject={subject} onRetry={startAgain} onLeave={view === 'projects' ? undefined : navigation.home}>
        <CurrentView workspace={workspace} navigation={navigation} />
        {navigation.creating && tenant && (
          <CreateProjectDialog
            tenant={tenant}
            templates={workspace.templates}
            onClose={navigation.closeDialog}
            onCreated={navigation.created}
          />
        )}
      </FaultBoundary>
      {notice !== '' && (
        <div className="toast" role="alert">
          <CircleAlert size={18} />
          <span>{notice}</span>
          <Button tone="icon" aria-label="关闭" onClick={workspace.closeNotice}>
            <X size={16} />
          </Button>
        </div>
      )}
    </div>
  );
}

function CurrentView({ workspace, navigation }: Props) {
  const { projects, templates } = workspace;
  const { view, project } = navigation;
  // The other views need a project, so without one the dashboard appears whatever the view says.
  // The test also lets the code below use the project without a null check.
  if (view === 'projects' || !project) {
    return (
      <ProjectDashboard
        projects={projects}
        templates={templates}
        onOpen={navigation.open}
        onCreate={navigation.openDialog}
      />
    );
  }
  // A runtime view of a project that has no manifest falls through to the builder.
  if (view === 'runtime' && project.manifest) {
    return (
      <AdminRuntime
        project={project}
        manifest={project.manifest}
        activeMember={workspace.activeMember}
        onBack={navigation.backToBuilder}
        onUpdate={navigation.replace}
      />
    );
  }
  // The template is looked up by the project's model type and is undefined when none matches.
  return (
    <ModelBuilder
      project={project}
      template={templates.find((template) => template.type === project.modelType)}
      onUpdate={navigation.replace}
      onPreview={navigation.preview}
    />
  );
}
