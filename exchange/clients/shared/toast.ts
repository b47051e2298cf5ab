import { byId, setText } from './elements.ts';

type Toast = (message: string, isError?: boolean) => void;

/** The status line `#toast`. The last message wins, and its time starts afresh. */
export function createToast(shownForMs: number): Toast {
  let hideTimer: ReturnType<typeof setTimeout> | undefined;
  return (message, isError = false) => {
    const line = byId('toast');
    setText(line, message);
    line.className = isError ? 'toast show error' : 'toast show';
    clearTimeout(hideTimer);
    hideTimer = setTimeout(() => {
      line.className = 'toast';
    }, shownForMs);
  };
}

export const messageOf = (error: unknown): string => (error instanceof Error ? error.message : String(error));

/** The failure of a reload stands behind what the command before it has `done`: alone, it would invite to do it again. */
export const reloadFailure = (error: unknown, done?: string): string =>
  done ? `${done}，但最新数据读取失败：${messageOf(error)}` : messageOf(error);
