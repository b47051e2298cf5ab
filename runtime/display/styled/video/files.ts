/*
 * Gives the page `File` and `FileReader` and hands the files picked in the host to the input that
 * asked for them. A medium that the host holds is represented by its handle in `native`; its
 * content is fetched through `readNativeMedia` when a reader wants it as a data address. That
 * function keeps answers in a size-bounded cache shared by the whole module.
 */
import { defineCallbacks, defineGlobals, host } from '../../../bridge.ts';
import { toBase64 } from '../../../services/bytes.ts';
import type { PickedFile } from '../../../trees.ts';
import { HostBlob, type HostBlobPart } from '../../../web/blob.ts';
import type { NodeTable } from '../../document/node-table.ts';

const MAX_CACHED_ITEM = 8 * 1024 * 1024;
const MAX_CACHED_TOTAL = 24 * 1024 * 1024;

/** Data addresses by source handle, oldest first; sizes are counted in characters. */
const mediaCache = new Map<string, string>();
let cachedTotal = 0;

function remember(source: string, data: string): void {
  // Eviction follows insertion, not last use. Three items of 8 Mi characters fill the 24 Mi; a
  // fourth of that size removes one entry and then fits exactly.
  for (const [oldSource, oldData] of mediaCache) {
    if (cachedTotal + data.length <= MAX_CACHED_TOTAL) break;
    mediaCache.delete(oldSource);
    cachedTotal -= oldData.length;
  }
  mediaCache.set(source, data);
  // Reached on a miss only, so the source is not in the map yet; storing it twice would count its
  // length twice.
  cachedTotal += data.length;
}

export function readNativeMedia(source: string): string {
  const cached = mediaCache.get(source);
  if (cached !== undefined) return cached;
  const data = host('readMedia', { source });
  if (data.length <= MAX_CACHED_ITEM) remember(source, data);
  return data;
}

/** A file made from a medium that the host holds keeps the handle; the bytes stay with the host. */
class HostFile extends HostBlob {
  readonly name: string;
  readonly lastModified = Date.now();

  constructor(parts: HostBlobPart[], name: string, options: { type?: string } = {}) {
    const medium = parts.find((part): part is HostBlob => part instanceof HostBlob && Boolean(part.native));
    super(medium ? [] : parts, { type: options.type || medium?.type });
    this.name = name;
    // `this` cannot be used before `super`, so the handle and size are written over the empty blob
    // afterwards.
    if (medium) Object.assign(this, { native: medium.native, size: medium.size });
  }
}

class HostFileReader {
  result: string | null = null;
  error: unknown = null;
  onload?: (event: { target: HostFileReader }) => void;
  onerror?: (error: unknown) => void;

  readAsDataURL(file: HostBlob): void {
    try {
      this.result = file.native ? readNativeMedia(file.native) : `data:${file.type};base64,${toBase64(file.bytes)}`;
      // The handler is looked up inside the microtask, so one assigned just after the call still
      // runs.
      queueMicrotask(() => this.onload?.({ target: this }));
    } catch (error) {
      this.error = error;
      queueMicrotask(() => this.onerror?.(error));
    }
  }
}

function fileOf({ name, type, source, size }: PickedFile): HostFile {
  return Object.assign(new HostFile([], name, { type }), { native: source, size });
}

export function installFiles(nodes: NodeTable, requestRender: () => void): void {
  defineGlobals({ File: HostFile, FileReader: HostFileReader });
  defineCallbacks({
    __files(id, picked) {
      const input = nodes.connectedElement(id);
      if (!input) return;
      Object.assign(input, { files: picked.map(fileOf) });
      input.dispatchEvent(new Event('change', { bubbles: true }));
      requestRender();
    },
  });
}
