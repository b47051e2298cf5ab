/*
 * Runs the consumer's actions on saved tasks and writes the service's answers into the page state.
 * Actions on one task use its id as the busy marker, which ties the lock to its card.
 */
import {
  type ConsumerTask,
  requestPauseOrResume,
  requestTaskCheck,
  requestTaskDeletion,
} from '../../lib/consumer-intent.ts';
import { withoutTask } from './account.ts';
import type { MeState } from './use-me-page.ts';

/**
 * Marks a run over all tasks, which belongs to no single card.
 */
export const WATCHING = 'consumer-watch';

export function recheckAllTasks({ actions, announce, watch }: MeState): Promise<void> {
  return actions.run(WATCHING, async () => {
    const checked = await watch('all');
    announce(checked > 0 ? `已复查 ${checked} 个活跃任务` : '当前没有需要复查的活跃任务');
  });
}

export function recheckTask({ actions, announce, replaceTasks }: MeState, task: ConsumerTask): Promise<void> {
  return actions.run(task.id, async () => {
    const checked = await requestTaskCheck(task, 'AI守望复查失败');
    replaceTasks([checked]);
    announce(checked.latestCheck?.headline || '复查已完成');
  });
}

export function pauseOrResumeTask({ actions, replaceTasks }: MeState, task: ConsumerTask): Promise<void> {
  // The service's returned task replaces the old one, so the status is not guessed here.
  return actions.run(task.id, async () => replaceTasks([await requestPauseOrResume(task)]));
}

export async function deleteTask({ actions, update }: MeState, task: ConsumerTask): Promise<void> {
  if (!confirm(`删除“${task.label}”和它的结构化条件？`)) return;
  await actions.run(task.id, async () => {
    await requestTaskDeletion(task);
    // Reached only after the request succeeds, so a failed deletion keeps the card.
    update((held) => withoutTask(held, task));
  });
}
