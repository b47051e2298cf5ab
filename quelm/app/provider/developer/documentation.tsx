/*
 * Presents the integration guide for a provider's technical team: address, headers, sample payload
 * and response codes. One table of sections drives both the quick-start links and the articles, so
 * the two lists cannot drift apart. The connection id is the one value that varies, and it is
 * passed to each section's body as the page is drawn.
 */
import type { ReactNode } from 'react';
import { SectionHeading } from '../../../kit/blocks.tsx';
import { RecordRow } from '../../../kit/records.tsx';
import { indentedJson } from '../../../lib/format.ts';
import { CONNECTION_HEADER, RAW_WEBHOOK_ENTRY } from '../../../lib/webhooks.ts';

/**
 * Made once when the module loads, as it does not depend on the connection. The values are
 * invented examples.
 */
const webhookSamplePayload = indentedJson({
  id: 'evt_your_provider_1001',
  type: 'payment.captured',
  created_at: '2026-08-20T08:30:00.000Z',
  data: { transaction_id: 'txn_1001', amount: 12800, currency: 'USD', merchant: 'Example Store' },
});

/**
 * The code serves as the row's key, so it must stay unique; the tone becomes the row's class.
 */
const RESPONSES = [
  { code: '201', title: '事件已处理', note: '已验证、归一化并写入影子账本', tone: 'done' },
  { code: '200', title: '重复事件', note: '幂等命中，不会重复记账', tone: 'done' },
  { code: '4xx', title: '不要盲目重试', note: '修复密钥、连接编号或字段映射', tone: 'warn' },
  { code: '5xx', title: '指数退避重试', note: '保留相同externalEventId', tone: 'bad' },
];

/**
 * The key is shown masked, while the connection id is filled in: an id of abc gives a second line
 * ending in ": abc".
 */
const headerLinesOf = (connectionId: string) => [
  'Authorization: Bearer pamu_sk_sbx_••••',
  `${CONNECTION_HEADER}: ${connectionId}`,
  'content-type: application/json',
];

function ResponseCodes() {
  return (
    <ul className="response-codes record-list">
      {RESPONSES.map(({ code, title, note, tone }) => (
        <RecordRow key={code} className={tone} mark={code} title={title}>
          <small>{note}</small>
        </RecordRow>
      ))}
    </ul>
  );
}

interface Section {
  /**
   * Used both as the article's element id and as the link's fragment, so it must be unique on the
   * page.
   */
  id: string;
  /** Its entry in the quick-start list. */
  link: string;
  eyebrow: string;
  title: string;
  /**
   * A function, so that content can depend on the connection id; only the header section uses it.
   */
  body(connectionId: string): ReactNode;
}

/**
 * Array order sets the order of links and articles. The numbers in the link texts are written by
 * hand, so they must be changed when a section moves.
 */
const SECTIONS: Section[] = [
  {
    id: 'endpoint',
    link: '1. 请求地址',
    eyebrow: 'REQUEST ENDPOINT',
    title: '发送原始Webhook',
    body: () => <pre>{RAW_WEBHOOK_ENTRY}</pre>,
  },
  {
    id: 'auth',
    link: '2. 请求鉴权',
    eyebrow: 'REQUIRED HEADERS',
    title: '使用一次性生成的密钥',
    body: (connectionId) => <pre>{headerLinesOf(connectionId).join('\n')}</pre>,
  },
  {
    id: 'payload',
    link: '3. 原始Payload',
    eyebrow: 'SYNTHETIC EXAMPLE',
    title: '发送卡商原始格式',
    body: () => <pre>{webhookSamplePayload}</pre>,
  },
  {
    id: 'response',
    link: '4. 响应与重试',
    eyebrow: 'RESPONSE CONTRACT',
    title: '明确知道是否需要重试',
    body: () => <ResponseCodes />,
  },
];

/**
 * The default applies while the portal or its connection is absent, and the header sample then
 * shows the literal text connection_id.
 */
export function Documentation({ connectionId = 'connection_id' }: { connectionId?: string }) {
  return (
    <section className="developer-docs card">
      <SectionHeading
        eyebrow="03 · GENERATED DOCUMENTATION"
        title="按当前Adapter自动生成。"
        text="下面是卡商技术团队实际需要的最小接入包。"
      >
        <span className="chip">Provider API · v1</span>
      </SectionHeading>
      <nav className="well">
        <strong>快速开始</strong>
        <div className="pair">
          {SECTIONS.map(({ id, link }) => (
            <a key={id} href={`#${id}`}>
              {link}
            </a>
          ))}
        </div>
      </nav>
      {SECTIONS.map(({ id, eyebrow, title, body }) => (
        <article key={id} id={id} className="docs-section">
          <span className="eyebrow">{eyebrow}</span>
          <h3>{title}</h3>
          {body(connectionId)}
        </article>
      ))}
    </section>
  );
}
