/*
 * Describes the platform operator invitation as data and leaves the joining itself to the shared
 * JoinCard.
 */
import { WorkbenchNav } from '../../../kit/chrome.tsx';
import { type InvitationKind, JoinCard } from '../../../kit/join-card.tsx';
import { labelOf } from '../../../lib/labels.ts';
import { platformRoleLabels } from '../../../lib/operators.ts';
import type { OperatorInvitationPreview } from '../../../lib/platform-team.ts';

/**
 * Only ready reads the invitation, to show the offered role and its expiry before the operator
 * confirms. The accepted text is fixed and leads to the platform overview, whatever the role.
 */
const operatorInvitation: InvitationKind<OperatorInvitationPreview, unknown> = {
  path: 'platform/operator-invitations/accept',
  kicker: 'PAMU CONTROL · VERIFIED OPERATOR',
  loading: { title: '正在验证平台邀请。', text: '身份、邮箱与最小权限必须同时匹配。' },
  back: ['返回 PAMU →', '/quelm/'],
  // Typed by OperatorInvitationPreview, so the role and expiry are checked against what the
  // preview really holds.
  ready: ({ invitation }) => ({
    team: 'PAMU Platform',
    facts: [
      ['平台角色', labelOf(platformRoleLabels, invitation.role)],
      ['有效期至', invitation.expiresAt],
    ],
    button: '确认加入平台团队',
    note: '接受后，每个操作仍会由服务端重新验证角色。',
  }),
  accepted: () => ({
    title: '平台身份已启用。',
    text: '你现在只拥有被授予角色所需的最小访问范围。',
    link: ['进入平台控制台 →', '/quelm/platform'],
  }),
};

export function PlatformJoinPage() {
  return (
    <main className="join-workspace">
      <WorkbenchNav caption="Platform Invitation" />
      <JoinCard kind={operatorInvitation} />
    </main>
  );
}
