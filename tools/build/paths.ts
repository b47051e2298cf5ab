/*
 * Resolves paths from the project's root, whatever the working directory is.
 */
import { resolve } from 'node:path';
import { fileURLToPath } from 'node:url';

const ROOT = fileURLToPath(new URL('../..', import.meta.url));

export const fromRoot = (...path: string[]) => resolve(ROOT, ...path);
