import { allReferences, type ReferenceSet } from './references.ts';
import type { MediaKind } from './video-parameters.ts';

export const MIB = 1024 * 1024;

/** All the picked files of one task together. */
export const videoReferenceTotalBytes = 32 * MIB;

/** What one task can carry of each kind: how many files, and how many bytes in each. */
export const MEDIA_LIMITS: Record<MediaKind, { count: number; bytes: number }> = {
  image: { count: 9, bytes: 12 * MIB },
  video: { count: 3, bytes: 24 * MIB },
  audio: { count: 3, bytes: 12 * MIB },
};

export const MAX_CHARACTERS = 3;
export const MAX_PRODUCTS = 3;

/** Demo references have no file, and count nothing. */
export function pickedBytes(set: ReferenceSet): number {
  return allReferences(set).reduce((sum, { file }) => sum + (file?.size ?? 0), 0);
}

/** The files that are small enough, each on its own and together with the set and with those before it. */
export function filesThatFit(set: ReferenceSet, kind: MediaKind, files: readonly File[]): File[] {
  let left = videoReferenceTotalBytes - pickedBytes(set);
  const fitting: File[] = [];
  for (const file of files) {
    if (file.size > Math.min(MEDIA_LIMITS[kind].bytes, left)) continue;
    left -= file.size;
    fitting.push(file);
  }
  return fitting;
}
