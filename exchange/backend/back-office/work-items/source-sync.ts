/*
 * Brings the stored work items in line with the business states that currently need an
 * administrator. Each source is looked up by its key and its item is created, reopened or
 * refreshed; then unfinished items whose key is missing from the list are closed. The pass runs in
 * one transaction with one timestamp, and absence from the list is the only sign that a source has
 * ended, so callers must pass the sources of every kind together.
 */
import { queryAll, queryOne } from '../../db/query.ts';
import type { WorkItemRow } from '../../db/schema/work-items.ts';
import { inTransaction } from '../../db/transaction.ts';
import { nowIso } from '../../domain/dates.ts';
import type { DatabaseSync } from '../../system/node-services/database.ts';
import { captureSourceEvidence, evidenceReviewState, SYNC_ACTOR } from './evidence/records.ts';
import { isTerminal, reopenedState, UNFINISHED_SQL } from './sla.ts';
import { SOURCE_KEY_PREFIXES, type WorkItemSource } from './sources.ts';
import { applyStep, insertNote, insertWorkItem, type WorkItemSubject, writeWorkItem } from './store.ts';

/**
 * Each outcome is also the name of a counter in `syncFromSources`, so a new one needs its counter
 * there.
 */
type SyncOutcome = 'created' | 'reopened' | 'updated' | 'completed' | 'awaitingEvidenceReview';

/**
 * The keys are column names. `refresh` compares exactly these, so status, assignee and resolution
 * stay out of its reach.
 */
const subjectOf = (source: WorkItemSource): WorkItemSubject => ({
  title: source.title,
  category: source.category,
  priority: source.priority,
  owner_role: source.ownerRole,
  reference_type: source.referenceType,
  reference_no: source.referenceNo,
  description: source.description,
  due_at: source.dueAt,
});

const syncStep = (action: string, note: string, at: string) => ({ action, actor: SYNC_ACTOR, note, at });

/**
 * The key lets later passes find the item again, and `auto_managed` lets them close it.
 */
function open(db: DatabaseSync, source: WorkItemSource, now: string): string {
  const item = { ...subjectOf(source), source_key: source.sourceKey, auto_managed: 1 };
  return insertWorkItem(db, item, { actor: SYNC_ACTOR, note: `业务源 ${source.sourceKey} 自动创建任务。`, at: now });
}

function reopen(db: DatabaseSync, item: WorkItemRow, subject: WorkItemSubject, now: string): SyncOutcome {
  const step = syncStep('AUTO_REOPEN', '源业务再次进入待处理状态，任务已自动重新打开。', now);
  // The subject is spread last so that the source's own deadline beats the one counted from `now`.
  // The response deadline does restart at `now`.
  applyStep(db, item, step, { ...reopenedState(subject.priority, now), ...subject, resolution: '' });
  insertNote(db, item.work_no, step);
  return 'reopened';
}

/** The subject without the counts and hashes in its description. These move by themselves, and that is no news. */
function settled<Subject extends WorkItemSubject>(subject: Subject): Subject {
  // "1 条集成事件等待投递" and "3 条集成事件等待投递" both become " 条集成事件等待投递". Digits joined to Latin letters stay,
  // and so do those in the title, where a new number is news.
  return { ...subject, description: subject.description.replace(/\b(\d+|[\da-f]{64})\b/g, '') };
}

/** The source has the last word: a manager's change to these fields lasts until the next pass. */
function refresh(db: DatabaseSync, item: WorkItemRow, subject: WorkItemSubject, now: string): SyncOutcome {
  const known = settled(item);
  const hasNews = Object.entries(settled(subject)).some(([column, value]) => Reflect.get(known, column) !== value);
  if (hasNews) {
    const note = '源业务信息变化，任务标题、优先级、负责角色或截止时间已同步。';
    applyStep(db, item, syncStep('AUTO_UPDATE', note, now), subject);
  } else {
    // The figures are brought up to date without an event, so routine passes do not fill the
    // responsibility chain. The outcome is 'updated' all the same.
    writeWorkItem(db, item.work_no, { description: subject.description, updated_at: now });
  }
  return 'updated';
}

function mirror(db: DatabaseSync, source: WorkItemSource, now: string): SyncOutcome {
  // The second condition lets SQLite use the partial index on the key.
  const sql = "SELECT * FROM admin_work_items WHERE source_key = ? AND source_key <> ''";
  const item = queryOne<WorkItemRow>(db, sql, source.sourceKey);
  // `open` runs only if no item was found, and it has to run first because the snapshot needs a
  // work number.
  captureSourceEvidence(db, item?.work_no ?? open(db, source, now), source, now);
  if (!item) return 'created';
  const follow = isTerminal(item.status) ? reopen : refresh;
  return follow(db, item, subjectOf(source), now);
}

/** Checklist issues and remediations are auto-managed too, but no source speaks for them: only people close them. */
function itemsWhoseSourceEnded(db: DatabaseSync, sources: readonly WorkItemSource[]): WorkItemRow[] {
  // Read after the sources are mirrored, so items created in this pass are among the rows; their
  // keys are active, which keeps them open.
  const activeKeys = new Set(sources.map((source) => source.sourceKey));
  const hasEnded = (key: string) =>
    SOURCE_KEY_PREFIXES.some((prefix) => key.startsWith(prefix)) && !activeKeys.has(key);
  const items = queryAll<WorkItemRow>(
    db,
    `SELECT * FROM admin_work_items WHERE auto_managed = 1 AND ${UNFINISHED_SQL}`,
  );
  return items.filter((item) => hasEnded(item.source_key));
}

function conclude(db: DatabaseSync, item: WorkItemRow, now: string): SyncOutcome {
  // An audit item with unreviewed evidence is left untouched. It stays unfinished, so the next
  // pass tries it again.
  if (item.category === 'AUDIT' && evidenceReviewState(db, item.work_no).pendingEvidenceIds.length) {
    return 'awaitingEvidenceReview';
  }
  const step = syncStep('AUTO_COMPLETE', '源业务状态已完成，系统自动闭环。', now);
  // This closes an item from any unfinished status, even without an assignee; the transition rules
  // for people do not apply here.
  applyStep(db, item, step, { status: 'COMPLETED', resolution: step.note, completed_at: now });
  insertNote(db, item.work_no, step);
  return 'completed';
}

/** Keeps exactly one work item for each source, and closes the items of the sources that have ended. */
export function syncFromSources(db: DatabaseSync, sources: readonly WorkItemSource[]) {
  const now = nowIso();
  const counts = { created: 0, reopened: 0, updated: 0, completed: 0, awaitingEvidenceReview: 0 };
  // An error on one source undoes the whole pass, so the counts never describe half of it.
  inTransaction(db, () => {
    for (const source of sources) counts[mirror(db, source, now)] += 1;
    for (const item of itemsWhoseSourceEnded(db, sources)) counts[conclude(db, item, now)] += 1;
  });
  // `active` counts the sources, not the open items: an item awaiting evidence review is not in it
  // once its source has ended.
  return { ...counts, active: sources.length };
}
