/*
 * Puts the operations of the task queue behind one object that holds the database connection. Each
 * method passes its arguments on to a function of the neighbouring modules, which does the
 * checking and writing, so the class keeps no state besides the connection. Calls made for a
 * person take the caller, whose rights decide the outcome; the maintenance calls take none and
 * cover the whole queue.
 */
import type { Input } from '../../domain/context.ts';
import type { DatabaseSync } from '../../system/node-services/database.ts';
import type { AdminCaller } from '../caller.ts';
import {
  addNote,
  bulkClaim,
  type CreateWorkItemInput,
  type CreateWorkItemOptions,
  createWorkItem,
} from './commands.ts';
import { seedDefaults } from './defaults.ts';
import { backfillSlaDeadlines, escalateOverdue } from './escalation.ts';
import { evidenceIntegrity } from './evidence/integrity.ts';
import { evidencePackage } from './evidence/package.ts';
import { type EvidenceReviewInput, reviewEvidence } from './evidence/review.ts';
import { listWorkItems, visibleWorkItem, type WorkItemListInput, workItemDetail } from './queue.ts';
import { syncFromSources } from './source-sync.ts';
import { automaticSources, type SourceReaders } from './sources.ts';
import { type UpdateWorkItemInput, updateWorkItem } from './update.ts';

/** The back office's task queue, as the routes, the shifts and the maintenance pass use it. */
export class AdminWorkItems {
  private readonly db: DatabaseSync;

  constructor(db: DatabaseSync) {
    this.db = db;
  }

  list(input: WorkItemListInput, user: AdminCaller) {
    return listWorkItems(this.db, input, user);
  }

  item(workNumber: unknown, user: AdminCaller) {
    return visibleWorkItem(this.db, workNumber, user);
  }

  detail(workNumber: unknown, user: AdminCaller) {
    return workItemDetail(this.db, workNumber, user);
  }

  /**
   * The options carry the source key and the automatic flag; without them the task counts as
   * raised by hand.
   */
  create(input: CreateWorkItemInput, user: AdminCaller, options?: CreateWorkItemOptions) {
    return createWorkItem(this.db, input, user, options);
  }

  update(workNumber: unknown, input: UpdateWorkItemInput, user: AdminCaller) {
    return updateWorkItem(this.db, workNumber, input, user);
  }

  bulkClaim(input: Input<'workNos'>, user: AdminCaller) {
    return bulkClaim(this.db, input, user);
  }

  addNote(workNumber: unknown, input: Input<'note'>, user: AdminCaller) {
    return addNote(this.db, workNumber, input, user);
  }

  reviewEvidence(workNumber: unknown, evidenceId: unknown, input: EvidenceReviewInput, user: AdminCaller) {
    return reviewEvidence(this.db, workNumber, evidenceId, input, user);
  }

  evidencePackage(workNumber: unknown, user: AdminCaller) {
    return evidencePackage(this.db, workNumber, user);
  }

  evidenceIntegrity() {
    return evidenceIntegrity(this.db);
  }

  backfillSlaDeadlines() {
    return backfillSlaDeadlines(this.db);
  }

  /**
   * An omitted time is passed on as undefined, which makes the function fall back to the current
   * time.
   */
  escalateOverdue(time?: Date) {
    return escalateOverdue(this.db, time);
  }

  /**
   * The readers are first turned into the list of sources that the sync compares with the queue.
   */
  syncFromSources(readers: SourceReaders) {
    return syncFromSources(this.db, automaticSources(readers));
  }

  /**
   * It does nothing once the queue holds any task, so it can be called at each start.
   */
  seedDefaults() {
    seedDefaults(this.db);
  }
}
