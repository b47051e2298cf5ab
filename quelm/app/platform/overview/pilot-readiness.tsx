/*
 * Shows how near the platform is to a pilot: a headline and badge, the checks still to pass, usage
 * figures and the next action. PilotReadinessPanel takes the whole verdict from the pilot it is
 * given and computes none of it. Before that data arrives it still draws its full frame, with a
 * loading status, no checks and zeros.
 */
import { Facts, Note, SectionHeading } from '../../../kit/blocks.tsx';
import { classes } from '../../../kit/classes.ts';
import { ButtonLink } from '../../../kit/controls.tsx';
import { passedCountOf } from '../../../kit/records.tsx';
import { labelOf } from '../../../lib/labels.ts';
import type { PilotCheck, PilotMetrics, PilotReadiness } from '../../../lib/platform-overview.ts';

/**
 * Handed to passedCountOf beside the checks, because the list is empty until the pilot loads.
 */
const USUAL_CHECK_COUNT = 4;
/**
 * Only the two ready states have a badge of their own. Others, 'loading' among them, are why
 * labelOf is also given 'ACTION REQUIRED'.
 */
const BADGES = { connected_ready: 'CONNECTED READY', listing_ready: 'LISTING READY' };

/**
 * keyof PilotMetrics lets the compiler catch a metric name that doesn't exist; the rows appear in
 * this order, with 0 for a missing figure.
 */
const SIGNALS: [label: string, metric: keyof PilotMetrics][] = [
  ['注册用户', 'registeredUsers'],
  ['有效任务', 'activeTasks'],
  ['选择凭证', 'selectionReceipts'],
  ['安全交接', 'handedOffReceipts'],
  ['可信产品', 'proofReadyProducts'],
  ['生产就绪卡商', 'productionReadyProviders'],
];

function headlineOf(pilot: PilotReadiness | undefined): string {
  // The connected pilot is asked about first, so it wins when both flags are true. An absent pilot
  // falls through to the last text, the same as one that is ready for neither.
  if (pilot?.readyForConnectedPilot) return '完整连接试运营已就绪。';
  return pilot?.readyForListingPilot ? '精选交接试运营已就绪。' : '先补齐最短上线链路。';
}

function ListingChecks({ checks }: { checks: PilotCheck[] }) {
  return (
    <div className="well">
      <div className="spread">
        <span className="eyebrow">01 · 用户可用链路</span>
        <strong>{passedCountOf(checks, USUAL_CHECK_COUNT)}</strong>
      </div>
      {checks.map(({ label, passed, action }, place) => (
        <a key={place} className={classes('pilot-check', passed && 'passed')} href={action}>
          <i className="mark">{passed ? '✓' : '·'}</i>
          <span>{label}</span>
          <small>{passed ? '已通过' : '去处理 →'}</small>
        </a>
      ))}
    </div>
  );
}

export function PilotReadinessPanel({ pilot }: { pilot: PilotReadiness | undefined }) {
  // Serves twice: as a class on the section and as the key to the badge.
  const status = pilot?.status ?? 'loading';
  return (
    <section className={`pilot-readiness ${status} card inverse`}>
      <SectionHeading
        eyebrow="PILOT READINESS"
        title={headlineOf(pilot)}
        text={pilot?.dataBoundary || '正在读取聚合门槛，不读取用户身份和卡商密钥。'}
      >
        <span className="chip">{labelOf(BADGES, status, 'ACTION REQUIRED')}</span>
      </SectionHeading>
      <div className="columns">
        <ListingChecks checks={pilot?.listingChecks ?? []} />
        <div className="well">
          <div className="spread">
            <span className="eyebrow">02 · 真实使用信号</span>
            <span className="chip good">LIVE</span>
          </div>
          <Facts items={SIGNALS.map(([label, metric]) => [label, pilot?.metrics?.[metric] ?? 0])} />
        </div>
      </div>
      {pilot?.nextAction && (
        <div className="stack">
          <Note mark="→" title="全连接试运营的下一步">
            {pilot.nextAction.label}
          </Note>
          <ButtonLink tone="primary" href={pilot.nextAction.action}>
            现在处理
          </ButtonLink>
        </div>
      )}
    </section>
  );
}
