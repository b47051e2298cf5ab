/*
 * Keeps the sandbox's token, form and transaction number, and sends its two requests.
 * connectSandbox must succeed before sendSandboxEvent can do anything, as an event needs both the
 * connection from the loaded record and the token from the answer. The token lives only in
 * component state, so a reload keeps the connection but loses the token.
 */
import { useRef, useState } from 'react';
import { useApplicationRecord } from '../../../kit/use-application-record.ts';
import { toHundredths } from '../../../lib/format.ts';
import { get, post, requestData } from '../../../lib/service.ts';
import type { ProviderEventType, ProviderWebhookEvent, SandboxState } from '../../../lib/webhooks.ts';

export const sandboxEventTypes: Record<ProviderEventType, { code: string; label: string; detail: string }> = {
  'authorization.approved': { code: 'AUTH', label: '模拟授权成功', detail: '验证卡授权事件，不影响影子余额' },
  'transaction.settled': { code: 'SETTLE', label: '模拟交易入账', detail: '记录一笔影子消费支出' },
  'refund.completed': { code: 'REFUND', label: '模拟退款完成', detail: '记录一笔影子退款收入' },
};

/**
 * A UUID without hyphens has 32 hex digits, of which the first 12 are kept: 3f2a9c1e-7b4d-…
 * becomes SBX-3F2A9C1E7B4D.
 */
const sandboxTransactionId = () => `SBX-${crypto.randomUUID().replaceAll('-', '').slice(0, 12).toUpperCase()}`;

const loadSandboxState = (applicationId: string) =>
  requestData<SandboxState>(get('sandbox/state', { applicationId }), '沙盒状态读取失败');

export type Sandbox = ReturnType<typeof useSandbox>;

export function useSandbox() {
  const [token, setToken] = useState('');
  const [form, setForm] = useState({ amount: '128.00', currency: 'USD', merchantName: 'PAMU Sandbox Store' });
  // A ref rather than state, because nothing rendered depends on it and the new value must be
  // readable at once.
  const transactionId = useRef('');
  const page = useApplicationRecord({
    read: loadSandboxState,
    // Token and transaction number belong to the application being left, so both are dropped; the
    // form is kept.
    onSwitch() {
      setToken('');
      transactionId.current = '';
    },
  });
  const { actions } = page;
  const connection = page.record?.connection;

  const connectSandbox = () =>
    page.change(
      'connecting',
      (applicationId) => requestData<{ token: string }>(post('sandbox/connections', { applicationId }), '沙盒启动失败'),
      (issued) => {
        setToken(issued.token);
        return '沙盒令牌已签发，只保存在当前页面；刷新后需要重新签发。';
      },
    );

  async function sendSandboxEvent(eventType: ProviderEventType): Promise<void> {
    if (!connection || !token) return;
    const amountMinor = toHundredths(form.amount);
    // Rejects text that gives no finite number, and anything below one hundredth, before a
    // transaction number is assigned.
    if (!Number.isFinite(amountMinor) || amountMinor < 1) return actions.setError('请输入有效的测试金额');

    // Assigns a number only when none is held, so authorisation, settlement and refund share it.
    // The event id below is new for each send.
    transactionId.current ||= sandboxTransactionId();
    const event: ProviderWebhookEvent = {
      connectionId: connection.id,
      externalEventId: crypto.randomUUID(),
      eventType,
      occurredAt: new Date().toISOString(),
      transaction: { id: transactionId.current, amountMinor, currency: form.currency, merchantName: form.merchantName },
    };
    await page.change(
      'sending',
      () => requestData({ ...post('webhooks/provider', event), token }, '沙盒事件发送失败'),
      () => `${sandboxEventTypes[eventType].label}已通过签名验证并写入影子账本。`,
    );
  }

  function startNewSandboxTransaction(): void {
    // The next number is created on sending, not here.
    transactionId.current = '';
    actions.setNotice('下一次事件将使用新的沙盒交易编号。');
  }

  return {
    ...page,
    isConnected: Boolean(connection),
    hasToken: Boolean(token),
    events: page.record?.events ?? [],
    ledger: page.record?.ledger ?? [],
    form,
    edit: (changes: Partial<typeof form>) => setForm({ ...form, ...changes }),
    connectSandbox,
    sendSandboxEvent,
    startNewSandboxTransaction,
  };
}
