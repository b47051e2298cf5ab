import { host } from '#runtime/bridge.ts';
import { Buffer } from '#runtime/services/bytes.ts';
import { type Bytes, decodeBytes, type TextEncoding, toBytes } from './encoding.ts';

export interface FileStatus {
  size: number;
  file: boolean;
  isFile(): boolean;
  isDirectory(): boolean;
}

/** Hosts answer these as numbers or as numeric text. */
export interface DiskSpace {
  bavail: number | string;
  bsize: number | string;
  blocks: number | string;
}

function readFile(path: string): Bytes;
function readFile(path: string, encoding: TextEncoding): string;
function readFile(path: string, encoding?: TextEncoding) {
  const bytes = Buffer.from(host('fs', { op: 'read', path }) as string, 'base64');
  return encoding ? decodeBytes(bytes, encoding) : bytes;
}

function fileStatus(path: string): FileStatus {
  const status = host('fs', { op: 'stat', path }) as Pick<FileStatus, 'size' | 'file'>;
  return { ...status, isFile: () => status.file, isDirectory: () => !status.file };
}

/** The app's private storage. Paths are absolute, such as "/store/exchange.sqlite". */
export const fileStore = {
  /** Makes missing parents too; a folder that exists is no failure. */
  makeFolder: (path: string): void => void host('fs', { op: 'mkdir', path }),
  exists: (path: string): boolean => Boolean(host('fs', { op: 'exists', path })),
  readFile,
  writeFile: (path: string, data: string | Uint8Array): void =>
    void host('fs', { op: 'write', path, data: toBytes(data).toString('base64') }),
  copyFile: (path: string, target: string): void => void host('fs', { op: 'copy', path, target }),
  rename: (path: string, target: string): void => void host('fs', { op: 'rename', path, target }),
  fileStatus,
  listFolder: (path: string) => host('fs', { op: 'list', path }) as string[],
  deleteFile: (path: string): void => void host('fs', { op: 'delete', path }),
  diskSpace: (path: string) => host('fs', { op: 'statfs', path }) as DiskSpace,
};

export const fileURLToPath = (url: string | URL): string => String(url).replace(/^file:\/\//, '');

/** The folder that holds a file: its path up to the last slash. */
export function folderOf(path: string): string {
  const slash = path.lastIndexOf('/');
  return slash < 0 ? '.' : path.slice(0, slash) || '/';
}
