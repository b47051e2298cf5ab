import type { PickedFile } from '#runtime/trees.ts';
import { OperationError } from '../operations/dispatch.ts';

export interface Medium {
  mime: string;
  bytes: Uint8Array;
}

export const isMediaType = (mime: string) => /^(image|video|audio)\/|^application\/octet-stream/.test(mime);

/** Picked and downloaded media stay with the host; a script holds only their handles. */
export class MediaLibrary {
  private readonly media = new Map<string, Medium>();

  add(medium: Medium): string {
    const handle = `ixu-media:${this.media.size + 1}`;
    this.media.set(handle, medium);
    return handle;
  }

  /** Keeps a file that the user has picked, and describes it as `__files` does. */
  addPicked(name: string, medium: Medium): PickedFile {
    return { name, type: medium.mime, size: medium.bytes.length, source: this.add(medium) };
  }

  find(handle: string): Medium | undefined {
    return this.media.get(handle);
  }

  dataUrl(handle: string): string {
    const medium = this.find(handle);
    if (!medium) throw new OperationError(`Unknown medium ${handle}`, 'UNKNOWN_MEDIUM');
    return `data:${medium.mime};base64,${Buffer.from(medium.bytes).toString('base64')}`;
  }
}
