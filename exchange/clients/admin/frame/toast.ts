import { createToast, messageOf } from '../../shared/toast.ts';

export const toast = createToast(2_600);

export const toastError = (message: string): void => toast(message, true);

/** Runs some work and shows its failure in the status line. Answers whether it went through. */
export async function attempt(work: () => Promise<unknown>): Promise<boolean> {
  try {
    await work();
    return true;
  } catch (error) {
    toastError(messageOf(error));
    return false;
  }
}
