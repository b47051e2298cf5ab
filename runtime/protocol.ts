/** Everything that crosses the bridge. The scripts and the launcher both compile against this file. */
import type {
  Bounds,
  ComponentEventData,
  MediaReport,
  PickedFile,
  RenderTree,
  SnapshotEventData,
  SnapshotRole,
  StyledEventData,
  VideoControlAction,
} from './trees.ts';

/** The answer of a failed operation. */
export interface HostFailure {
  __error: string;
  code?: string;
}

/**
 * Every field may be missing, so an empty record is a valid answer to `config` and its reader
 * needs defaults.
 */
export interface LaunchConfig {
  role?: SnapshotRole;
  hash?: string;
  path?: string;
  width?: number;
  height?: number;
}

/**
 * A plain record of strings, since it crosses the bridge as data. Changing one field does not
 * update the others.
 */
export interface UrlFields {
  href: string;
  origin: string;
  protocol: string;
  host: string;
  hostname: string;
  pathname: string;
  search: string;
  hash: string;
}

export interface WebRequest {
  /**
   * Chosen by the caller. `request` itself answers null; the reply arrives later through
   * `__response` under this number, and `cancelRequest` names it too.
   */
  id: number;
  url: string;
  method: string;
  body: string | null;
  headers: Record<string, string>;
}

export interface WebReply {
  status: number;
  headers?: Record<string, string>;
  body?: string;
  /** In place of a body: the host's handle of a picture, video or sound, with its type and size. */
  media?: string;
  mime?: string;
  size?: number;
}

/**
 * Nothing but the `error` field tells the two apart, so test for it before reading `status`.
 */
export type WebAnswer = WebReply | { error: string };

/**
 * Booleans, big integers and bytes are not among these and have to be converted before they are
 * bound.
 */
export type SqlValue = string | number | null;
export type SqlRow = Record<string, SqlValue>;

export interface SqlRunResult {
  changes: number;
  /**
   * A number, so row ids beyond 2^53 - 1 would lose precision.
   */
  lastInsertRowid: number;
}

export interface FileStatus {
  size: number;
  file: boolean;
}

/**
 * Counts of blocks, with `bsize` as the bytes in one: 1000 available blocks of 4096 make 4,096,000
 * bytes. Convert the fields before calculating, because any of them may be a string.
 */
export interface DiskSpace {
  bavail: number | string;
  bsize: number | string;
  blocks: number | string;
}

/** The answers of `fs`, by its `op`. File contents travel as base64. */
export interface FileAnswers {
  mkdir: null;
  exists: boolean;
  read: string;
  write: null;
  copy: null;
  rename: null;
  stat: FileStatus;
  list: string[];
  delete: null;
  statfs: DiskSpace;
}

export interface FileRequest {
  /**
   * Taken from the keys of `FileAnswers`, so a new operation has to declare its answer there
   * first. `target` and `data` are optional for every `op`; the compiler does not notice when one
   * that an operation needs is left out.
   */
  op: keyof FileAnswers;
  path: string;
  target?: string;
  data?: string;
}

export interface RouteReport {
  path: string;
  method?: string;
  status?: number;
  businessError?: string;
}

/**
 * Accepts the empty record and rejects any property, so operations without arguments are still
 * called with one record like the rest.
 */
type Nothing = Record<string, never>;

/** Each operation as a function from its argument record to its answer. Bytes travel as base64. */
export interface Operations {
  /**
   * Answers at once; the expiry comes back as a `__timer` call with the same id.
   */
  timer(args: { id: number; delay: number }): null;
  cancelTimer(args: { id: number }): null;
  error(args: { message: string }): null;

  uuid(args: Nothing): string;
  random(args: { size: number }): string;
  hash(args: { algorithm: string; data: string; key?: string | null }): string;

  formatDate(args: { time: number; locale?: string; options?: Intl.DateTimeFormatOptions }): string;
  dateParts(args: { time: number; options: Intl.DateTimeFormatOptions }): Intl.DateTimeFormatPart[];
  formatNumber(args: { value: number; locale?: string; options?: Intl.NumberFormatOptions }): string;
  url(args: { value: string; base: string }): UrlFields;

