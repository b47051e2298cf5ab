/*
 * Gives scripts synchronous access to files in one folder and to packaged text assets. One `fs`
 * operation picks a handler by name and confines the request's path before the handler sees it.
 * Failures are thrown, and the dispatcher turns them into answers.
 */
import * as fs from 'node:fs';
import type { FileAnswers, FileRequest, Operations } from '#runtime/protocol.ts';
import { confinedPath } from './confined-path.ts';
import { OperationError } from './dispatch.ts';

type FileOperation = (path: string, request: FileRequest) => FileAnswers[keyof FileAnswers] | undefined;

/** An app's private files, kept below `folder`. */
export function fileOperations(folder: string): Pick<Operations, 'fs'> {
  const byName: Record<keyof FileAnswers, FileOperation> = {
    mkdir: (path) => void fs.mkdirSync(path, { recursive: true }),
    exists: (path) => fs.existsSync(path),
    read: (path) => fs.readFileSync(path, 'base64'),
    // Content arrives as base64, and a request without data writes an empty file.
    write: (path, { data }) => void fs.writeFileSync(path, data ?? '', 'base64'),
    // The entry point confines only `path`, so handlers with a second path must confine `target`
    // themselves.
    copy: (path, { target }) => void fs.copyFileSync(path, confinedPath(folder, target)),
    rename: (path, { target }) => void fs.renameSync(path, confinedPath(folder, target)),
    list: (path) => fs.readdirSync(path),
    // Without the recursive or force options this throws for a directory or a missing path.
    delete: (path) => void fs.rmSync(path),
    stat(path) {
      const status = fs.statSync(path);
      return { size: status.size, file: status.isFile() };
    },
    statfs(path) {
      const { bavail, bsize, blocks } = fs.statfsSync(path);
      return { bavail, bsize, blocks };
    },
  };

  return {
    fs(request) {
      if (!Object.hasOwn(byName, request.op)) {
        throw new OperationError(`Unknown file operation ${request.op}`, 'UNKNOWN_OPERATION');
      }
      // Only undefined becomes null here: false from `exists` and the empty text of an empty file
      // survive.
      return byName[request.op](confinedPath(folder, request.path), request) ?? null;
    },
  };
}

/** The pages packaged with the scripts. */
export function assetOperations(folder: string): Pick<Operations, 'assetText'> {
  return { assetText: ({ path }) => fs.readFileSync(confinedPath(folder, path), 'utf8') };
}
