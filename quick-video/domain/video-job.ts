/** A submitted generation as the client remembers it, and how a stored list of them is read. */
import { firstText, memberAt, parseJson } from './loose-json.ts';
import { extractVideoOutputs } from './task-answer.ts';

export interface VideoJob {
  localId: string;
  /** "SUBMITTING", "QUEUED", "COMPLETED", "FAILED" or "TIMEOUT" from the client, else the service's own word. */
  status: string;
  /** The outline, without what the request adds to it. */
  prompt: string;
  duration: number;
  /** The resolution. */
  size: string;
  aspectRatio: string;
  specialization?: string;
  generationMode?: string;
  model?: string;
  outputs: string[];
  createdAt: string;
  updatedAt: string;
  /** Absent until the submission is answered. */
  taskId?: string;
  /** The service's progress text, or the client's notice of a failed status request. */
  progress?: string;
  failReason?: string;
  /** Status requests that have failed since the last one that succeeded. */
  pollFailures?: number;
}

export type JobState = 'active' | 'failed' | 'complete';

export const MAX_VIDEO_JOBS = 20;

const COMPLETED_STATUSES = ['SUCCESS', 'SUCCEEDED', 'COMPLETED', 'COMPLETE', 'DONE'];
const FAILED_STATUSES = ['FAILURE', 'FAILED', 'ERROR', 'TIMEOUT', 'CANCELED', 'CANCELLED'];

export function isCompletedVideoStatus(status: string): boolean {
  return COMPLETED_STATUSES.includes(status.trim().toUpperCase());
}

export function isFailedVideoStatus(status: string): boolean {
  return FAILED_STATUSES.includes(status.trim().toUpperCase());
}

export function jobState({ status }: VideoJob): JobState {
  if (isFailedVideoStatus(status)) return 'failed';
  return isCompletedVideoStatus(status) ? 'complete' : 'active';
}

export function isActiveJob(job: VideoJob): boolean {
  return jobState(job) === 'active';
}

export function hasResult(job: VideoJob): boolean {
  return job.outputs.length > 0 || jobState(job) === 'complete';
}

export function parseVideoProgressPercent(progress = ''): number | undefined {
  const [digits] = /\d+(\.\d+)?/.exec(progress) ?? [];
  if (!digits) return undefined;
  const figure = Number(digits);
  const isFraction = figure <= 1 && !progress.includes('%');
  return Math.round(Math.min(100, isFraction ? figure * 100 : figure));
}

/** The number in a notice of a failed status request counts retries or names a status; it is no progress. */
export function progressPercent(job: VideoJob): number | undefined {
  return job.pollFailures ? undefined : parseVideoProgressPercent(job.progress);
}

/** Fields that this version does not know are carried over: another device may have written them. */
function normalizeStoredVideoJob(stored: object, now: string): VideoJob {
  const text = (...names: (keyof VideoJob)[]) => firstText(...names.map((name) => memberAt(stored, name)));
  const optionalText = (name: keyof VideoJob) => (name in stored ? { [name]: text(name) } : {});
  return {
    ...stored,
    localId: text('localId'),
    status: text('status') || 'FAILED',
    prompt: text('prompt'),
    duration: Number(text('duration')) || 0,
    size: text('size'),
    aspectRatio: text('aspectRatio'),
    outputs: extractVideoOutputs(memberAt(stored, 'outputs'), text('taskId')),
    createdAt: text('createdAt', 'updatedAt') || now,
    updatedAt: text('updatedAt', 'createdAt') || now,
    pollFailures: Number(text('pollFailures')) || 0,
    ...optionalText('taskId'),
    ...optionalText('progress'),
    ...optionalText('failReason'),
  };
}

/** Whatever is broken in a stored list is left out. */
export function readStoredVideoJobs(text: string | null): VideoJob[] {
  const stored = parseJson(text ?? '[]');
  if (!Array.isArray(stored)) return [];
  const now = new Date().toISOString();
  return stored
    .filter((entry) => typeof memberAt(entry, 'localId') === 'string')
    .slice(0, MAX_VIDEO_JOBS)
    .map((entry) => normalizeStoredVideoJob(entry, now));
}
