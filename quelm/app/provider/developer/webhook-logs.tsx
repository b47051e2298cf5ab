/*
 * Shows received webhook events twice: as a full log and as a diagnosis of those not yet
 * processed. Both views rely on isProcessed, so the tick in a log row and the absence of that
 * event from the diagnosis go together.
 */
import { EmptyState, SectionHeading } from '../../../kit/blocks.tsx';
import { RecordList, RecordRow } from '../../../kit/records.tsx';
import { isProcessed, type ReceivedEvent } from '../../../lib/webhooks.ts';

/**
 * The tick gives a yes or no, while the raw processing status is also printed and used as the
 * mark's class.
 */
function LogRow({ event }: { event: ReceivedEvent }) {
  return (
    <RecordRow mark={isProcessed(event) ? '✓' : '!'} markClass={event.processingStatus} title={event.eventType}>
      <code>{event.externalEventId}</code>
      <small>{event.receivedAt}</small>
      <div className="spread">
        <small>{event.verificationStatus === 'api_key_verified' ? 'API密钥通过' : '沙盒令牌通过'}</small>
        <code>{event.processingStatus}</code>
      </div>
    </RecordRow>
  );
}

/**
 * The list is not shortened here, so the badge and the rows cover whatever events are passed in.
 */
export function WebhookLogs({ events }: { events: ReceivedEvent[] }) {
  return (
    <section className="webhook-logs card">
      <SectionHeading eyebrow="04 · WEBHOOK LOGS" title="最近30条事件">
        <span className="chip plain">{events.length}</span>
      </SectionHeading>
      <RecordList empty="首个Webhook到达后会显示在这里">
        {events.map((event) => (
          <LogRow key={event.id} event={event} />
        ))}
      </RecordList>
    </section>
  );
}

const ALL_HEALTHY = { title: '最近事件全部健康', text: '签名、字段映射、幂等与账本处理均未发现错误。' };
/**
 * Kept apart from the healthy message because no errors among no events says nothing about health.
 */
const NOTHING_YET = { title: '等待首个事件', text: '发送第一条合成事件后，PAMU会自动给出诊断结果。' };

export function ErrorDiagnosis({ events }: { events: ReceivedEvent[] }) {
  // Five events with two unprocessed give a badge of 2 and two rows. With none left over, the
  // list's length chooses the message: healthy for some events, waiting for zero. An unprocessed
  // event without an error message is still listed, under a general line.
  const unfinished = events.filter((event) => !isProcessed(event));
  return (
    <section className="error-diagnosis card">
      <SectionHeading eyebrow="05 · ERROR DIAGNOSIS" title="错误诊断">
        <span className={unfinished.length > 0 ? 'chip bad' : 'chip plain'}>{unfinished.length}</span>
      </SectionHeading>
      {unfinished.length === 0 ? (
        <EmptyState className="ready" mark="✓" {...(events.length > 0 ? ALL_HEALTHY : NOTHING_YET)} />
      ) : (
        <ul className="record-list">
          {unfinished.map(({ id, eventType, errorMessage }) => (
            <RecordRow key={id} className="bad" mark="!" title={eventType}>
              <small>{errorMessage || '事件没有完成处理'}</small>
            </RecordRow>
          ))}
        </ul>
      )}
    </section>
  );
}
