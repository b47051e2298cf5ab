import { firstText, memberAt, parseJson } from './loose-json.ts';

/** What the video route says of a task, after a submission and after a status request alike. Missing texts are empty. */
export interface TaskAnswer {
  taskId: string;
  status: string;
  progress: string;
  failReason: string;
  /** The reason of an answer outside 200-299. */
  error: string;
  outputs: string[];
}

const OUTPUT_MEMBERS = ['url', 'video_url', 'output', 'file'];

export function videoTaskPath(taskId: string): string {
  return `/api/ixu/video/${encodeURIComponent(taskId)}`;
}

/** A remote output is never loaded directly: the platform serves it under the task's path. */
function normalizeVideoOutputUrl(output: string, taskId: string, index: number): string {
  const address = output.trim();
  return taskId && /^https?:\/\//i.test(address) ? `${videoTaskPath(taskId)}/output/${index}` : address;
}

function addressOf(entry: unknown): string {
  return typeof entry === 'string' ? entry : firstText(...OUTPUT_MEMBERS.map((name) => memberAt(entry, name)));
}

/** The platform finds an output by its place in the service's list, so entries are numbered before any is dropped. */
export function extractVideoOutputs(entries: unknown, taskId: string): string[] {
  if (!Array.isArray(entries)) return [];
  return entries.map((entry, index) => normalizeVideoOutputUrl(addressOf(entry), taskId, index)).filter(Boolean);
}

function parseLooseJson(text: string): unknown {
  const body = parseJson(text);
  return body === undefined ? { message: text } : body;
}

const getVideoTaskRecord = (body: unknown) => memberAt(body, 'data') || body;

function extractVideoTaskId(body: unknown): string {
  const idsOf = (record: unknown) => [memberAt(record, 'task_id'), memberAt(record, 'id')];
  return firstText(...idsOf(getVideoTaskRecord(body)), ...idsOf(body));
}

/** `askedTaskId` is the task that a status request named; it holds over the one in the answer. */
export function readTaskAnswer(text: string, askedTaskId?: string): TaskAnswer {
  const body = parseLooseJson(text);
  const ofRecord = (name: string) => memberAt(getVideoTaskRecord(body), name);
  const taskId = askedTaskId || extractVideoTaskId(body);
  return {
    taskId,
    status: firstText(ofRecord('status')),
    progress: firstText(ofRecord('progress')),
    failReason: firstText(ofRecord('fail_reason'), ofRecord('message')),
    error: firstText(memberAt(body, 'error'), memberAt(body, 'message')),
    outputs: extractVideoOutputs(ofRecord('outputs'), taskId),
  };
}
