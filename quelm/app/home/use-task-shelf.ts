/*
 * Keeps the list of saved tasks and carries out what the consumer does with them. The list is
 * loaded once on mount; after that, successful requests change the local copy without loading it
 * again. Saving reads the selection's intent, while a recheck or a task named in the page's
 * address writes a saved intent back into it. Recheck, pause, resume and delete share actOn, which
 * handles the busy id, the toast and failures.
 */
import { useState } from 'react';
import { followTap } from '#runtime/display/document/double-taps.ts';
import { useMount } from '../../kit/use-mount.ts';
import {
  type ConsumerTask,
  isActive,
  mergeTasks,
  requestPauseOrResume,
  requestTaskCheck,
  requestTaskDeletion,
} from '../../lib/consumer-intent.ts';
import { requestAsRegistered } from '../../lib/consumer-profile.ts';
import { contractOf, intentFromSavedTask } from '../../lib/intent.ts';
import { queryParameter } from '../../lib/navigation.ts';
import { failureText, get, post, requestStatus } from '../../lib/service.ts';
import { scrollToSelection } from './selection-anchor.ts';
import type { ToastMessage } from './toast.tsx';
import type { Selection } from './use-selection.ts';

/**
 * Shares the `busy` state with task ids, so one value tells either which task is being worked on
 * or that a save is running.
 */
const SAVING = 'saving';

/** A visitor without an account has no tasks to list, which is no failure of the page. */
async function loadTaskShelf(): Promise<ConsumerTask[]> {
  const listed = await requestStatus<{ tasks?: ConsumerTask[] }>(get('consumer-intents'), '').catch(() => undefined);
  // Whatever is not an array, such as the undefined left by a failed request, becomes an empty
  // list, which find and map can work on.
  return Array.isArray(listed?.tasks) ? listed.tasks : [];
}

export type Shelf = ReturnType<typeof useTaskShelf>;

export function useTaskShelf(selection: Selection, showToast: (message: ToastMessage) => void) {
  const [tasks, setTasks] = useState<ConsumerTask[]>([]);
  const [busy, setBusy] = useState('');
  const [pendingDeletion, setPendingDeletion] = useState('');

  useMount(async () => {
    const listed = await loadTaskShelf();
    setTasks(listed);
    const linked = listed.find(({ id }) => id === queryParameter('task'));
    if (linked) selection.applyIntent(intentFromSavedTask(linked.intent));
  });

  async function saveTask(): Promise<void> {
    const { intent, setIntentError } = selection;
    // Conditions that still need clarifying are not stored, whoever calls this.
    if (!intent || intent.needsClarification) return;
    const noteDone = followTap();
    setBusy(SAVING);
    setIntentError('');
    try {
      const request = post('consumer-intents', { contract: contractOf(intent) });
      const saved = await requestAsRegistered<ConsumerTask>(request, 'mission', '保存消费任务失败');
      if (!saved) return;
      // Removing the same id first means that a task saved again moves to the front, where
      // otherwise two cards would share one React key.
      setTasks((shelf) => [saved, ...shelf.filter(({ id }) => id !== saved.id)]);
      showToast({ text: '已记住结构化条件；原始描述没有保存' });
      noteDone();
    } catch (failure) {
      // Shown in the intent box's error line; the other actions report failures in a toast.
      setIntentError(failureText(failure));
    } finally {
      setBusy('');
    }
  }

  // A failed action is caught here, so callers carry on after it: a recheck still scrolls to the
  // selection.
  async function actOn(task: ConsumerTask, success: string, action: () => Promise<void>): Promise<void> {
    const noteDone = followTap();
    setBusy(task.id);
    try {
      await action();
      noteDone();
      showToast({ text: success });
    } catch (failure) {
      showToast({ text: failureText(failure), failed: true });
    } finally {
      setBusy('');
    }
  }

  // Merges into the list as it stands when the reply arrives, not the one from the render that
  // sent the request.
  const replace = (newer: ConsumerTask) => setTasks((shelf) => mergeTasks(shelf, [newer]));

  async function recheckShelfTask(task: ConsumerTask): Promise<void> {
    // Comes before the check, so the catalogue query for the saved conditions starts at once and
    // stays even if the check fails.
    selection.applyIntent(intentFromSavedTask(task.intent));
    // Otherwise the box would keep a sentence that these conditions did not come from.
    selection.setText('');
    setPendingDeletion('');
    await actOn(task, '已按最新目录与公开证据重新检查', () => requestTaskCheck(task, '任务重新检查失败').then(replace));
    scrollToSelection();
  }

  function pauseOrResumeShelfTask(task: ConsumerTask): Promise<void> {
    setPendingDeletion('');
    // The message is chosen from the state before the request: an active task gives '任务已暂停'.
    return actOn(task, isActive(task) ? '任务已暂停' : '任务已恢复', () => requestPauseOrResume(task).then(replace));
  }

  function deleteShelfTask(task: ConsumerTask): Promise<void> {
    return actOn(task, '任务和结构化条件已删除', async () => {
      // The card and its open question go only after this succeeds, so a failed deletion can be
      // tried again from the same place.
      await requestTaskDeletion(task);
      setTasks((shelf) => shelf.filter(({ id }) => id !== task.id));
      setPendingDeletion('');
    });
  }

  return {
    tasks,
    busy,
    saving: busy === SAVING,
    pendingDeletion,
    setPendingDeletion,
    saveTask,
    recheckShelfTask,
    pauseOrResumeShelfTask,
    deleteShelfTask,
  };
}
