/*
 * Shows an application's webhook keys and offers to create, copy and revoke them. State and
 * requests come from the developer object, and the panel decides what can be pressed. A full
 * secret is held only in that object's state after a creation, and its block is shown while the
 * string is not empty. Saved keys are listed by prefix, so they cannot be copied again from the
 * list.
 */
import { SectionHeading } from '../../../kit/blocks.tsx';
import { Button } from '../../../kit/controls.tsx';
import { ErrorLine, NoticeLine } from '../../../kit/messages.tsx';
import { RecordList, RecordRow } from '../../../kit/records.tsx';
import { isActiveKey, type WebhookCredential } from '../../../lib/developer.ts';
import type { Developer } from './use-developer-portal.ts';

/**
 * A revoked key keeps its row but loses the revoke button. One busy flag disables the button on
 * every active row, so a second change cannot be started from here while one is running.
 */
function CredentialRow({ developer, credential }: { developer: Developer; credential: WebhookCredential }) {
  const { id, label, keyPrefix, status, lastUsedAt } = credential;
  const active = isActiveKey(credential);
  const standing = (
    <>
      <span className={active ? 'chip good' : 'chip plain'}>{active ? '有效' : '已撤销'}</span>
      {active && (
        <Button tone="danger" disabled={developer.isBusy} onClick={() => developer.revokeWebhookKey(id)}>
          撤销
        </Button>
      )}
    </>
  );
  return (
    <RecordRow mark={active ? '✓' : '×'} markClass={status} title={label} end={standing}>
      <code>{keyPrefix}</code>
      <small>{lastUsedAt ? `最近使用 ${lastUsedAt}` : '尚未使用'}</small>
    </RecordRow>
  );
}

/**
 * Before the portal has loaded, the list is empty and creation is disabled, because a new key
 * requires an existing connection.
 */
export function CredentialPanel({ developer }: { developer: Developer }) {
  const { actions, record: portal, secret, isBusy, phase } = developer;
  const credentials = portal?.credentials ?? [];
  return (
    <section className="credential-panel card">
      <SectionHeading
        eyebrow="01 · API CREDENTIALS"
        title="密钥只显示一次。"
        text="数据库仅保存不可逆哈希。撤销后，使用旧密钥的请求会立即失败。"
      />
      <Button tone="primary" disabled={isBusy || !portal?.connection} onClick={developer.createWebhookKey}>
        {phase === 'creating' ? '正在生成…' : '生成新密钥'}
      </Button>
      {secret && (
        <div className="shown-once inverse">
          <span className="eyebrow">ONE-TIME SECRET</span>
          <code>{secret}</code>
          <Button tone="primary" onClick={developer.copyWebhookKey}>
            复制密钥
          </Button>
          <small>关闭或刷新页面后，PAMU也无法恢复这串密钥。</small>
        </div>
      )}
      <RecordList empty="还没有API密钥">
        {credentials.map((credential) => (
          <CredentialRow key={credential.id} developer={developer} credential={credential} />
        ))}
      </RecordList>
      <NoticeLine className="sandbox-notice" text={actions.notice} />
      <ErrorLine className="form-error" text={actions.error} />
    </section>
  );
}
