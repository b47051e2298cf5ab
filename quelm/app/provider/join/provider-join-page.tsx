/*
 * Describes the page on which an invited member joins a provider organization. The page itself
 * holds no logic: it passes JoinCard a description with the accept path, the texts and two
 * functions that turn service data into what is shown. The assurances below are fixed text.
 */
import { WorkbenchNav } from '../../../kit/chrome.tsx';
import { type InvitationKind, JoinCard } from '../../../kit/join-card.tsx';
import { type Step, Steps } from '../../../kit/steps.tsx';
import { forApplication } from '../../../lib/navigation.ts';
import type { OrganizationInvitationPreview } from '../../../lib/organization.ts';

const ORGANIZATION_PAGE = '/quelm/provider/organization';

/**
 * The first type argument is the preview that ready receives, the second the result that accepted
 * receives.
 */
const memberInvitation: InvitationKind<OrganizationInvitationPreview, { applicationId: string }> = {
  path: 'organizations/invitations/accept',
  kicker: 'PAMU LINK · VERIFIED MEMBERSHIP',
  loading: { title: '正在验证这份邀请。', text: '身份、邮箱和组织边界必须同时匹配。' },
  back: ['返回组织空间 →', ORGANIZATION_PAGE],
  // The role appears both among the facts and on the button, so the invitee confirms the role by
  // name.
  ready: ({ organization, invitation }) => ({
    team: organization.name,
    facts: [
      ['组织', organization.name],
      ['授予角色', invitation.role],
      ['有效期至', invitation.expiresAt],
    ],
    button: `确认以 ${invitation.role} 身份加入`,
    note: '接受后，所有访问都会在服务端按组织与角色校验。',
  }),
  // The link is built from the applicationId of the acceptance result, so it opens the
  // organization just joined; the back link carries no id.
  accepted: ({ applicationId }) => ({
    title: '身份已经进入组织。',
    text: '从现在开始，你只会看到当前组织授权的数据和操作。',
    link: ['进入组织空间 →', forApplication(ORGANIZATION_PAGE, applicationId)],
  }),
};

const ASSURANCES: Step[] = [
  { number: '01', title: '不以链接代替身份', note: '拥有邀请链接，但登录邮箱不匹配，仍然无法加入。' },
  { number: '02', title: '不以页面按钮代替权限', note: '每个API在服务端重新校验组织成员与角色。' },
  { number: '03', title: '访问策略是第一道门', note: '部署管理员还需在身份网关中允许受邀邮箱访问。' },
];

export function ProviderJoinPage() {
  return (
    <main className="join-workspace">
      <WorkbenchNav caption="Secure Invitation" links={[['组织空间', ORGANIZATION_PAGE]]} />
      <JoinCard kind={memberInvitation} />
      <footer className="join-assurance">
        <Steps steps={ASSURANCES} />
      </footer>
    </main>
  );
}