  storageGet(args: { key: string }): string | null;
  storageSet(args: { key: string; value: string }): null;
  storageRemove(args: { key: string }): null;

  request(args: WebRequest): null;
  cancelRequest(args: { id: number }): null;
  fetch(args: WebRequest): null;

  /**
   * The number returned is the id that `sqlExec`, `sqlQuery` and `sqlClose` expect.
   */
  sqlOpen(args: { path: string; readOnly: boolean }): number;
  sqlExec(args: { id: number; sql: string }): null;
  /**
   * The answer type is not tied to `kind`, so the caller has to narrow the union itself.
   */
  sqlQuery(args: {
    id: number;
    sql: string;
    kind: 'get' | 'all' | 'run';
    args: SqlValue[];
  }): SqlRow | SqlRow[] | SqlRunResult | null;
  sqlClose(args: { id: number }): null;
  fs(args: FileRequest): FileAnswers[keyof FileAnswers];

  config(args: Nothing): LaunchConfig;
  assetText(args: { path: string }): string;
  render(tree: RenderTree): null;
  focus(args: { id: number }): null;
  scroll(args: { id?: number; y?: number }): null;
  video(args: { id: number; action: 'play' | 'pause' }): null;

  navigate(args: { url: string; replace?: boolean }): null;
  reload(args: Nothing): null;
  accountChanged(args: Nothing): null;
  route(args: RouteReport): null;
  backendReady(args: Nothing): null;

  notice(args: { text: string }): null;
  confirm(args: { text: string }): boolean;
  clipboard(args: { text: string }): null;
  share(args: { title?: string; text?: string; url?: string }): null;
  download(args: { name: string; mime: string; data: string }): null;
  /**
   * Unlike `confirm`, which answers directly, this returns null and the choice arrives later
   * through `__files` with the same id.
   */
  pick(args: { id: number; accept: string; multiple: boolean }): null;
  /**
   * The answer is used as a complete data address, not as bare base64.
   */
  readMedia(args: { source: string }): string;
  /**
   * `data` is null when the source alone is enough for the host to find the content.
   */
  downloadMedia(args: { source: string; name: string; data: string | null }): null;
}

export type Operation = keyof Operations;
/**
 * Both helpers look the operation up by name: for `uuid` the arguments are `Nothing` and the
 * answer is a string. A changed signature in `Operations` therefore reaches its typed callers by
 * itself.
 */
export type Arguments<Op extends Operation> = Parameters<Operations[Op]>[0];
export type Answer<Op extends Operation> = ReturnType<Operations[Op]>;

export type EventData = ComponentEventData | SnapshotEventData | StyledEventData;

export interface LocalRequestInit {
  method?: string;
  headers?: Record<string, string>;
  body?: unknown;
}

/** The globals that the host calls, one at a time. Each script installs those that it needs. */
export interface Callbacks {
  __timer(id: number): void;
  __response(id: number, answer: WebAnswer): void;

  __event(id: number, type: string, data?: EventData): void;
  __select(selector: string, type?: string, value?: unknown): void;
  __inspect(): { text: string; html?: string; tree: unknown };
  __render(): void;
  __viewport(width: number, height: number): void;
  __foreground(active: boolean): void;
  /**
   * One of the few callbacks whose result the host gets back directly.
   */
  __back(): boolean;
  __page(path: string): void;

  // The workbench.
  __start(address?: string): void;
  __tree(): string;
  __bounds(id: number, rect: Bounds): void;
  __launcherDrop(id: number, x: number, y: number, bounds: Bounds, sequence: number, cancelled: boolean): void;
  __dispose(): void;
  __identity(): void;

  // The exchange's backend.
  __startBackend(): Promise<void>;
  __localRequest(url: string, init?: LocalRequestInit): Promise<{ status: number; body: string }>;

  // The video client.
  __media(id: number, state: MediaReport): void;
  /**
   * `value` matters to a seek, which goes to 0 without it.
   */
  __videoControl(id: number, action: VideoControlAction, value?: number): void;
  __files(id: number, files: PickedFile[]): void;

  // The card client.
  __download(): void;
}

export type Callback = keyof Callbacks;
