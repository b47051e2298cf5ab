/*
 * Carries out what the consumer can do with receipts and stored data: leave for the provider,
 * delete one receipt, clear a whole list or close the account. Each action runs under a busy
 * marker that the matching button compares with its own. Deletions wait for the service before
 * they touch the page state, so a rejected request leaves the displayed data alone.
 */
import { handOff, type SelectionReceipt } from '../../lib/receipts.ts';
import { post, remove, requestStatus, requestUnread } from '../../lib/service.ts';
import { withoutReceipt } from './account.ts';
import type { MeState } from './use-me-page.ts';

export const DELETING_ACCOUNT = 'delete-account';

/**
 * The list name must be a key of both Holdings and its inventory, because clearing uses it for the
 * two.
 */
const clearings = {
  clear_tasks: { list: 'tasks', subject: '全部消费任务和AI守望结果', confirmation: 'CLEAR_TASKS' },
  clear_receipts: { list: 'receipts', subject: '全部选择凭证', confirmation: 'CLEAR_RECEIPTS' },
} as const;

export type Clearing = keyof typeof clearings;

export const clearingMarker = (kind: Clearing) => `data-${kind}`;

export async function continueToProvider({ actions }: MeState, receipt: SelectionReceipt): Promise<void> {
  // Declining ends the action before any busy marker is set or request sent.
  if (!confirm(`即将离开PAMU，前往 ${receipt.destinationHost}。继续吗？`)) return;
  await actions.runAndLeave(receipt.id, () => handOff(receipt.id));
}

export async function deleteReceipt({ actions, announce, update }: MeState, receipt: SelectionReceipt): Promise<void> {
  if (!confirm(`删除选择凭证 ${receipt.referenceCode}？这不会影响卡商处的数据。`)) return;
  await actions.run(receipt.id, async () => {
    await requestUnread(remove(`selection-receipts/${receipt.id}`), '选择凭证删除失败');
    update((held) => withoutReceipt(held, receipt));
    announce('这份选择凭证已经从PAMU删除');
  });
}

export async function clearConsumerData(me: MeState, kind: Clearing): Promise<void> {
  const { actions, announce, update, resetBriefing } = me;
  const { list, subject, confirmation } = clearings[kind];
  if (!confirm(`永久删除${subject}？这个操作不能撤销。`)) return;
  await actions.run(clearingMarker(kind), async () => {
    await requestStatus(post('consumer-data', { action: kind, confirmation }), '数据删除失败');
    // For clear_tasks this gives an empty tasks array and an inventory whose tasks count is 0,
    // with the receipts count kept.
    update(({ inventory }) => ({ [list]: [], inventory: { ...inventory, [list]: 0 } }));
    // The briefing counts describe tasks, so they are reset with them. Clearing receipts leaves
    // the briefing alone.
    if (list === 'tasks') resetBriefing('ready');
    announce(`${subject}已经从PAMU删除`);
  });
}

/**
 * Asks nothing itself: the caller must have obtained the typed confirmation first.
 */
export function deleteConsumerAccount({ actions, announce, setAccount, resetBriefing }: MeState): Promise<void> {
  return actions.run(DELETING_ACCOUNT, async () => {
    const request = post('consumer-data', { action: 'delete_account', confirmation: 'DELETE_MY_PAMU' });
    await requestStatus(request, '账户注销失败');
    // Replaces the whole account, since update can only merge into a ready one. The page then
    // shows the unregistered panel with the announcement as its sentence.
    setAccount({ state: 'unregistered' });
    resetBriefing('idle');
    announce('你的PAMU最小账户、消费任务和选择凭证已经全部删除。需要时可以重新注册。');
  });
}
