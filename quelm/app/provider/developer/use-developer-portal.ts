/*
 * Adds webhook key creation, revocation and copying to the shared application record. Each change
 * pairs a request with a callback that updates the secret and returns the message for the user.
 */
import { useState } from 'react';
import { useApplicationRecord } from '../../../kit/use-application-record.ts';
import { copyText } from '../../../lib/clipboard.ts';
import type { DeveloperPortal } from '../../../lib/developer.ts';
import { get, post, remove, requestData } from '../../../lib/service.ts';

const loadDeveloperPortal = (applicationId: string) =>
  requestData<DeveloperPortal>(get('developer/portal', { applicationId }), '开发者门户读取失败');

export type Developer = ReturnType<typeof useDeveloperPortal>;

export function useDeveloperPortal() {
  const [secret, setSecret] = useState('');
  // A switch clears the secret, so a key made for one application is not shown under another.
  const page = useApplicationRecord({ read: loadDeveloperPortal, onSwitch: () => setSecret('') });

  const createWebhookKey = () =>
    page.change(
      'creating',
      (applicationId) => {
        // Cleared before the request, so a failed creation does not leave an older secret looking
        // like the new one.
        setSecret('');
        const request = post('developer/credentials', { applicationId, label: 'Provider Webhook Key' });
        return requestData<{ secret: string }>(request, 'API密钥生成失败');
      },
      (created) => {
        setSecret(created.secret);
        return '新密钥已生成。请现在复制，离开页面后无法再次查看。';
      },
    );

  const revokeWebhookKey = (id: string) =>
    page.change(
      'revoking',
      () => requestData(remove(`developer/credentials/${id}`), '密钥撤销失败'),
      () => {
        // Cleared whichever key was revoked, because the secret is stored without its key's id.
        setSecret('');
        return '密钥已经撤销，后续请求将立即被拒绝。';
      },
    );

  async function copyWebhookKey(): Promise<void> {
    const copied = await copyText(secret);
    page.actions.setNotice(
      copied ? '密钥已复制到剪贴板。请保存到卡商的密钥管理系统。' : '请手动复制密钥并保存到安全的密钥管理系统。',
    );
  }

  return { ...page, secret, createWebhookKey, revokeWebhookKey, copyWebhookKey };
}
