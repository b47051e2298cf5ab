/*
 * Holds the writes behind a work item: its row, the events of its responsibility chain and its
 * notes. `insertWorkItem` and `applyStep` pair a change to the row with an event bearing the same
 * time, while `writeWorkItem` changes the row silently. Nothing here opens a transaction, so
 * callers that need row and event to stand or fall together must wrap the calls themselves.
 */
import { insertRow, updateRows } from '../../db/query.ts';
import type { WorkItemEventRow, WorkItemNoteRow, WorkItemRow } from '../../db/schema/work-items.ts';
import { nowIso } from '../../domain/dates.ts';
import { backOfficeNo } from '../../domain/record-numbers.ts';
import type { DatabaseSync } from '../../system/node-services/database.ts';
import { cleanText } from '../input.ts';
import { MAX_LONG_TEXT_LENGTH, MAX_WORK_NO_LENGTH } from './input.ts';
import { slaDeadlines } from './sla.ts';

interface WorkItemEventInput {
  workNumber: string;
  action: string;
  actor: string;
  fromStatus?: string;
  toStatus?: string;
  fromAssignee?: string;
  toAssignee?: string;
  note?: string;
  createdAt?: string;
}

/** What a task is about, whoever raises it. */
export type WorkItemSubject = Pick<
  WorkItemRow,
  'title' | 'category' | 'priority' | 'owner_role' | 'reference_type' | 'reference_no' | 'description' | 'due_at'
>;

/**
 * `source_key` and `auto_managed` tie an item to the sync; they are fixed at creation and not part
 * of the subject.
 */
type NewWorkItem = WorkItemSubject & Pick<WorkItemRow, 'source_key' | 'auto_managed'>;

/** Who does something to an item, when, and what the responsibility chain says of it. */
export interface Step {
  action: string;
  actor: string;
  note: string;
  at: string;
}

const workNo = (): string => backOfficeNo('WK');

/**
 * Texts are cut to the limits given here. Without `createdAt` the event takes the current time,
 * which can differ from the time on the row, so the callers below pass their own.
 */
export function recordEvent(db: DatabaseSync, event: WorkItemEventInput): void {
  insertRow<WorkItemEventRow>(db, 'admin_work_item_events', {
    work_no: cleanText(event.workNumber, MAX_WORK_NO_LENGTH),
    action: cleanText(event.action, 40),
    actor: cleanText(event.actor, 80),
    from_status: cleanText(event.fromStatus, 30),
    to_status: cleanText(event.toStatus, 30),
    from_assignee: cleanText(event.fromAssignee, 80),
    to_assignee: cleanText(event.toAssignee, 80),
    note: cleanText(event.note, MAX_LONG_TEXT_LENGTH),
    created_at: event.createdAt ?? nowIso(),
  });
}

/**
 * Takes the same step as `applyStep`, so a note and its event can share author, text and time.
 */
export function insertNote(db: DatabaseSync, workNumber: string, { actor, note, at }: Omit<Step, 'action'>): void {
  insertRow<WorkItemNoteRow>(db, 'admin_work_item_notes', { work_no: workNumber, author: actor, note, created_at: at });
}

/**
 * Adds no event and does not set `updated_at`; the caller has to include it in the changes.
 */
export function writeWorkItem(db: DatabaseSync, workNumber: string, changes: Partial<WorkItemRow>): void {
  updateRows<WorkItemRow>(db, 'admin_work_items', changes, { work_no: workNumber });
}

/** Opens an item with its CREATE event and gives its number. Without a `due_at` the priority sets the deadline. */
export function insertWorkItem(db: DatabaseSync, item: NewWorkItem, { actor, note, at }: Omit<Step, 'action'>): string {
  const workNumber = workNo();
  // The response deadline comes from the priority even if the item brings its own `due_at`. A P0
  // item opened at 10:00 is to be answered by 10:15, and resolved by 12:00 unless `due_at` says
  // otherwise.
  const deadlines = slaDeadlines(item.priority, at);
  insertRow<WorkItemRow>(db, 'admin_work_items', {
    ...item,
    work_no: workNumber,
    status: 'OPEN',
    response_due_at: deadlines.response_due_at,
    due_at: item.due_at ?? deadlines.due_at,
    created_by: actor,
    created_at: at,
    updated_at: at,
  });
  recordEvent(db, { workNumber, action: 'CREATE', actor, toStatus: 'OPEN', note, createdAt: at });
  return workNumber;
}

/** Writes the changes, if any, and adds the step to the item's responsibility chain. */
export function applyStep(
  db: DatabaseSync,
  item: Pick<WorkItemRow, 'work_no' | 'status' | 'assignee'>,
  { action, actor, note, at }: Step,
  changes: Partial<WorkItemRow> = {},
): void {
  // The time of the step comes last and overrides any `updated_at` among the changes.
  writeWorkItem(db, item.work_no, { ...changes, updated_at: at });
  // `item` still holds the values from before the write, which gives the "from" side. A field that
  // did not change has the same value on both sides.
  recordEvent(db, {
    workNumber: item.work_no,
    action,
    actor,
    fromStatus: item.status,
    toStatus: changes.status ?? item.status,
    fromAssignee: item.assignee,
    toAssignee: changes.assignee ?? item.assignee,
    note,
    createdAt: at,
  });
}
