/*
 * Renders one role binding and lets the user ask whether a permission from it would be granted,
 * for the tenant or for one project. The selections and the busy flag are local to the card, while
 * the answer appears in the page's shared message, since the check is passed to the session and
 * returns nothing here.
 */
import { useState } from 'react';
import type { PermissionCheck, RoleBinding } from './identity-session.ts';

interface BindingProps {
  binding: RoleBinding;
  checkPermission(check: PermissionCheck): Promise<void>;
}

/** "*" cannot be checked itself; "READ" stands in for it. */
function checkablePermissions({ permissions }: RoleBinding): string[] {
  // For example, ["*", "WRITE"] becomes ["WRITE", "READ"], and ["READ", "*"] becomes ["READ"],
  // because the set drops the duplicate.
  const named = permissions.filter((permission) => permission !== '*');
  return permissions.includes('*') ? [...new Set([...named, 'READ'])] : named;
}

export function Binding({ binding, checkPermission }: BindingProps) {
  const { scopeId, scope, projects, applications } = binding;
  const permissions = checkablePermissions(binding);
  // The initial value is read on the first render only, so a refreshed binding does not reset the
  // choice. An empty list gives '', which disables the button.
  const [permission, setPermission] = useState(permissions[0] ?? '');
  const [projectId, setProjectId] = useState('');
  const [busy, setBusy] = useState(false);

  async function check() {
    setBusy(true);
    // No project is held as '' in the select; turning it into undefined makes JSON.stringify leave
    // the key out of the request.
    await checkPermission({ scopeId, permission, projectId: projectId || undefined });
    setBusy(false);
  }

  return (
    <section className="identity-card">
      <h2>{scope.label}</h2>
      <p>角色：{binding.roles.join(' / ')}</p>
      <small>
        范围：{scope.type} · 版本 {binding.revision}
      </small>
      {projects && (
        <p>项目：{binding.projectScope === 'ALL' ? '本租户全部项目' : projects.map(({ label }) => label).join('、')}</p>
      )}
      {applications && <p>卡商应用：{applications.map(({ externalId }) => externalId).join('、') || '未登记'}</p>}
      {scope.externalId && <p>业务引用：{scope.externalId}（未开通资金服务）</p>}
      <label>
        权限
        <select value={permission} onChange={(event) => setPermission(event.target.value)}>
          {permissions.map((code, place) => (
            <option key={place} value={code}>
              {code}
            </option>
          ))}
        </select>
      </label>
      {projects && (
        <label>
          项目
          <select value={projectId} onChange={(event) => setProjectId(event.target.value)}>
            <option value="">租户范围（不指定项目）</option>
            {projects.map(({ id, label }) => (
              <option key={id} value={id}>
                {label}
              </option>
            ))}
          </select>
        </label>
      )}
      <button type="button" disabled={busy || !permission} onClick={check}>
        校验此权限（不执行业务）
      </button>
    </section>
  );
}
