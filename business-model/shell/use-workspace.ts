/*
 * Brings the workspace up when the hook mounts and keeps what it loads in React state. Start-up
 * reads the configuration, finishes a login and, if that succeeds, loads the first tenant with its
 * lists. A failure ends as a sign-in prompt, a notice, or both. Afterwards a window event reloads
 * the members of the loaded tenant.
 */
import { useEffect, useState } from 'react';
import { api } from '../api/api.ts';
import { clearOidcSession, completeOidcLogin } from '../api/oidc.ts';
import type { RuntimeConfig } from '../api/runtime-config.ts';
import type { AccessMember } from '../domain/access-control.ts';
import { MEMBERS_CHANGED } from '../domain/members-changed.ts';
import type { ModelTemplate, Project, Tenant } from '../domain/project.ts';
import { failureText } from '../kit/failure.ts';

export type Workspace = ReturnType<typeof useWorkspace>;

/** Runs the start-up once, and holds what it loads: who is signed in, and the first tenant's lists. */
export function useWorkspace() {
  const [loading, setLoading] = useState(true);
  const [runtimeConfig, setRuntimeConfig] = useState<RuntimeConfig>();
  const [signIn, setSignIn] = useState({ required: false, error: '' });
  const [notice, setNotice] = useState('');
  // React calls the function itself for the first value, so the id is read on mount and not on
  // each render.
  const [activeUserId, setActiveUserId] = useState(api.activeUserId);
  const [tenant, setTenant] = useState<Tenant>();
  const [templates, setTemplates] = useState<ModelTemplate[]>([]);
  const [projects, setProjects] = useState<Project[]>([]);
  const [members, setMembers] = useState<AccessMember[]>([]);

  // The tenant comes first because projects and members are asked for by its id. With no tenant
  // the templates are still set, and the remaining lists stay empty.
  async function loadBusinessData(): Promise<void> {
    const [[firstTenant], loadedTemplates] = await Promise.all([api.tenants(), api.templates()]);
    setTenant(firstTenant);
    setTemplates(loadedTemplates);
    if (!firstTenant) return;
    setProjects(await api.projects(firstTenant.id));
    setActiveUserId(api.activeUserId());
    setMembers(await api.accessMembers(firstTenant.id));
  }

  async function startUp(): Promise<void> {
    // Declared outside the `try` so that the `catch` can tell a failed configuration request from
    // a failure after it.
    let config: RuntimeConfig | undefined;
    try {
      config = await api.runtimeConfig();
      setRuntimeConfig(config);
      if (await completeOidcLogin(config)) await loadBusinessData();
      else setSignIn({ required: true, error: '' });
    } catch (failure) {
      const error = failureText(failure, '加载失败');
      const needsSignIn = config?.authenticationMode === 'oidc' || Boolean(api.bearerAccessToken());
      if (needsSignIn) setSignIn({ required: true, error });
      // Without a configuration there is no sign-in screen to show the failure on.
      if (!needsSignIn || !config) setNotice(error);
    } finally {
      setLoading(false);
    }
  }

  // `void` drops the promise, since an effect may return only a cleanup function or nothing.
  useEffect(() => void startUp(), []);

  const tenantId = tenant?.id;
  useEffect(() => {
    if (tenantId === undefined) return;
    // A failed refresh leaves the previous members in place and only shows a notice.
    const refreshMembers = () =>
      api.accessMembers(tenantId).then(setMembers, (failure) => setNotice(failureText(failure, '成员目录刷新失败')));
    window.addEventListener(MEMBERS_CHANGED, refreshMembers);
    return () => window.removeEventListener(MEMBERS_CHANGED, refreshMembers);
  }, [tenantId, activeUserId]);

  // The id lives both in `api` and in state, and both must change together: the state copy
  // triggers the render and picks `activeMember`.
  function changeActiveUser(userId: string): void {
    api.setActiveUserId(userId);
    setActiveUserId(userId);
  }

  function signOut(): void {
    clearOidcSession();
    setSignIn({ required: true, error: '' });
  }

  // `activeMember` is derived on each render, so it is undefined until a loaded member matches the
  // active id.
  return {
    loading,
    runtimeConfig,
    signIn,
    notice,
    activeUserId,
    activeMember: members.find((member) => member.user?.id === activeUserId),
    tenant,
    templates,
    projects,
    members,
    setProjects,
    closeNotice: () => setNotice(''),
    changeActiveUser,
    signOut,
  };
}
