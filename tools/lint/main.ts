/*
 * Walks the folders under the root, checks each TypeScript file for wrong imports, prints the
 * faults found and makes the process exit with 1 if there are any.
 */
import { readdirSync, readFileSync } from 'node:fs';
import { fromRoot } from '../build/paths.ts';
import { wrongImports } from './import-direction.ts';

const SKIPPED = /^(\.|node_modules$|dist$)/;

function sourceFiles(folder: string): string[] {
  return readdirSync(fromRoot(folder), { withFileTypes: true }).flatMap((entry) => {
    if (entry.isDirectory()) return SKIPPED.test(entry.name) ? [] : sourceFiles(`${folder}${entry.name}/`);
    return /\.tsx?$/.test(entry.name) ? folder + entry.name : [];
  });
}

const faults = sourceFiles('').flatMap((file) => wrongImports(file, readFileSync(fromRoot(file), 'utf8')));
for (const fault of faults) console.error(fault);
// Setting the code instead of exiting lets pending error output be written first.
if (faults.length > 0) process.exitCode = 1;
