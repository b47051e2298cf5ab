/*
 * Holds the state of the team page and the three changes an operator can make to it: invite,
 * update and revoke. Each change goes through `change`, which runs the request under a marker,
 * puts up the notice it returns and then reloads the directory quietly. The markers are `invite`
 * or the id of the affected record, and the components compare them with `actions.busy` to lock
 * the right control.
 */
import { useState } from 'react';
import { emptiedIfSent } from '../../../kit/emptied-if-sent.ts';
import { useActions } from '../../../kit/use-actions.ts';
import { useRemote } from '../../../kit/use-remote.ts';
import type { OperatorInvitation, PlatformOperator, PlatformTeamDirectory } from '../../../lib/platform-team.ts';
import { get, patch, post, remove, requestData } from '../../../lib/service.ts';

const loadPlatformTeam = () => requestData<PlatformTeamDirectory>(get('platform/operators'), '平台团队读取失败');

export type PlatformTeam = ReturnType<typeof usePlatformTeam>;

export function usePlatformTeam() {
  const actions = useActions();
  const { data: directory, loading, reloadQuietly } = useRemote(actions, loadPlatformTeam, { lastStartedWins: true });
  const [email, setEmail] = useState('');
  const [role, setRole] = useState('analyst');
  const [inviteUrl, setInviteUrl] = useState('');

  /** `send` gives the notice. */
  const change = (marker: string, send: () => Promise<string>) =>
    actions.run(marker, async () => {
      // The notice waits for `send` and comes before the reload. If `send` rejects, neither the
      // notice nor the reload happens.
      actions.setNotice(await send());
      await reloadQuietly();
    });

  const inviteOperator = () =>
    change('invite', async () => {
      // Takes away the link of an earlier invitation first, so that after a failed request it
      // can't be mistaken for the link of the new one.
      setInviteUrl('');
      const created = await requestData<{ inviteUrl: string }>(
        post('platform/operators', { email, role }),
        '邀请创建失败',
      );
      setInviteUrl(created.inviteUrl);
      // `held` is the field's text at this moment and `email` the text that was sent; both are
      // passed because the operator may have typed on while the request ran.
      setEmail((held) => emptiedIfSent(held, email, ''));
      return `已为 ${email.trim().toLowerCase()} 创建一次性邀请链接。`;
    });

  // Sends either a role or a status, never the whole operator, so a change to one doesn't send a
  // possibly outdated value of the other.
  const updateOperator = (operator: PlatformOperator, update: { role: string } | Pick<PlatformOperator, 'status'>) =>
    change(operator.id, async () => {
      await requestData(patch(`platform/operators/${operator.id}`, update), '成员权限更新失败');
      return `${operator.email} 的平台权限已经更新。`;
    });

  const revokeOperatorInvitation = (invitation: OperatorInvitation) =>
    change(invitation.id, async () => {
      await requestData(remove(`platform/operator-invitations/${invitation.id}`), '邀请撤销失败');
      return `${invitation.email} 的待接受邀请已经撤销。`;
    });

  return {
    actions,
    directory,
    loading,
    canManage: Boolean(directory?.permissions.canManage),
    form: { email, setEmail, role, setRole },
    inviteUrl,
    inviteOperator,
    updateOperator,
    revokeOperatorInvitation,
  };
}
