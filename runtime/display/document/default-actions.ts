/** What a click on a link or a summary does when no listener prevents it. */
import { host } from '../../bridge.ts';
import { toBase64 } from '../../services/bytes.ts';
import type { HostBlob } from '../../web/blob.ts';

declare const __blob: (key: string) => HostBlob | undefined;

/** The blob behind an object address. Asked through the global, since another script may hold the table. */
export function blobAt(address: string): HostBlob | undefined {
  return __blob(address);
}

/** Hands a link to the host: as a download when it names a blob, else as an address to open. */
export function followLink(link: HTMLAnchorElement, defaultFileName: string): void {
  const blob = blobAt(link.href);
  if (blob) host('download', { name: link.download || defaultFileName, mime: blob.type, data: toBase64(blob.bytes) });
  else if (link.href) host('navigate', { url: link.href });
}

export function toggleDetails(summary: Element): void {
  summary.closest('details')?.toggleAttribute('open');
}
