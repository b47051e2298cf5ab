import { saveFile } from '../../shared/download.ts';
import { messageOf } from '../../shared/toast.ts';
import { toast } from '../frame/shell.ts';

/** Hands a file to the host, and says whether it was taken. */
export function handOver(name: string, file: Blob, notice: string): void {
  try {
    saveFile(name, file);
    toast(notice);
  } catch (error) {
    toast(messageOf(error));
  }
}
