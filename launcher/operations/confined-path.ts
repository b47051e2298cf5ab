import { join } from 'node:path';
import { OperationError } from './dispatch.ts';

/** The real place of a script's path, which cannot leave `folder`. */
export function confinedPath(folder: string, path: string | undefined): string {
  if (!path || path.includes('\0') || path.split(/[\\/]/).includes('..')) {
    throw new OperationError(`Path refused: ${path}`, 'PATH_REFUSED');
  }
  return join(folder, path);
}
