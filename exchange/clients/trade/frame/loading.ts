import { state } from '../state.ts';
import { toastFailure } from './toast.ts';

/** The mask is one flag, not a count: of several overlapping loads, the first to finish removes it. */
export function setLoading(active: boolean): void {
  state.loading = active;
  for (const element of [...document.body.children]) {
    if (element.classList.contains('loading-mask')) element.remove();
  }
  if (!active) return;
  const mask = document.createElement('div');
  mask.className = 'loading-mask';
  document.body.append(mask);
}

/** Does some work under the loading mask. A failure ends it and is shown as a toast. */
export async function underMask(work: () => Promise<void>): Promise<void> {
  setLoading(true);
  try {
    await work();
  } catch (error) {
    toastFailure(error);
  } finally {
    setLoading(false);
  }
}
