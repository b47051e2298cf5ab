/*
 * Lists the saved tasks, each with its conditions, its latest watch result and its controls. The
 * cards hold no state: a button calls a task action, the action changes the page's holdings, and
 * the new task comes back down as a prop. When the list is empty, an explanation and a link to the
 * selection home take its place.
 */
import { Chips, EmptyState, SectionHeading } from '../../kit/blocks.tsx';
import { Button, ButtonLink } from '../../kit/controls.tsx';
import { type ConsumerTask, isActive, type TopMatch, type WatchCheck } from '../../lib/consumer-intent.ts';
import { conditionLabels } from '../../lib/intent.ts';
import { labelOf } from '../../lib/labels.ts';
import { deleteTask, pauseOrResumeTask, recheckTask } from './task-actions.ts';
import type { MeState } from './use-me-page.ts';
import {
  checkChangeLabels,
  continueAddress,
  daysLeft,
  formatCheckTime,
  formatCurrencyMinor,
  NEW_SELECTION,
} from './watch.ts';

/**
 * Other scenarios take the diamond that the card passes as the default.
 */
const scenarioGlyphs = { travel: '✈', subscription: '↻' };

/**
 * The fee is held in minor units and formatted with the match's settlement currency. The 3 after
 * the slash is fixed text, while the proof count comes from the match.
 */
function TopMatchRow({ match }: { match: TopMatch }) {
  const fee = formatCurrencyMinor(match.projectedFeeMinor, match.settlementCurrency);
  return (
    <div className="note done">
      <i className="mark">✓</i>
      <div>
        <small>当前最佳匹配</small>
        <strong>{`${match.providerName} · ${match.productName}`}</strong>
        <small>{`${match.score}% · 预计附加费 ${fee} · ${match.proofCount}/3证据`}</small>
      </div>
    </div>
  );
}

/**
 * A task that has not been checked has no check, which gives the waiting class and an invitation
 * instead of a result. A check may also come without a top match, for which the row is simply left
 * out.
 */
function WatchSignal({ check }: { check?: WatchCheck }) {
  return (
    <section className={`task-watch-signal ${check?.change ?? 'waiting'}`}>
      <header className="spread">
        <span className="eyebrow">PAMU AI WATCH</span>
        <span className="chip">{check ? labelOf(checkChangeLabels, check.change) : '尚未复查'}</span>
      </header>
      <h4>{check ? check.headline : '让PAMU检查现在有没有更合适的选择。'}</h4>
      <p>{check ? check.detail : '只使用你已确认的结构化条件和已核验公开目录。'}</p>
      {check?.topMatch && <TopMatchRow match={check.topMatch} />}
      {check && <small>{`${formatCheckTime(check.checkedAt)} · 不使用原始描述`}</small>}
    </section>
  );
}

/**
 * A paused task can still be continued, resumed or deleted, but not rechecked. The null that
 * latestCheck may hold is turned into undefined, because the signal's optional prop does not
 * accept null.
 */
function MissionCard({ me, task }: { me: MeState; task: ConsumerTask }) {
  const { intent } = task;
  // The card's three actions run under the task's own id, so a running one locks this card's
  // buttons and leaves the other cards as they are.
  const busy = me.actions.busy === task.id;
  const active = isActive(task);
  // The first label is taken as the region, so its position matters. Given an empty first label
  // followed by A and B, the chips read 不限地区, A, B and then the first priority label.
  const [region, ...conditions] = conditionLabels(intent);
  return (
    <article className={task.status}>
      <header className="record-header">
        <i className="avatar">{labelOf(scenarioGlyphs, intent.scenario, '◇')}</i>
        <div>
          <small>{`${intent.scenarioLabel} · ${active ? '进行中' : '已暂停'}`}</small>
          <h3>{task.label}</h3>
        </div>
        <span className="chip plain">{`${daysLeft(task.expiresAt)} 天`}</span>
      </header>
      <Chips items={[region || '不限地区', ...conditions, intent.priorityLabels[0]]} />
      <WatchSignal check={task.latestCheck ?? undefined} />
      <small>{`上次检查：${task.lastCheckedAt ? formatCheckTime(task.lastCheckedAt) : '尚未检查'}`}</small>
      <footer className="pair">
        <ButtonLink tone="primary" mark="→" href={continueAddress(task)}>
          继续此任务
        </ButtonLink>
        <Button className="watch" disabled={busy || !active} onClick={() => recheckTask(me, task)}>
          {busy ? '正在复查…' : 'AI立即复查'}
        </Button>
        <Button disabled={busy} onClick={() => pauseOrResumeTask(me, task)}>
          {active ? '暂停' : '恢复'}
        </Button>
        <Button tone="danger" disabled={busy} onClick={() => deleteTask(me, task)}>
          删除
        </Button>
      </footer>
    </article>
  );
}

/**
 * Cards are keyed by task id, so a card keeps its identity when a task before it is deleted.
 */
export function Missions({ me, tasks }: { me: MeState; tasks: ConsumerTask[] }) {
  return (
    <section className="my-pamu-content">
      <SectionHeading eyebrow="SAVED MISSIONS" title={['你要PAMU', '记住的事。']}>
        <ButtonLink mark="+" href={NEW_SELECTION}>
          新建消费选择
        </ButtonLink>
      </SectionHeading>
      {tasks.length > 0 ? (
        <div className="my-task-list columns">
          {tasks.map((task) => (
            <MissionCard key={task.id} me={me} task={task} />
          ))}
        </div>
      ) : (
        <EmptyState
          className="my-pamu-empty"
          mark="◌"
          title="没有被默默收集的任务。"
          text="只有你在选择页明确点击“记住条件”，才会出现在这里。"
        >
          <ButtonLink mark="→" href={NEW_SELECTION}>
            去描述一次需求
          </ButtonLink>
        </EmptyState>
      )}
    </section>
  );
}
