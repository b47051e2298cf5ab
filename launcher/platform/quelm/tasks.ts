/*
 * Keeps a consumer's saved shopping conditions as tasks and re-runs the card ranking for them on
 * request. A contract becomes an intent through describe, and each check turns that intent back
 * into a wish, ranks the catalogue and compares the best row with the match stored by the previous
 * check. The task objects in the consumer's list are the shared state: checks and status changes
 * edit them in place, while saving and deleting replace the list. Each route looks up the consumer
 * first, so a request reaches only that consumer's tasks.
 */
import type { Hono } from 'hono';
import type { ConsumerTask, TopMatch, WatchChange } from '#quelm/lib/consumer-intent.ts';
import type { SelectionContract } from '#quelm/lib/intent.ts';
import { bodyOf } from '../body.ts';
import { DAY_MS } from '../context.ts';
import { answer, conflict, readChoice, rowById } from './answers.ts';
import { requireConsumer } from './consumers.ts';
import { describe, readContract } from './interpretation.ts';
import { rank, wishOf } from './ranking.ts';
import type { CardStore, ConsumerRow } from './store.ts';

const TASK_LIFE_MS = 30 * DAY_MS;
/**
 * Upper limit for one watch run; due tasks beyond it are only counted and wait for a later run.
 */
const CHECKS_PER_RUN = 6;

const FINDINGS: Record<WatchChange, { headline: string; detail: string }> = {
  first_check: { headline: '已找到当前最合适的产品', detail: '以后的复查会与这次结果比较。' },
  unchanged: { headline: '最佳匹配没有变化', detail: '公开费用与上次检查时一致。' },
  better_match: { headline: '最佳匹配换成了另一张卡', detail: '目录发生了变化，值得重新比较一次。' },
  fee_down: { headline: '预计附加费降低了', detail: '同一产品的公开费率比上次更低。' },
  fee_up: { headline: '预计附加费升高了', detail: '同一产品的公开费率比上次更高。' },
  no_match: { headline: '暂时没有证据完整的匹配', detail: '符合条件的产品上线后，这里会再次提醒你。' },
};

/** Saving the same conditions again renews their task. */
export function saveTask(store: CardStore, consumer: ConsumerRow, contract: SelectionContract): ConsumerTask {
  const intent = describe(contract);
  // Intents are compared as serialized text, so property order matters as well as the values.
  const same = consumer.tasks.find((task) => JSON.stringify(task.intent) === JSON.stringify(intent));
  // The spread comes first, so a renewed task keeps its id and its latest check, while the fields
  // below it reset the status to active and restart the expiry.
  const task: ConsumerTask = {
    ...same,
    id: same?.id ?? store.nextId('task'),
    label: `${intent.regionLabel ?? ''}${intent.scenarioLabel}`,
    status: 'active',
    expiresAt: store.time(TASK_LIFE_MS),
    intent,
  };
  // A renewed task moves to the end of the list, which the listing route shows first.
  consumer.tasks = [...consumer.tasks.filter((other) => other !== same), task];
  return task;
}

function topMatchFor(store: CardStore, task: ConsumerTask): TopMatch | undefined {
  // The wish is rebuilt from the stored intent on each check, so the result follows the ranking as
  // it stands now. An empty ranking gives undefined, which becomes no_match.
  const [best] = rank(store, wishOf(task.intent));
  if (!best) return undefined;
  const { provider, name, score, projectedFeeMinor, settlementCurrency, proofPassport } = best;
  return {
    providerName: provider,
    productName: name,
    score,
    projectedFeeMinor,
    settlementCurrency,
    proofCount: proofPassport.length,
  };
}

/**
 * The order of the cases matters: a missing match wins over everything, even on a first check, and
 * fees are compared only once the product is known to be the same.
 */
function changeOf({ latestCheck }: ConsumerTask, match: TopMatch | undefined): WatchChange {
  if (!match) return 'no_match';
  if (!latestCheck) return 'first_check';
  // This is undefined when the previous check found nothing, so a match that appears after a
  // no_match counts as better_match.
  const before = latestCheck.topMatch;
  if (before?.providerName !== match.providerName || before.productName !== match.productName) return 'better_match';
  if (before.projectedFeeMinor === match.projectedFeeMinor) return 'unchanged';
  // For the same product, a fee going from 250 to 230 minor units gives fee_down, and 230 to 250
  // gives fee_up.
  return match.projectedFeeMinor < before.projectedFeeMinor ? 'fee_down' : 'fee_up';
}

function check(store: CardStore, task: ConsumerTask): ConsumerTask {
  const topMatch = topMatchFor(store, task);
  // Must run before latestCheck is overwritten below, since it compares against the previous
  // result.
  const change = changeOf(task, topMatch);
  task.lastCheckedAt = store.time();
  task.latestCheck = { change, ...FINDINGS[change], checkedAt: task.lastCheckedAt, topMatch };
  return task;
}

/**
 * A task that was never checked counts as time 0, which makes it stale and puts it at the front of
 * the queue.
 */
const checkedAt = (task: ConsumerTask) => (task.lastCheckedAt ? Date.parse(task.lastCheckedAt) : 0);

export function taskRoutes(api: Hono, store: CardStore): void {
  const ownTask = (id: string) => rowById(requireConsumer(store).tasks, id, '没有找到这个消费任务');

  // toReversed copies the list, so the stored order stays as it is.
  api.get('/consumer-intents', (c) => answer(c, { tasks: requireConsumer(store).tasks.toReversed() }));

  api.post('/consumer-intents', async (c) => {
    const consumer = requireConsumer(store);
    return answer(c, saveTask(store, consumer, readContract((await bodyOf(c)).contract)));
  });

  api.patch('/consumer-intents/:id', async (c) => {
    const task = ownTask(c.req.param('id'));
    const action = readChoice((await bodyOf(c)).action, '任务操作', ['pause', 'resume']);
    task.status = action === 'pause' ? 'paused' : 'active';
    return answer(c, task);
  });

  api.delete('/consumer-intents/:id', (c) => {
    const task = ownTask(c.req.param('id'));
    const consumer = requireConsumer(store);
    consumer.tasks = consumer.tasks.filter((kept) => kept !== task);
    return c.body(null, 204);
  });

  api.post('/consumer-intents/:id/check', (c) => {
    const task = ownTask(c.req.param('id'));
    if (task.status !== 'active') throw conflict('请先恢复任务，再重新检查');
    return answer(c, check(store, task));
  });

  api.post('/consumer-watch', async (c) => {
    const consumer = requireConsumer(store);
    const mode = readChoice((await bodyOf(c)).mode, '复查范围', ['stale', 'all']);
    // Paused tasks are left out in both modes. The sort puts the longest unchecked first and works
    // on the new array from filter, not on the consumer's list.
    const due = consumer.tasks
      .filter(
        (task) => task.status === 'active' && (mode === 'all' || checkedAt(task) <= store.platform.now() - DAY_MS),
      )
      .sort((first, second) => checkedAt(first) - checkedAt(second));
    // With 9 tasks due, 6 are checked and 3 are reported as deferred. Those 3 keep their older
    // check times, so they sort ahead of the 6 in the next run.
    const tasks = due.slice(0, CHECKS_PER_RUN).map((task) => check(store, task));
    return answer(c, { tasks }, { checkedCount: tasks.length, deferredCount: due.length - tasks.length });
  });
}
