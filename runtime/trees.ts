/** The three render trees that scripts send with `render`, and the data that comes back with `__event`. */

export type Attributes = Record<string, string>;

export interface Bounds {
  x: number;
  y: number;
  width: number;
  height: number;
  scrollHeight?: number;
}

export interface OptionRecord {
  label: string;
  value: string;
  disabled: boolean;
}

// Component trees: the workbench.

export interface PropsNodeRecord {
  /** The highest input sequence number that the tree reflects; the same in every record of one tree. */
  sequence: number;
  id: number;
  /** "root", "#text" or a tag name. */
  type: string;
  /** Properties under their component names: `className`, `htmlFor`, `style` as a record. */
  props: Record<string, unknown>;
  /** The node's handler names, such as "onClick": the host sends input under these names. */
  events: string[];
  hidden: boolean;
  text?: string;
  children: PropsNodeRecord[];
}

export interface ComponentEventData {
  sequence?: number;
  bounds?: Bounds;
  value?: string;
  checked?: boolean;
  key?: string;
  shiftKey?: boolean;
  clientX?: number;
  clientY?: number;
  isComposing?: boolean;
}

// Snapshot trees: the exchange clients.

export type SnapshotRole = 'trade' | 'admin' | 'leader';

export interface SnapshotTextRecord {
  type: '#text';
  text: string;
}

export interface SnapshotElementRecord {
  id: number;
  /** The tag name in lower case; "svg" also for a picture that the backend serves as SVG. */
  type: string;
  attrs: Attributes;
  /** The whole markup of an "svg" record; empty while a served picture is on its way. */
  svg?: string;
  /** Of `input`, `textarea` and `select`. */
  value?: string;
  /** Of `input` and `textarea`. */
  checked?: boolean;
  options?: OptionRecord[];
  /** Absent from controls and pictures. */
  children?: SnapshotNodeRecord[];
}

export type SnapshotNodeRecord = SnapshotTextRecord | SnapshotElementRecord;

export interface SnapshotTree {
  role: SnapshotRole;
  /** The newest input sequence number that the tree reflects. */
  sequence: number;
  fontSize?: string;
  toast: string;
  root: SnapshotElementRecord;
  /** The node id of the active modal, or 0. */
  modal: number;
  hash: string;
}

export interface SnapshotEventData {
  sequence?: number;
  value?: string;
  checked?: boolean;
}

// Styled trees: the video client and the card service.

/** Property name, as a style sheet writes it, to value text. */
export type Style = Record<string, string>;

/** The counters grow only with the script's own commands, so the host can tell them from echoes of its reports. */
export interface MediaState {
  paused: boolean;
  muted: boolean;
  volume: number;
  loop: boolean;
  duration: number;
  currentTime: number;
  revision: number;
  loadVersion: number;
  seekVersion: number;
  /** The event that the host last named in a report. */
  event?: string;
}

/** What the host reports with `__media`: the fields that changed, and the event to raise ("timeupdate" by default). */
export type MediaReport = Partial<Omit<MediaState, 'revision' | 'loadVersion' | 'seekVersion'>>;

export type VideoControlAction = 'play' | 'mute' | 'seek';

export interface StyledTextRecord {
  id: number;
  type: '#text';
  text: string;
  style: Style;
}

export interface StyledElementRecord {
  id: number;
  /** The tag name in lower case. */
  type: string;
  attrs: Attributes;
  style: Style;
  /** Of `input`, `textarea` and `select`. */
  value?: string;
  /** Of `input` and `textarea`. */
  checked?: boolean;
  options?: OptionRecord[];
  /** Of `video`, in the video client. */
  media?: MediaState & { src: string };
  svg?: string;
  /** Absent from controls, `svg` and records with `media`. */
  children?: NodeRecord[];
}

export type NodeRecord = StyledTextRecord | StyledElementRecord;

export interface StyledTree {
  /** The fragment in the video client, the address's path in the card service. */
  path: string;
  theme?: string;
  root: StyledElementRecord;
}

export interface StyledEventData {
  value?: string;
  checked?: boolean;
  bounds?: Bounds & { left?: number; top?: number; right?: number; bottom?: number };
  selectionStart?: number;
  selectionEnd?: number;
  key?: string;
  ctrlKey?: boolean;
  shiftKey?: boolean;
  metaKey?: boolean;
  altKey?: boolean;
  isComposing?: boolean;
  button?: number;
  clientX?: number;
  clientY?: number;
  movementX?: number;
  movementY?: number;
  pointerId?: number;
}

/** One file of `__files`; `source` is the host's opaque handle for its content. */
export interface PickedFile {
  name: string;
  type: string;
  source: string;
  size: number;
}

export type RenderTree = PropsNodeRecord | SnapshotTree | StyledTree;
