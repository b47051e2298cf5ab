/*
 * Draws the bar above the views: the way home, the path to the current view, the environment, and
 * the controls for the active identity. It holds no state, so each click or selection goes
 * straight to a callback from the parent. The full props are spread into the breadcrumbs and the
 * identity switcher, which each take what they need.
 */
import { ArrowLeft, ChevronRight, Settings, Sparkles } from 'lucide-react';
import type { RuntimeConfig } from '../api/runtime-config.ts';
import type { AccessMember } from '../domain/access-control.ts';
import { displayProject, displayUser, roleLabel2 } from '../domain/display-locale.ts';
import type { Project, Tenant } from '../domain/project.ts';
import { entryOf } from '../domain/tables.ts';
import { Button, Options } from '../kit/controls.tsx';
import { initialOf } from '../kit/format.ts';
import { untranslated } from '../kit/untranslated.ts';
import type { View } from './use-navigation.ts';

interface Props {
  tenant?: Tenant;
  view: View;
  project?: Project;
  members: AccessMember[];
  activeUserId: string;
  runtimeConfig?: RuntimeConfig;
  onActiveUserChange: (userId: string) => void;
  onHome: () => void;
  /**
   * Leaving this out removes the logout button altogether.
   */
  onLogout?: () => void;
}

/**
 * Modes missing from this table are labelled as local identity. In development mode outside
 * production the bar therefore reads 开发环境 · 本地身份.
 */
const modeLabels = { platform: 'IXU', oidc: 'OIDC' };

// The phone's presentation finds the parts of the bar by their classes, and keeps only a few of them.
export function Topbar(props: Props) {
  const { tenant, members, activeUserId, runtimeConfig, onHome, onLogout } = props;
  // May be undefined, for instance while the member list is empty; the avatar then takes its
  // initial from the tenant's name, or from "C" without a tenant.
  const activeMember = members.find((member) => member.user.id === activeUserId);
  // The empty string covers a configuration that has not been supplied: it matches no mode, so the
  // identity switcher stays hidden.
  const mode = runtimeConfig?.authenticationMode ?? '';
  // Anything other than "production", including an absent configuration, is shown as the
  // development environment.
  const environment = runtimeConfig?.environment === 'production' ? '生产环境' : '开发环境';

  return (
    <header className="topbar">
      <button type="button" className="brand" onClick={onHome}>
        <Sparkles size={18} />
        <span>IXU 层级技术模型</span>
      </button>
      <Breadcrumbs {...props} />
      <div className="topbar-actions">
        <span className="environment">
          <i className="status-dot" />
          {`${environment} · ${entryOf(modeLabels, mode) ?? '本地身份'}`}
        </span>
        <Button tone="icon" title="系统设置">
          <Settings size={18} />
        </Button>
        {mode === 'development' && members.length > 0 && <IdentitySwitcher {...props} />}
        {onLogout && <Button onClick={onLogout}>退出</Button>}
        <span className="avatar">
          {initialOf(activeMember ? displayUser(activeMember.user) : (tenant?.name ?? 'C'))}
        </span>
        <a className="map-link" href="/apps/world-map/?view=map" target="_top" aria-label="返回到 IXU 地图">
          <ArrowLeft size={16} />
          返回地图
        </a>
      </div>
    </header>
  );
}

/**
 * The path grows with the state: the project space is always there, an open project adds its name,
 * and the runtime view adds a last step, named as the live back office only for a published
 * project and as a preview otherwise.
 */
function Breadcrumbs({ view, project, onHome }: Props) {
  return (
    <nav className="breadcrumbs">
      <button type="button" onClick={onHome}>
        项目空间
      </button>
      {project && (
        <>
          <ChevronRight size={14} />
          <span {...untranslated}>{displayProject(project).name}</span>
        </>
      )}
      {view === 'runtime' && (
        <>
          <ChevronRight size={14} />
          <span>{project?.status === 'published' ? '正式后台' : '后台预览'}</span>
        </>
      )}
    </nav>
  );
}

/**
 * Shown by the bar only in development mode with at least one member, so the select is not
 * rendered empty.
 */
function IdentitySwitcher({ members, activeUserId, onActiveUserChange }: Props) {
  // The value is the user's id, which the change handler passes up. A member with two roles reads
  // as the name, a dot, and both role labels joined by a slash.
  const options = members.map(({ user, membership }) => ({
    value: user.id,
    label: `${displayUser(user)} · ${membership.roles.map(roleLabel2).join('/')}`,
  }));
  return (
    <label className="identity-switcher">
      <span>当前身份</span>
      <select
        aria-label="当前登录身份"
        value={activeUserId}
        onChange={(event) => onActiveUserChange(event.target.value)}
      >
        <Options options={options} />
      </select>
    </label>
  );
}
