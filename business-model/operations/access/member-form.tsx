/*
 * Shows the form that creates a tenant member whose access is limited to the current project.
 * Field values live in useForm, and the add button stays disabled while an action is busy or
 * isComplete rejects the values. A click hands action.run the create request, a reload that also
 * notifies the shell, and the step that finishes the form. The role picker holds no state of its
 * own: it reports each new list of codes back to the form.
 */
import { UserPlus } from 'lucide-react';
import { api } from '../../api/api.ts';
import type { RoleDefinition } from '../../domain/access-control.ts';
import { MEMBERS_CHANGED } from '../../domain/members-changed.ts';
import type { Project } from '../../domain/project.ts';
import { Button, Field } from '../../kit/controls.tsx';
import { Card } from '../../kit/layout.tsx';
import type { Action } from '../../kit/use-action.ts';
import { useForm } from '../../kit/use-form.ts';

/**
 * One role is chosen from the start, so typing a name and an email is enough to complete the form.
 */
const BLANK = { displayName: '', email: '', issuer: '', subject: '', roles: ['ROLLOUT_OPERATOR'] };

function isComplete({ displayName, email, issuer, subject, roles }: typeof BLANK): boolean {
  // Compares emptiness, not content: two blanks or two filled fields pass, while an issuer with a
  // blank subject gives false === true and fails.
  const bothOrNeither = !issuer.trim() === !subject.trim();
  return Boolean(displayName.trim() && email.trim()) && roles.length > 0 && bothOrNeither;
}

interface Props {
  project: Project;
  roles: RoleDefinition[];
  action: Action;
  reload: () => Promise<boolean>;
}

export function MemberForm({ project, roles, action, reload }: Props) {
  const { values, bind, finish } = useForm(BLANK);

  function createMember() {
    // A blank issuer or subject goes out as undefined, not as an empty string. The scope and the
    // single project id belong together: they confine the member to this project.
    return api.createAccessMember({
      tenantId: project.tenantId,
      email: values.email,
      displayName: values.displayName,
      oidcIssuer: values.issuer.trim() || undefined,
      oidcSubject: values.subject.trim() || undefined,
      roles: values.roles,
      projectScope: 'SELECTED',
      projectIds: [project.id],
    });
  }

  /** The shell outlives this page, so it is told of the member even when the page has been left. */
  async function reloadAndTellShell(): Promise<boolean> {
    // The event waits for the reload to settle and goes out whether it answers true or false. The
    // answer is passed on because the caller of reload expects it.
    const stillOpen = await reload();
    window.dispatchEvent(new Event(MEMBERS_CHANGED));
    return stillOpen;
  }

  return (
    <Card title="添加项目成员" caption="创建账户并限制到当前项目；后续可通过成员 API 调整范围和组合角色。">
      <div className="form-grid">
        <Field label="姓名" aria-label="成员姓名" {...bind('displayName')} />
        <Field label="邮箱" aria-label="成员邮箱" type="email" {...bind('email')} />
      </div>
      <Field
        label="OIDC Issuer（生产可选）"
        aria-label="OIDC Issuer"
        placeholder="https://id.example.com"
        {...bind('issuer')}
      />
      <Field label="OIDC Subject（与 Issuer 同填）" aria-label="OIDC Subject" {...bind('subject')} />
      <RolePicker roles={roles.filter(({ code }) => code !== 'TENANT_ADMIN')} {...bind('roles')} />
      <Button
        tone="primary"
        disabled={action.busy || !isComplete(values)}
        onClick={() =>
          action.run({
            task: createMember,
            reload: reloadAndTellShell,
            // These are the values of the render that was clicked, the same ones createMember
            // sends, so later typing does not change them.
            onDone: () => finish(values, BLANK),
            success: '租户成员和项目权限已保存',
          })
        }
      >
        <UserPlus size={16} />
        {action.busy ? '保存中…' : '添加成员'}
      </Button>
    </Card>
  );
}

interface PickerProps {
  roles: RoleDefinition[];
  /** Role codes, in the order in which they were chosen. */
  value: string[];
  onChange: (value: string[]) => void;
}

function RolePicker({ roles, value, onChange }: PickerProps) {
  return (
    <div className="role-picker">
      {roles.map(({ code, label }) => {
        const selected = value.includes(code);
        // Builds a new array instead of changing value. With A and B chosen, clicking A leaves B,
        // and clicking A again gives B, A.
        const toggle = () => onChange(selected ? value.filter((other) => other !== code) : [...value, code]);
        return (
          <Button key={code} className={selected ? 'selected' : undefined} aria-pressed={selected} onClick={toggle}>
            {label}
          </Button>
        );
      })}
    </div>
  );
}
