/*
 * Provides small pieces for table cells: a row key, a two-line cell, a status chip and the text of
 * a settlement run's period. The chip takes its label and tone from a table of looks, so a new
 * kind of status needs a table and no new component.
 */
import type { SettlementRun, SettlementStatus } from '../../domain/ledgers.ts';
import { entryOf } from '../../domain/tables.ts';
import { dayOf } from '../../kit/dates.ts';
import { Chip, type Tone } from '../../kit/layout.tsx';

export const idOf = (record: { id: string }) => record.id;

/** A table cell of two lines. */
export function TwoLines({ main, detail }: { main: string; detail: string }) {
  return (
    <>
      {main}
      <small className="cell-detail">{detail}</small>
    </>
  );
}

/**
 * With a union as its parameter the table must cover each member, so a new SettlementStatus fails
 * to compile until runStatuses has a look for it.
 */
export type StatusLooks<Status extends string = string> = Record<Status, { label: string; tone: Tone }>;

/** The label of a status; `unknown` is the text for one that the table lacks. */
export function StatusBadge({ looks, status, unknown = '' }: { looks: StatusLooks; status: string; unknown?: string }) {
  const look = entryOf(looks, status);
  return <Chip tone={look?.tone}>{look?.label ?? unknown}</Chip>;
}

export const runStatuses: StatusLooks<SettlementStatus> = {
  calculated: { label: '待复核', tone: 'warning' },
  approved: { label: '已入账', tone: 'live' },
  voided: { label: '已作废', tone: 'neutral' },
};

export function runPeriod({ periodStart, periodEnd }: SettlementRun): string {
  return `${dayOf(periodStart)} → ${dayOf(periodEnd)}`;
}
