/*
 * Copies text through the browser's clipboard interface, falls back to selecting a hidden text
 * area when that fails or is absent, and tells the member how it went.
 */
import { refuse, toast } from './toast.ts';

function copyBySelection(text: string): boolean {
  const area = document.createElement('textarea');
  area.value = text;
  area.readOnly = true;
  area.setAttribute('style', 'position:fixed;opacity:0');
  // Selecting and copying work only on an element that is in the document.
  document.body.append(area);
  area.select();
  const copied = document.execCommand('copy');
  area.remove();
  return copied;
}

async function copy(text: string): Promise<boolean> {
  try {
    await navigator.clipboard.writeText(text);
    return true;
  } catch {
    return copyBySelection(text);
  }
}

export async function copyText(text: string, successMessage = '内容已复制'): Promise<void> {
  if (!text) refuse('没有可复制的内容');
  else if (await copy(text)) toast(successMessage);
  else refuse('复制失败，请手动选择内容');
}
