import type { AccountCache, AccountSync } from '#runtime/account/account-cache.ts';
import type { KeyValueStorage } from '#runtime/web/storage.ts';
import { memberAt, parseJson } from './loose-json.ts';
import { workspaceResources } from './storage-keys.ts';

export type SyncStatus = 'local' | 'synced' | 'pending' | 'conflict' | 'offline' | 'account-changed';

export interface WorkspaceDocument {
  resource: string;
  revision: number;
  /** Null for a removed value. */
  value: string | null;
}

/** The platform's workspace-state store, for the bound user. */
export interface WorkspaceStore {
  load(): Promise<WorkspaceDocument[]>;
  /** Answers the new revision; fails with the `status` 409 when `revision` is no longer the store's. */
  upload(document: WorkspaceDocument): Promise<number>;
}

interface WorkspaceSyncOptions {
  /** Asked late, because the account cache is made with this sync as its hooks. */
  account(): AccountCache;
  /** The device's own store, unscoped: what is written here queues no upload. */
  device(): KeyValueStorage;
  store: WorkspaceStore;
}

/** What a device knows of its copy: the revision that it is based on, and whether the store has yet to confirm it. */
interface SyncMeta {
  revision: number;
  dirty: boolean;
  /** The value of an upload until its answer. Without one, the store may hold it on a revision that is news here. */
  sent?: unknown;
}

const FLUSH_DELAY_MS = 250;
const OUTDATED_REVISION = 409;

export function isRevision(value: unknown): value is number {
  return typeof value === 'number' && Number.isSafeInteger(value) && value >= 0;
}

/**
 * Mirrors chosen keys of the account's storage to the platform. After a failed load or upload, uploads stay stopped
 * for the page life, and the next start reconciles. A local copy that is dirty is never replaced.
 */
export class WorkspaceSync implements AccountSync {
  private syncStatus: SyncStatus = 'local';
  /** Whether uploads are allowed. */
  private workspaceReady = false;
  private writing = false;
  private flushTimer?: ReturnType<typeof setTimeout>;
  private readonly listeners = new Set<(status: SyncStatus) => void>();
  /** Both by storage key: the last revision seen of the store, and what waits to be uploaded. */
  private readonly revisions = new Map<string, number>();
  private readonly pending = new Map<string, Omit<WorkspaceDocument, 'revision'>>();
  /** The keys whose latest value, and those whose latest sync record, the device has failed to store. */
  private readonly unstoredValues = new Set<string>();
  private readonly unstoredMetas = new Set<string>();

  constructor(private readonly options: WorkspaceSyncOptions) {}

  /** Calls the listener at once, and on every change. */
  onWorkspaceSync(listener: (status: SyncStatus) => void): () => void {
    this.listeners.add(listener);
    listener(this.syncStatus);
    return () => void this.listeners.delete(listener);
  }

  /** Never fails: the app starts on its local copy. */
  async loadWorkspace(): Promise<void> {
    if (!this.signedIn()) return;
    try {
      this.mergeDocuments(await this.options.store.load());
    } catch {
      this.stopUploads('offline');
    }
    if (this.pending.size > 0) await this.flushWorkspace();
  }

  queueWorkspace(key: string, value: string | null): void {
    const resource = workspaceResources.get(key);
    if (!resource || !this.signedIn()) return;

    this.unstoredValues.delete(key);
    const meta = this.readSyncMeta(key);
    const seenRevision = this.workspaceReady ? this.revisions.get(key) : undefined;
    this.tryWriteSyncMeta(key, { ...meta, revision: seenRevision ?? meta.revision, dirty: true });
    if (!this.workspaceReady) {
      this.showUnsynced();
      return;
    }
    this.pending.set(key, { resource, value });
    this.setStatus('pending');
    clearTimeout(this.flushTimer);
    this.flushTimer = setTimeout(() => void this.flushWorkspace(), FLUSH_DELAY_MS);
  }

  /** The key's latest value is neither on the device nor queued, until a later write succeeds. */
  noteFailedWrite(key: string): void {
    this.unstoredValues.add(key);
    this.showUnsynced();
  }

  stop(): void {
    this.pending.clear();
    clearTimeout(this.flushTimer);
    this.stopUploads('account-changed');
  }

