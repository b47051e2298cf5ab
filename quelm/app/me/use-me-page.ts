import { useEffect, useEffectEvent, useState } from 'react';
import { useActions } from '../../kit/use-actions.ts';
import { type ConsumerTask, mergeTasks } from '../../lib/consumer-intent.ts';
import { ask, dataOf, failureText, post } from '../../lib/service.ts';
import { type Account, type Holdings, loadAccount } from './account.ts';
import { isStale } from './watch.ts';

export interface WatchBriefing {
  status: 'idle' | 'checking' | 'ready' | 'error';
  checkedCount: number;
  deferredCount: number;
}

export type MeState = ReturnType<typeof useMePage>;

/** The account, its watch briefing, and the page's one busy marker and message line. */
export function useMePage() {
  const actions = useActions();
  const [account, setAccount] = useState<Account>({ state: 'loading' });
  const [briefing, setBriefing] = useState<WatchBriefing>({ status: 'idle', checkedCount: 0, deferredCount: 0 });

  const resetBriefing = (status: WatchBriefing['status']) => setBriefing({ status, checkedCount: 0, deferredCount: 0 });

  /** The page has one message line, so an outcome takes the place of another action's failure. */
  function announce(notice: string): void {
    actions.setError('');
    actions.setNotice(notice);
  }

  function update(change: (held: Holdings) => Partial<Holdings>): void {
    setAccount((current) => (current.state === 'ready' ? { ...current, ...change(current) } : current));
  }

  const replaceTasks = (newer: ConsumerTask[]) => update(({ tasks }) => ({ tasks: mergeTasks(tasks, newer) }));

  /** Has the service check tasks again, and gives the number that it checked. */
  async function watch(mode: 'stale' | 'all'): Promise<number> {
    resetBriefing('checking');
    try {
      const answer = await ask<{ tasks?: ConsumerTask[] }>(post('consumer-watch', { mode }));
      replaceTasks(dataOf(answer, 'AI守望复查失败').tasks ?? []);
      const checkedCount = answer.meta?.checkedCount ?? 0;
      setBriefing({ status: 'ready', checkedCount, deferredCount: answer.meta?.deferredCount ?? 0 });
      return checkedCount;
    } catch (failure) {
      resetBriefing('error');
      throw failure;
    }
  }

  async function loadMePage(): Promise<void> {
    actions.clearMessages();
    setAccount({ state: 'loading' });
    try {
      const loaded = await loadAccount();
      setAccount(loaded);
      if (loaded.state !== 'ready') return;
      // Nobody asked for this check, so its failure shows in the briefing alone.
      if (loaded.tasks.some(isStale)) await watch('stale').catch(() => {});
      else resetBriefing('ready');
    } catch (failure) {
      actions.setError(failureText(failure, '个人中心暂不可用'));
      setAccount({ state: 'error' });
    }
  }

  const start = useEffectEvent(loadMePage);
  useEffect(() => {
    const timer = setTimeout(() => start(), 0);
    return () => clearTimeout(timer);
  }, []);

  const message = actions.error || actions.notice;
  return {
    account,
    briefing,
    actions,
    message,
    announce,
    setAccount,
    resetBriefing,
    update,
    replaceTasks,
    watch,
    loadMePage,
  };
}
