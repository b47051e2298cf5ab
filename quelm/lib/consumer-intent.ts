/*
 * Describes a consumer's watched tasks and makes the calls that check, pause, resume or delete
 * one. Each call addresses the task by its id. A check and a pause or resume are typed to answer
 * with the whole task, which `mergeTasks` can put in place of the older copy. That merge neither
 * adds nor removes entries, so it cannot take a deleted task off a list.
 */
import type { SavedIntent } from './intent.ts';
import { patch, post, remove, requestData, requestUnread } from './service.ts';

export type WatchChange = 'first_check' | 'unchanged' | 'better_match' | 'fee_down' | 'fee_up' | 'no_match';

export interface TopMatch {
  providerName: string;
  productName: string;
  score: number;
  projectedFeeMinor: number;
  settlementCurrency: string;
  proofCount: number;
}

export interface WatchCheck {
  change: WatchChange;
  headline: string;
  detail: string;
  checkedAt: string;
  topMatch?: TopMatch;
}

/** Confirmed conditions that the service keeps and watches for 30 days. */
export interface ConsumerTask {
  id: string;
  label: string;
  status: 'active' | 'paused';
  expiresAt: string;
  intent: SavedIntent;
  lastCheckedAt?: string;
  latestCheck?: WatchCheck;
}

export const isActive = (task: ConsumerTask) => task.status === 'active';

/** Each task in its place, replaced by the newer copy with its id when there is one. */
export const mergeTasks = (tasks: ConsumerTask[], newer: ConsumerTask[]) =>
  tasks.map((task) => newer.find(({ id }) => id === task.id) ?? task);

export const requestTaskCheck = (task: ConsumerTask, fallback: string) =>
  requestData<ConsumerTask>(post(`consumer-intents/${task.id}/check`), fallback);

export function requestPauseOrResume(task: ConsumerTask): Promise<ConsumerTask> {
  // The direction comes from the copy passed in: an active task asks for `pause`, a paused one for
  // `resume`. An outdated copy therefore asks for the state it already has.
  const action = isActive(task) ? 'pause' : 'resume';
  return requestData(patch(`consumer-intents/${task.id}`, { action }), '任务更新失败');
}

export const requestTaskDeletion = (task: ConsumerTask) =>
  requestUnread(remove(`consumer-intents/${task.id}`), '任务删除失败');
