/*
 * Gives the backend its file operations by sending requests to the host, plus two helpers that
 * work on path text alone. File contents cross to the host as base64, so reading and writing
 * convert at this boundary.
 */
import { host } from '#runtime/bridge.ts';
import type { FileAnswers, FileRequest } from '#runtime/protocol.ts';
import { type Buffer, fromBase64, toBase64 } from '#runtime/services/bytes.ts';
import type { TextEncoding } from './crypto.ts';

/**
 * The operation name selects the answer's type from FileAnswers; the cast is not checked at run
 * time.
 */
function fs<Op extends keyof FileAnswers>(op: Op, request: Omit<FileRequest, 'op'>): FileAnswers[Op] {
  return host('fs', { op, ...request }) as FileAnswers[Op];
}

function readFile(path: string): Buffer;
function readFile(path: string, encoding: TextEncoding): string;
function readFile(path: string, encoding?: TextEncoding) {
  const base64 = fs('read', { path });
  // The host's answer is already base64, so it goes back without being decoded and encoded again.
  if (encoding === 'base64') return base64;
  const bytes = fromBase64(base64);
  return encoding ? bytes.toString(encoding) : bytes;
}

function fileStatus(path: string) {
  const status = fs('stat', { path });
  // Whatever the host does not report as a file counts as a directory.
  return { ...status, isFile: () => status.file, isDirectory: () => !status.file };
}

/** The app's private storage. Paths are absolute, such as "/store/exchange.sqlite". */
export const fileStore = {
  /** Makes missing parents too; a folder that exists is no failure. */
  makeFolder: (path: string) => fs('mkdir', { path }),
  exists: (path: string) => fs('exists', { path }),
  readFile,
  writeFile: (path: string, data: string | Uint8Array) => fs('write', { path, data: toBase64(data) }),
  copyFile: (path: string, target: string) => fs('copy', { path, target }),
  rename: (path: string, target: string) => fs('rename', { path, target }),
  fileStatus,
  listFolder: (path: string) => fs('list', { path }),
  deleteFile: (path: string) => fs('delete', { path }),
  diskSpace: (path: string) => fs('statfs', { path }),
};

export const fileURLToPath = (url: string | URL): string => String(url).replace(/^file:\/\//, '');

/** The folder that holds a file: its path up to the last slash. */
export function folderOf(path: string): string {
  const slash = path.lastIndexOf('/');
  // "/store/exchange.sqlite" gives "/store", "/a" gives "/" and "a" gives ".".
  return slash < 0 ? '.' : path.slice(0, slash) || '/';
}
