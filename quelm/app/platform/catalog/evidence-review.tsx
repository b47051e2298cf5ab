/*
 * Shows the public sources behind a product and lets a deciding operator confirm or reject each
 * one. EvidenceReview walks evidenceTypeOrder and draws a card per type, so a type without a
 * source still appears, as missing. A card with a source goes on to ProofDetails, which adds
 * Verification only when governance.deciding is true. The verdict then leaves through
 * reviewProductEvidence, with reasons kept apart from the product decisions.
 */
import { Facts, SectionHeading } from '../../../kit/blocks.tsx';
import { classes } from '../../../kit/classes.ts';
import { Button, SourceLink } from '../../../kit/controls.tsx';
import { ReasonPanel } from '../../../kit/reasons.tsx';
import {
  type EvidenceType,
  evidenceTones,
  evidenceTypeOrder,
  type ProductEvidence,
  proofOf,
} from '../../../lib/evidence.ts';
import { evidenceStatusLabel, evidenceTypes } from './labels.ts';
import type { EntryProps } from './use-governance.ts';

type ProofProps = EntryProps & { proof: ProductEvidence };

/**
 * The status settles which buttons appear: a verified source can only be revoked, a rejected one
 * only confirmed, and a submitted or withdrawn one offers both. Revoking and asking for more are
 * the same write, 'rejected'; only the label differs.
 */
function Verification({ governance: { verifications, reviewProductEvidence }, entry, proof }: ProofProps) {
  // Compared with this source's own id, so writing a verdict on one source leaves the buttons of
  // the others enabled.
  const writing = verifications.writingId === proof.id;
  const verified = proof.status === 'verified';
  return (
    <ReasonPanel reasons={verifications} id={proof.id} label="核验依据" placeholder="写下公开页面与产品声明是否一致">
      <div className="row">
        {!verified && (
          <Button tone="primary" disabled={writing} onClick={() => reviewProductEvidence(entry, proof, 'verified')}>
            {writing ? '写入中…' : '确认可核验'}
          </Button>
        )}
        {proof.status !== 'rejected' && (
          <Button disabled={writing} onClick={() => reviewProductEvidence(entry, proof, 'rejected')}>
            {verified ? '撤销核验' : '要求补充'}
          </Button>
        )}
      </div>
    </ReasonPanel>
  );
}

function ProofDetails(props: ProofProps) {
  const { proof } = props;
  const source = <SourceLink href={proof.publicUrl}>{`${proof.sourceHost} ↗`}</SourceLink>;
  return (
    <>
      <p>{proof.statement}</p>
      <Facts
        className="lines"
        items={[
          ['公开来源', source],
          ['提交人', proof.createdByEmail],
        ]}
      />
      {proof.reviewNote && (
        <blockquote>
          <small>最近核验意见</small>
          <p>{proof.reviewNote}</p>
        </blockquote>
      )}
      {props.governance.deciding && <Verification {...props} />}
    </>
  );
}

/**
 * type is split off so that the remaining props are plain EntryProps, ready to pass on to
 * ProofDetails with the source that was found.
 */
function ProofCard({ type, ...props }: EntryProps & { type: EvidenceType }) {
  // May be absent. The card then takes the class status-missing and a warning chip, and asks the
  // provider for the source instead of drawing details.
  const proof = proofOf(props.entry.evidence, type);
  const { label, short } = evidenceTypes[type];
  return (
    <article className={`proof-card status-${proof?.status ?? 'missing'} well`}>
      <header className="record-header">
        <i className="avatar">{short}</i>
        <div>
          <small>{label}</small>
          <strong>{proof ? proof.title : '尚未提交公开来源'}</strong>
        </div>
        <span className={classes('chip', proof ? evidenceTones[proof.status] : 'warn')}>
          {proof ? evidenceStatusLabel(proof.status) : '缺少证据'}
        </span>
      </header>
      {proof ? (
        <ProofDetails {...props} proof={proof} />
      ) : (
        <p>卡商需要在证据室补充这项公开来源，平台不能代替卡商填写。</p>
      )}
    </article>
  );
}

export function EvidenceReview(props: EntryProps) {
  // The counts come with the entry and aren't worked out from the cards. At 2 of 3 the chip stays
  // neutral; at 3 of 3 it turns 'complete'.
  const { verified, required } = props.entry.evidenceCoverage;
  return (
    <section className="evidence-review stack">
      <SectionHeading eyebrow="PUBLIC EVIDENCE REVIEW" title="公开来源，不是内部承诺。">
        <span
          className={classes('chip', verified === required && 'complete')}
        >{`${verified}/${required} VERIFIED`}</span>
      </SectionHeading>
      <small>这里只接受任何用户都能访问的 HTTPS 页面；不接收截图、附件、客户资料或卡商内部文件。</small>
      <div className="columns">
        {evidenceTypeOrder.map((type) => (
          <ProofCard key={type} {...props} type={type} />
        ))}
      </div>
    </section>
  );
}
