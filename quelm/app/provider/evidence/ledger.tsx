/*
 * Lists the evidence records of the selected product, with status, source link and the platform's
 * note. The records come already filtered from the room, and withdrawn ones stay in the list.
 * Withdrawing goes through room.withdrawEvidence, whose busy marker is the record's id, which is
 * how an entry knows that it is the one being withdrawn.
 */
import { SectionHeading } from '../../../kit/blocks.tsx';
import { classes } from '../../../kit/classes.ts';
import { Button, SourceLink } from '../../../kit/controls.tsx';
import { evidenceTones, type ProductEvidence } from '../../../lib/evidence.ts';
import { labelOf } from '../../../lib/labels.ts';
import { evidenceStatusLabels, evidenceTypeLabels } from './labels.ts';
import type { EvidenceRoom } from './use-evidence-room.ts';

function LedgerEntry({ room, record }: { room: EvidenceRoom; record: ProductEvidence }) {
  const { status } = record;
  // Comparing with the id, not just testing for a busy state, keeps the progress text off the
  // other entries.
  const withdrawing = room.actions.busy === record.id;
  // A review note takes the place of the submitter's email in the footer. The withdraw button is
  // offered for submitted and rejected records; verified and withdrawn ones get none.
  return (
    <article className={`status-${status} card`}>
      <header className="record-header">
        <div>
          <small>{`${labelOf(evidenceTypeLabels, record.evidenceType)} · ${record.sourceHost}`}</small>
          <h3>{record.title}</h3>
        </div>
        <span className={classes('chip', evidenceTones[status])}>
          <i className="dot" />
          {labelOf(evidenceStatusLabels, status, '')}
        </span>
      </header>
      <p>{record.statement}</p>
      <SourceLink href={record.publicUrl}>查看公开来源 ↗</SourceLink>
      <footer className="spread">
        <small>{record.reviewNote ? `平台判断：${record.reviewNote}` : `提交人：${record.createdByEmail}`}</small>
        {(status === 'submitted' || status === 'rejected') && (
          <Button disabled={withdrawing} onClick={() => room.withdrawEvidence(record)}>
            {withdrawing ? '撤回中…' : '撤回证据'}
          </Button>
        )}
      </footer>
    </article>
  );
}

export function Ledger({ room }: { room: EvidenceRoom }) {
  const { records } = room;
  return (
    <section className="evidence-ledger stack">
      <SectionHeading eyebrow="03 · EVIDENCE LEDGER" title="证据可以更新，判断不能消失。">
        <span className="chip plain">{`${records.length} RECORDS`}</span>
      </SectionHeading>
      {records.map((record) => (
        <LedgerEntry key={record.id} room={room} record={record} />
      ))}
      {records.length === 0 && <p className="evidence-empty empty-line">为这张产品提交第一份公开证据。</p>}
    </section>
  );
}
