/*
 * Loads what the service holds for the current consumer and defines the states that the page can
 * be in. The profile comes first, because it decides whether the other requests are made at all.
 * The two removal helpers then work out partial holdings after a deletion, which the page state
 * merges without loading again.
 */
import type { ConsumerTask } from '../../lib/consumer-intent.ts';
import { type ConsumerProfile, type DataInventory, loadConsumerProfile } from '../../lib/consumer-profile.ts';
import type { SelectionReceipt } from '../../lib/receipts.ts';
import { ask, get, optionalDataOf } from '../../lib/service.ts';

/** Everything that the page shows of a registered consumer. */
export interface Holdings {
  state: 'ready';
  profile: ConsumerProfile;
  tasks: ConsumerTask[];
  receipts: SelectionReceipt[];
  inventory: DataInventory;
}

export type WaitingState = 'loading' | 'signed-out' | 'unregistered' | 'error';

export type Account = Holdings | { state: WaitingState };

/**
 * Constants for the fallback inventory, not figures read from the service.
 */
const NEVER_STORED = { rawInputs: 0, passwords: 0, kycFiles: 0, cardNumbers: 0, walletBalances: 0 };

export async function loadAccount(): Promise<Account> {
  const known = await loadConsumerProfile();
  if (!known) return { state: 'signed-out' };
  if (!known.profile) return { state: 'unregistered' };

  // These requests do not depend on each other, so they run side by side once a profile is known.
  const [taskList, receiptList, counts] = await Promise.all([
    ask<{ tasks?: ConsumerTask[] }>(get('consumer-intents')),
    ask<{ receipts?: SelectionReceipt[] }>(get('selection-receipts')),
    ask<DataInventory>(get('consumer-data')),
  ]);
  const tasks = optionalDataOf(taskList, '消费任务暂不可用')?.tasks ?? [];
  const receipts = optionalDataOf(receiptList, '选择凭证暂不可用')?.receipts ?? [];
  const countedHere = { account: true, tasks: tasks.length, receipts: receipts.length, ...NEVER_STORED };
  // The service's own counts win. Without them the loaded lists are counted, so two tasks and one
  // receipt give 2 and 1.
  const inventory = (counts.ok && counts.data) || countedHere;
  return { state: 'ready', profile: known.profile, tasks, receipts, inventory };
}

/**
 * The list and the count must change together. The count stops at 0 in case the inventory was
 * already lower than the list.
 */
export function withoutTask(held: Holdings, { id }: ConsumerTask): Partial<Holdings> {
  return {
    tasks: held.tasks.filter((task) => task.id !== id),
    inventory: { ...held.inventory, tasks: Math.max(0, held.inventory.tasks - 1) },
  };
}

export function withoutReceipt(held: Holdings, { id }: SelectionReceipt): Partial<Holdings> {
  return {
    receipts: held.receipts.filter((receipt) => receipt.id !== id),
    inventory: { ...held.inventory, receipts: Math.max(0, held.inventory.receipts - 1) },
  };
}
