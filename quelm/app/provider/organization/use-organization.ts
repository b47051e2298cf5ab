/*
 * Holds the state and the server requests behind the organisation page. useApplicationRecord
 * supplies the selected application, its portal record and the change function; each request made
 * here goes through change under a marker that the panels can compare with phase. Most requests
 * need only fixed texts and share perform, whereas inviting and revoking also touch the invite
 * link and call change themselves. Email, chosen role and link are local state, and no onSwitch is
 * passed, so they stay when another application is selected.
 */
import { useState } from 'react';
import { emptiedIfSent } from '../../../kit/emptied-if-sent.ts';
import { useApplicationRecord } from '../../../kit/use-application-record.ts';
import { copyText } from '../../../lib/clipboard.ts';
import { isOwner, type OrganizationPortal, type ProductionDecision } from '../../../lib/organization.ts';
import { get, patch, post, remove, requestData, type ServiceRequest } from '../../../lib/service.ts';

/**
 * Typed over ProductionDecision, so adding a decision without a text fails to compile.
 */
const DECISION_NOTICES: Record<ProductionDecision, string> = {
  approved: '上线申请已批准。',
  rejected: '上线申请已驳回。',
  cancelled: '上线申请已撤销。',
};

/**
 * Defined outside the hook, which keeps the function identical from render to render.
 */
const loadOrganizationPortal = (applicationId: string) =>
  requestData<OrganizationPortal>(get('organizations/portal', { applicationId }), '组织工作台读取失败');

export type Organization = ReturnType<typeof useOrganization>;

export function useOrganization() {
  const page = useApplicationRecord({ read: loadOrganizationPortal, clearsOnFailure: true, acceptsAfterSwitch: true });
  const { actions, record: portal } = page;
  const { applicationId } = page.current;
  const [email, setEmail] = useState('');
  // The raw choice, kept apart from the effective role: 'admin' reads as 'developer' while the
  // loaded portal is not the caller's own, and as 'admin' again once isOwner holds.
  const [chosenRole, setRole] = useState('developer');
  const [inviteUrl, setInviteUrl] = useState('');

  // The choice outlives a switch to an organisation in which the caller may not grant it.
  const role = chosenRole === 'admin' && portal && !isOwner(portal) ? 'developer' : chosenRole;

  // For requests whose answer is not needed: the success text ignores it. The request is described
  // beforehand but sent only when change runs the callback.
  const perform = (marker: string, request: ServiceRequest, texts: { done: string; failed: string }) =>
    page.change(
      marker,
      () => requestData(request, texts.failed),
      () => texts.done,
    );

  const claimOrganization = () =>
    perform('claiming', post('organizations/bootstrap', { applicationId }), {
      done: '组织边界已建立，当前身份成为Owner。',
      failed: '组织边界创建失败',
    });

  const requestProduction = () =>
    perform('requesting', post('production-requests', { applicationId }), {
      done: '上线申请已提交。必须由另一名Owner或Admin审批。',
      failed: '上线申请提交失败',
    });

  const decideProductionRequest = (id: string, decision: ProductionDecision) =>
    perform('deciding', patch(`production-requests/${id}`, { decision }), {
      done: DECISION_NOTICES[decision],
      failed: '审批操作失败',
    });

  const changeMemberRole = (id: string, newRole: string) =>
    perform('member', patch(`organizations/members/${id}`, { role: newRole }), {
      done: '成员角色已更新。',
      failed: '角色更新失败',
    });

  const removeMember = (id: string) =>
    perform('member', remove(`organizations/members/${id}`), {
      done: '成员已移出组织，后续API访问将被拒绝。',
      failed: '成员移除失败',
    });

  // Bypasses perform because the answer carries the link.
  const inviteMember = () =>
    page.change(
      'inviting',
      () => {
        // Removes the previous link first, so a failed attempt does not leave an older link
        // looking like the new one.
        setInviteUrl('');
        const request = post('organizations/invitations', { applicationId, email, role });
        return requestData<{ inviteUrl: string }>(request, '成员邀请创建失败');
      },
      (created) => {
        setInviteUrl(created.inviteUrl);
        // held is the field when the answer arrives, email the value that was sent; comparing them
        // lets text typed in between be told apart.
        setEmail((held) => emptiedIfSent(held, email, ''));
        return '邀请链接已生成，仅显示这一次。';
      },
    );

  const revokeMemberInvitation = (id: string) =>
    page.change(
      'member',
      () => requestData(remove(`organizations/invitations/${id}`), '邀请撤销失败'),
      () => {
        // The link is stored without an invitation id, so it is dropped whichever invitation was
        // revoked.
        setInviteUrl('');
        return '邀请已撤销，原链接立即失效。';
      },
    );

  // When copying does not succeed the notice asks for a manual copy, which works because
  // InviteLink prints the link in full.
  async function copyInviteLink(): Promise<void> {
    const copied = await copyText(inviteUrl);
    actions.setNotice(copied ? '邀请链接已复制。请仅发给这份邀请中的邮箱拥有者。' : '请手动复制邀请链接。');
  }

  return {
    ...page,
    form: { email, setEmail, role, setRole },
    inviteUrl,
    claimOrganization,
    requestProduction,
    decideProductionRequest,
    changeMemberRole,
    removeMember,
    inviteMember,
    revokeMemberInvitation,
    copyInviteLink,
  };
}

/** What the panels of a loaded organisation are given. */
export interface PanelProps {
  organization: Organization;
  /**
   * Required here, unlike the hook's record, so callers must check for a portal first.
   */
  portal: OrganizationPortal;
}
