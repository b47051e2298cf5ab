import { Buffer, type ByteSource, copyToArrayBuffer, toBytes } from '../services/bytes.ts';

export type HostBlobPart = HostBlob | ByteSource;

export class HostBlob {
  bytes: Buffer;
  type: string;
  size: number;
  /** The host's handle of a picked or downloaded medium, whose bytes stay with the host. */
  native?: string;

  constructor(parts: readonly HostBlobPart[] = [], options: { type?: string } = {}) {
    this.bytes = Buffer.concat(parts.map((part) => (isBlob(part) ? toBytes(part.bytes) : toBytes(part))));
    this.type = options.type ?? '';
    this.size = this.bytes.length;
  }

  async text(): Promise<string> {
    return this.bytes.toString('utf8');
  }

  async arrayBuffer(): Promise<ArrayBuffer> {
    return copyToArrayBuffer(this.bytes);
  }
}

// Told by shape: the exchange's two scripts share an engine, and each has its own copy of this class.
function isBlob(part: HostBlobPart): part is HostBlob {
  return typeof part === 'object' && 'bytes' in part;
}

const objectUrls = new Map<string, HostBlob>();

export function createObjectURL(blob: HostBlob): string {
  if (blob.native) return blob.native;
  const key = `blob:ixu-${crypto.randomUUID()}`;
  objectUrls.set(key, blob);
  return key;
}

export function revokeObjectURL(key: string): void {
  objectUrls.delete(key);
}

/** Published as `__blob`, which is how a script other than the one that installed the runtime must reach it. */
export function findBlob(key: string): HostBlob | undefined {
  return objectUrls.get(key);
}
