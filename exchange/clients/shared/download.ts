const RELEASE_DELAY_MS = 1000;

/** Hands a file to the host, which takes the click of a link to a stored file for a download. */
export function saveFile(name: string, file: Blob): void {
  const link = document.createElement('a');
  const address = URL.createObjectURL(file);
  link.href = address;
  link.download = name;
  // Armed first, so that a file which the host refuses is released too.
  setTimeout(() => URL.revokeObjectURL(address), RELEASE_DELAY_MS);
  link.click();
}

/** Today's UTC date as YYYY-MM-DD, which is what the names of exported files carry. */
export const fileDate = (): string => new Date().toISOString().slice(0, 10);
