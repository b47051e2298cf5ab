/** Reads references as data URLs, the form in which the platform takes them. They are never stored. */
import { creative } from '../domain/creative-state.ts';
import { MEDIA_LIMITS, MIB, pickedBytes, videoReferenceTotalBytes } from '../domain/reference-limits.ts';
import { allReferences, isPlatformReference, type ReferenceAsset, type ReferenceSet } from '../domain/references.ts';
import type { MediaKind } from '../domain/video-parameters.ts';
import { fetchMedium } from './timed-fetch.ts';

export interface ImagePart {
  type: 'image_url';
  image_url: { url: string; detail: 'low' };
}

const CHAT_PICTURES = { count: 4, bytes: 4 * MIB };

/** The picked files of the latest conversion. It runs after every edit, and a second copy of each would not fit. */
const pickedData = new Map<File, Promise<string>>();

function readFileAsDataUrl(file: File): Promise<string> {
  return new Promise((resolve, reject) => {
    const reader = new FileReader();
    // A handler that named `reader` would form a cycle, and keep the result until the engine next collects those.
    reader.onload = ({ target }) => resolve(String(target?.result ?? ''));
    reader.onerror = () => reject(new Error('参考图片读取失败。'));
    reader.readAsDataURL(file);
  });
}

function readPickedFile(file: File): Promise<string> {
  const reading = pickedData.get(file) ?? readFileAsDataUrl(file);
  pickedData.set(file, reading);
  reading.catch(() => pickedData.delete(file));
  return reading;
}

/** Makes room before new files are read: the data of those that are no longer selected would not be submitted. */
function forgetFilesOutside(selected: ReferenceSet): void {
  const kept = new Set(allReferences(selected).map(({ file }) => file));
  for (const file of pickedData.keys()) if (!kept.has(file)) pickedData.delete(file);
  for (const converted of allReferences(creative.easyCreativeAssets)) {
    if (converted.file && !kept.has(converted.file)) converted.dataUrl = undefined;
  }
}

async function readUrlAsDataUrl(address: string): Promise<string> {
  const blob = await fetchMedium(address);
  if (!blob) throw new Error(`默认参考图片读取失败：${address}`);
  const name = address.split('/').pop() || 'reference.png';
  return readFileAsDataUrl(new File([blob], name, { type: blob.type || 'image/png' }));
}

async function convert(reference: ReferenceAsset): Promise<ReferenceAsset> {
  const { file, type, url } = reference;
  if (file && file.size <= MEDIA_LIMITS[type].bytes) return { ...reference, dataUrl: await readPickedFile(file) };
  return { ...reference, dataUrl: isPlatformReference(reference) ? await readUrlAsDataUrl(url) : undefined };
}

/** Replaces the converted set as a whole; when it fails, with a message for the user, the old set stays. */
export async function syncEasyCreativeAssets(selected: ReferenceSet): Promise<void> {
  if (pickedBytes(selected) > videoReferenceTotalBytes) {
    throw new Error('参考素材合计不能超过 32 MB，请减少素材后重试。');
  }
  forgetFilesOutside(selected);
  const convertAll = (kind: MediaKind) => Promise.all(selected[kind].slice(0, MEDIA_LIMITS[kind].count).map(convert));
  const [image, video, audio] = await Promise.all([convertAll('image'), convertAll('video'), convertAll('audio')]);
  creative.easyCreativeAssets = { image, video, audio };
}

function suitsChat(picture: ReferenceAsset): boolean {
  const { file } = picture;
  return isPlatformReference(picture) || Boolean(file?.type.startsWith('image/') && file.size <= CHAT_PICTURES.bytes);
}

/** The pictures that the chat model gets to see. */
export function buildReferenceImageParts(pictures: ReferenceAsset[]): Promise<ImagePart[]> {
  const shown = pictures.filter(suitsChat).slice(0, CHAT_PICTURES.count);
  return Promise.all(
    shown.map(async ({ file, url }): Promise<ImagePart> => {
      const dataUrl = await (file ? readPickedFile(file) : readUrlAsDataUrl(url));
      return { type: 'image_url', image_url: { url: dataUrl, detail: 'low' } };
    }),
  );
}
