/*
 * Builds the organisation page around one useOrganization call, whose result is handed down to
 * each panel that acts on it. The hook's record is the portal: while it is absent the hero and
 * toolbar show fallback texts, and Workspace decides what the main area holds. That area is a
 * prompt to create an application, nothing, the claim card, or the full set of security, member,
 * approval and audit panels. Handlers called in the panels change the hook's state, and Messages
 * below the workspace is given the hook's actions to report on them.
 */
import { Facts, Hero, NoApplication, Note, SectionHeading, TitleLines } from '../../../kit/blocks.tsx';
import { type NavLink, WorkbenchFooter, WorkbenchNav } from '../../../kit/chrome.tsx';
import { Button } from '../../../kit/controls.tsx';
import { ApplicationSelect } from '../../../kit/fields.tsx';
import { Messages } from '../../../kit/messages.tsx';
import { type Step, Steps } from '../../../kit/steps.tsx';
import { initialsOf } from '../../../lib/format.ts';
import { forApplication } from '../../../lib/navigation.ts';
import { launchStatusOf, mayManage, type OrganizationPortal } from '../../../lib/organization.ts';
import { ApprovalPanel } from './approval-panel.tsx';
import { AuditPanel } from './audit-panel.tsx';
import { InviteLink, MemberPanel } from './member-panel.tsx';
import { type Organization, type PanelProps, useOrganization } from './use-organization.ts';

/**
 * A function because the demand link carries the selected application and must be rebuilt when the
 * selection changes. The other targets are fixed paths.
 */
const linksFor = (applicationId: string): NavLink[] => [
  ['需求雷达', forApplication('/quelm/provider/demand', applicationId)],
  ['PAMU Control', '/quelm/platform'],
  ['Catalog', '/quelm/provider/catalog'],
  ['Developer', '/quelm/provider/developer'],
  ['Adapter', '/quelm/provider/adapter-studio'],
];

/**
 * Display text for the explanatory steps; no entry here performs a check.
 */
const GATES: Step[] = [
  { number: '01', title: 'Trusted Identity', note: '读取可信身份网关注入的用户身份' },
  { number: '02', title: 'Organization', note: '每份卡商申请对应唯一组织' },
  { number: '03', title: 'Role Guard', note: 'Owner · Admin · Developer · Viewer' },
  { number: '04', title: 'Data Scope', note: '先验证成员，再查询组织数据' },
  { number: '05', title: 'Audit Trail', note: '记录谁在什么时候改变了什么' },
];

/**
 * Without a portal there is no user to judge yet, so the text says verification is under way.
 * After that only the source 'gateway' counts as a verified identity; every other source is
 * labelled as local development.
 */
function identityStatusOf(portal: OrganizationPortal | undefined): string {
  if (!portal) return '正在验证身份';
  return portal.user.source === 'gateway' ? '可信身份已验证' : '本地开发身份';
}

/**
 * Stands in for the panels while the portal says needsBootstrap, and names the user and brand that
 * the claim will tie together. The button is disabled during any running action, but its label
 * changes only in the 'claiming' phase, the marker that claimOrganization passes on.
 */
function ClaimView({ organization, portal: { user, application } }: PanelProps) {
  return (
    <section className="organization-bootstrap card">
      <span className="eyebrow">01 · CLAIM WORKSPACE</span>
      <div className="record-header">
        <i className="avatar">{initialsOf(user.displayName)}</i>
        <div>
          <small>当前验证身份</small>
          <strong>{user.displayName}</strong>
          <small>{user.email}</small>
        </div>
      </div>
      <h2>
        <TitleLines title={['由这个身份负责', `${application.brand}。`]} emphasised />
      </h2>
      <p>认领后，当前身份将成为唯一Owner。组织数据不会自动对其他登录用户开放。</p>
      <Button tone="primary" disabled={organization.isBusy} onClick={organization.claimOrganization}>
        {organization.phase === 'claiming' ? '正在建立…' : '建立组织边界'}
      </Button>
    </section>
  );
}

function SecurityBoundary() {
  return (
    <section className="security-boundary card inverse">
      <SectionHeading eyebrow="01 · SECURITY BOUNDARY" title={['安全不是一个开关。', '是五道连续的门。']} />
      <Steps steps={GATES} />
      <Note className="boundary-ready ready" mark="✓" title="应用边界已收口">
        每一项卡商管理操作都按组织与角色校验，邀请已经可以生成；身份网关的访问权限仍需由部署管理员单独开通。
      </Note>
    </section>
  );
}

/**
 * The order of the checks matters, as each return relies on the ones before it. The missing
 * application comes first, because the later test for a portal would otherwise leave the area
 * blank instead of showing the prompt.
 */
function Workspace({ organization }: { organization: Organization }) {
  const portal = organization.record;
  if (organization.hasNoApplication) {
    return <NoApplication title="先建立一份卡商申请。" text="组织边界必须绑定到真实存在的卡商项目。" />;
  }
  // Nothing is drawn without a record; the page's Messages sits outside this component and stays
  // in place. Past this line portal is defined, as PanelProps requires.
  if (!portal) return null;
  // Has to precede the panels, which manage an organisation that has not been claimed yet at this
  // point.
  if (portal.needsBootstrap) return <ClaimView organization={organization} portal={portal} />;
  return (
    <>
      <SecurityBoundary />
      <div className="organization-grid columns">
        <MemberPanel organization={organization} portal={portal} />
        <ApprovalPanel organization={organization} portal={portal} />
      </div>
      <AuditPanel audits={portal.audits ?? []} />
    </>
  );
}

/**
 * Everything read from the portal here has a fallback, since the first render comes before any
 * data: the role shows as unclaimed and the member count as 0. Workspace gets the whole hook
 * result and takes the portal from it again, so both work on the same record.
 */
export function ProviderOrganizationPage() {
  const organization = useOrganization();
  const { actions, current, record: portal } = organization;
  return (
    <main className="organization-page">
      <WorkbenchNav caption="Organization Space" links={linksFor(current.applicationId)} />
      <Hero
        className="organization-hero"
        eyebrow="PAMU LINK · ORGANIZATION CONTROL"
        title={['一个身份。', '一条边界。', '每一次都能追溯。']}
        text="进入生产之前，先把成员、权限、数据范围和审批责任说清楚，之后的每一次改变才有人负责、有据可查。"
      >
        <aside className="hero-box record-header">
          <i className="avatar">✓</i>
          <div>
            <span className="eyebrow">IDENTITY-AWARE</span>
            <strong>{identityStatusOf(portal)}</strong>
            <small>{portal?.user.email || '身份不会在页面间猜测或伪造'}</small>
          </div>
        </aside>
      </Hero>
      <section className="organization-shell stack">
        <div className="organization-toolbar card">
          <ApplicationSelect current={current} label="当前卡商申请" emptyLabel="暂无申请" />
          <Facts
            items={[
              ['身份角色', portal?.membership?.role ?? '未认领'],
              ['组织成员', portal?.members?.length ?? 0],
              ['上线状态', launchStatusOf(portal)],
            ]}
          />
        </div>
        {/* The link is shown only once, so it also needs a place when the panel that made it is not there. */}
        {!(portal && mayManage(portal)) && <InviteLink organization={organization} />}
        <Workspace organization={organization} />
        <Messages actions={actions} page="organization" errorClassName="form-error" />
      </section>
      <WorkbenchFooter
        motto="每个人有边界，每次决定有记录。"
        summary="全量租户边界 · 安全邀请 · 角色管理 · 双人审批 · 全链路审计"
      />
    </main>
  );
}
