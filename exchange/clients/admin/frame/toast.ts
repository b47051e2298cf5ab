import { createToast, reloadFailure } from '../../shared/toast.ts';

export const toast = createToast(2_600);

export const toastError = (message: string): void => toast(message, true);

/**
 * Runs some work and shows its failure in the status line. When the work is the reload after a command, that stands
 * behind what the command has `done`: alone, it would invite the administrator to do it again. Answers whether the work
 * went through.
 */
export async function attempt(work: () => Promise<unknown>, done?: string): Promise<boolean> {
  try {
    await work();
    return true;
  } catch (error) {
    toastFailure(error, done);
    return false;
  }
}

export function toastFailure(error: unknown, done?: string): void {
  toastError(reloadFailure(error, done));
}
