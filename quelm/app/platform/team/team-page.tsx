/*
 * Puts together the platform team page from one call of `usePlatformTeam`, whose result is handed
 * to the panels so that they share the same directory, form and busy marker. An operator with the
 * right to manage can fill in the invitation form, whose answer supplies the link shown above it.
 * Changes made in the lists go through the same object, so their notices and errors come out in
 * the one message area. Until the directory arrives, the identity card shows placeholders and the
 * management panels stay hidden.
 */
import { Hero, SectionHeading } from '../../../kit/blocks.tsx';
import { type NavLink, WorkbenchNav } from '../../../kit/chrome.tsx';
import { Button } from '../../../kit/controls.tsx';
import { optionsOf, SelectField, TextField } from '../../../kit/fields.tsx';
import { Messages } from '../../../kit/messages.tsx';
import { Steps } from '../../../kit/steps.tsx';
import { copyText } from '../../../lib/clipboard.ts';
import { ordinalOf } from '../../../lib/format.ts';
import { labelOf } from '../../../lib/labels.ts';
import { platformRoleLabels } from '../../../lib/operators.ts';
import { platformRoleDescriptions, platformRoles } from '../../../lib/platform-team.ts';
import { OperatorList, PendingInvitations, SecurityHistory } from './directory.tsx';
import { type PlatformTeam, usePlatformTeam } from './use-platform-team.ts';

const LINKS: NavLink[] = [
  ['平台总览', '/quelm/platform'],
  ['目录审核', '/quelm/platform/catalog'],
  ['卡商工作台', '/quelm/provider'],
];

/**
 * Built once when the module loads, as the roles are constants. The order of `platformRoles` sets
 * both the order of the steps and their numbers, so moving a role there renumbers it here.
 */
const ROLE_MAP = platformRoles.map((role, index) => ({
  number: ordinalOf(index),
  title: platformRoleLabels[role],
  note: platformRoleDescriptions[role],
}));

/**
 * The link lives only in the hook's state, so reloading the page drops it and it has to be copied
 * or passed on before then.
 */
function OneTimeLink({ url }: { url: string }) {
  return (
    <section className="platform-invite-once shown-once inverse">
      <span className="eyebrow">只显示一次</span>
      <strong>把安全邀请链接发送给受邀成员</strong>
      <code>{url}</code>
      <Button tone="primary" onClick={() => copyText(url)}>
        复制链接
      </Button>
    </section>
  );
}

function InvitePanel({ team }: { team: PlatformTeam }) {
  // The inputs are controlled by the hook's state, which lets a successful invitation update the
  // email field from outside this panel.
  const { email, setEmail, role, setRole } = team.form;
  // Must be the same marker that `inviteOperator` passes to `change`; otherwise the button would
  // stay enabled while the request runs and could send a second invitation.
  const inviting = team.actions.busy === 'invite';
  // The button trims the email just for its own check, so a field of spaces keeps it disabled.
  // Whether the text is a proper address isn't checked by the button.
  return (
    <section className="platform-team-invite card">
      <SectionHeading
        eyebrow="ADD OPERATOR"
        title="邀请平台成员"
        text="链接不能代替身份；只有登录邮箱与邀请邮箱一致时才能接受。"
      />
      <div className="columns">
        <TextField label="工作邮箱" type="email" placeholder="name@company.example" value={email} onValue={setEmail} />
        <SelectField label="最小角色" options={optionsOf(platformRoleLabels)} value={role} onValue={setRole} />
      </div>
      <Button tone="primary" disabled={inviting || !email.trim()} onClick={team.inviteOperator}>
        {inviting ? '创建中…' : '创建安全邀请'}
      </Button>
    </section>
  );
}

export function PlatformTeamPage() {
  const team = usePlatformTeam();
  const { directory, canManage, inviteUrl } = team;
  // Undefined until the directory has loaded, hence the fallback texts for the email and role
  // below.
  const caller = directory?.currentOperator;
  return (
    <main className="platform-team-page">
      <WorkbenchNav caption="Platform Team" links={LINKS} />
      <Hero
        className="platform-team-hero"
        eyebrow="IDENTITY · LEAST PRIVILEGE"
        title={['每个人，只拥有', '完成工作所需的权限。']}
        text="平台角色只能通过绑定邮箱的一次性邀请加入。角色变更、停用与接受邀请，都会留下不可篡改的安全记录。"
      >
        <aside className="hero-box identity-card">
          <small>当前身份</small>
          <strong>{caller?.email ?? '正在验证'}</strong>
          <span className="chip">{labelOf(platformRoleLabels, caller?.role ?? '', '—')}</span>
        </aside>
      </Hero>
      <section className="platform-team-shell stack">
        <div className="platform-role-map">
          <Steps steps={ROLE_MAP} />
        </div>
        <Messages actions={team.actions} page="platform" />
        {inviteUrl && <OneTimeLink url={inviteUrl} />}
        {canManage && <InvitePanel team={team} />}
        <div className="platform-team-grid columns">
          <OperatorList team={team} />
          <PendingInvitations team={team} />
        </div>
        {canManage && <SecurityHistory audit={directory?.audit ?? []} />}
      </section>
    </main>
  );
}