  private mergeDocuments(documents: WorkspaceDocument[]): void {
    const mirrored = [...workspaceResources].map(([key, resource]) => ({
      key,
      resource,
      stored: documents.find((document) => document.resource === resource),
    }));
    const merged = mirrored.map(({ key, resource, stored }) => this.mergeDocument(key, resource, stored));
    this.workspaceReady = merged.every(Boolean);
    this.setStatus(this.workspaceReady ? 'synced' : 'conflict');

    for (const { key, stored } of mirrored) {
      const local = this.localValue(key);
      if (!stored && local !== null) this.queueWorkspace(key, local);
    }
  }

  /** Answers false for a conflict, which changes nothing. */
  private mergeDocument(key: string, resource: string, stored?: WorkspaceDocument): boolean {
    const revision = stored?.revision ?? 0;
    const meta = this.readSyncMeta(key);
    const value = this.localValue(key);
    this.revisions.set(key, revision);

    const unconfirmed = meta.dirty && stored?.value !== value;
    const isOwnUpload = stored !== undefined && stored.value === meta.sent;
    if (unconfirmed && meta.revision !== revision && !isOwnUpload) return false;
    if (unconfirmed) {
      this.pending.set(key, { resource, value });
    } else if (stored) {
      if (!meta.dirty) this.adopt(key, stored.value);
      this.writeSyncMeta(key, { revision, dirty: false });
    }
    return true;
  }

  private async flushWorkspace(): Promise<void> {
    if (this.writing || !this.workspaceReady) return;
    this.writing = true;
    try {
      // A map's iterator also meets what is queued while an upload is under way.
      for (const [key, change] of this.pending) {
        this.pending.delete(key);
        await this.upload(key, change);
      }
      const allStored = this.unstoredValues.size === 0 && this.unstoredMetas.size === 0;
      if (this.signedIn()) this.setStatus(allStored ? 'synced' : 'offline');
    } catch (failure) {
      // The change stays marked dirty on the device, where the next start finds it.
      this.stopUploads(memberAt(failure, 'status') === OUTDATED_REVISION ? 'conflict' : 'offline');
    } finally {
      this.writing = false;
    }
  }

  private async upload(key: string, change: Omit<WorkspaceDocument, 'revision'>): Promise<void> {
    const base = this.revisions.get(key) ?? 0;
    this.tryWriteSyncMeta(key, { revision: base, dirty: true, sent: change.value });
    const revision = await this.options.store.upload({ ...change, revision: base });
    this.revisions.set(key, revision);
    // Also under a newer local value: left on the old revision, the device would be in conflict with its own upload.
    const dirty = this.pending.has(key) || this.localValue(key) !== change.value;
    this.tryWriteSyncMeta(key, { revision, dirty });
  }

  private showUnsynced(): void {
    if (this.syncStatus !== 'conflict') this.setStatus('offline');
  }

  private stopUploads(status: SyncStatus): void {
    this.workspaceReady = false;
    if (this.syncStatus !== 'account-changed') this.setStatus(status);
  }

  private setStatus(status: SyncStatus): void {
    this.syncStatus = status;
    for (const listener of this.listeners) listener(status);
  }

  private signedIn(): boolean {
    const account = this.options.account();
    return account.accountCacheActive() && account.accountIdentity() !== null;
  }

  private localValue(key: string): string | null {
    return this.options.account().accountStorage.getItem(key);
  }

  private scopedKey(key: string): string {
    const scoped = this.options.account().accountCacheKey(key);
    if (!scoped) throw new Error('Login required');
    return scoped;
  }

  private adopt(key: string, value: string | null): void {
    if (value === null) this.options.device().removeItem(this.scopedKey(key));
    else this.options.device().setItem(this.scopedKey(key), value);
  }

  private readSyncMeta(key: string): SyncMeta {
    const meta = parseJson(this.options.device().getItem(`${this.scopedKey(key)}:sync`) ?? '');
    const revision = memberAt(meta, 'revision');
    if (!isRevision(revision)) return { revision: 0, dirty: false };
    return { revision, dirty: Boolean(memberAt(meta, 'dirty')), sent: memberAt(meta, 'sent') };
  }

  private writeSyncMeta(key: string, meta: SyncMeta): void {
    this.options.device().setItem(`${this.scopedKey(key)}:sync`, JSON.stringify(meta));
  }

  /** Uploads go on without the record: a change that is not marked dirty survives the next start only in the store. */
  private tryWriteSyncMeta(key: string, meta: SyncMeta): void {
    try {
      this.writeSyncMeta(key, meta);
      this.unstoredMetas.delete(key);
    } catch {
      this.unstoredMetas.add(key);
    }
  }
}
