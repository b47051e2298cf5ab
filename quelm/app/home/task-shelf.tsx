/*
 * Lists the saved tasks with buttons to recheck, pause or resume, and delete them. The cards keep
 * no state: the id of the busy task and the id awaiting a delete confirmation both live in the
 * shelf hook, so at most one card shows the question. Deleting takes two clicks, the first setting
 * the pending id and the second sending the request.
 */
import { Chips, Note, SectionHeading } from '../../kit/blocks.tsx';
import { classes } from '../../kit/classes.ts';
import { Button } from '../../kit/controls.tsx';
import { type ConsumerTask, isActive } from '../../lib/consumer-intent.ts';
import { formatTime } from '../../lib/format.ts';
import { conditionLabels } from '../../lib/intent.ts';
import { labelOf } from '../../lib/labels.ts';
import type { Shelf } from './use-task-shelf.ts';

/**
 * Only two scenarios have a mark of their own; TaskCard hands labelOf '购' for the rest.
 */
const scenarioMarks = { travel: '旅', subscription: '订' };

function TaskActions({ task, shelf }: { task: ConsumerTask; shelf: Shelf }) {
  // The shelf has one busy value, so comparing it with this id disables only the buttons of the
  // task being worked on.
  const busy = shelf.busy === task.id;
  // The question replaces the usual buttons, so this card cannot start a recheck or a pause while
  // it is open.
  if (shelf.pendingDeletion === task.id) {
    return (
      <footer className="well">
        <strong>立即删除？</strong>
        <small>结构化条件将从账户中移除</small>
        <div className="pair">
          <Button onClick={() => shelf.setPendingDeletion('')}>取消</Button>
          <Button tone="danger" disabled={busy} onClick={() => shelf.deleteShelfTask(task)}>
            确认删除
          </Button>
        </div>
      </footer>
    );
  }
  return (
    <footer className="row">
      <Button mark="→" disabled={busy} onClick={() => shelf.recheckShelfTask(task)}>
        重新检查
      </Button>
      <Button tone="quiet" disabled={busy} onClick={() => shelf.pauseOrResumeShelfTask(task)}>
        {isActive(task) ? '暂停' : '恢复'}
      </Button>
      <Button tone="quiet" onClick={() => shelf.setPendingDeletion(task.id)}>
        删除
      </Button>
    </footer>
  );
}

/**
 * The chips name only the first priority, whereas the card under the intent box lists them all.
 */
function TaskCard({ task, shelf }: { task: ConsumerTask; shelf: Shelf }) {
  const { intent } = task;
  return (
    <article className={classes('task-card card', task.status === 'paused' && 'paused')}>
      <header className="record-header">
        <i className="avatar">{labelOf(scenarioMarks, intent.scenario, '购')}</i>
        <div>
          <small>{isActive(task) ? '任务有效' : '已暂停'}</small>
          <h3>{task.label}</h3>
        </div>
        <small>{`${formatTime(task.expiresAt, { month: 'short', day: 'numeric' })} 到期`}</small>
      </header>
      <Chips items={[intent.scenarioLabel, ...conditionLabels(intent), intent.priorityLabels[0]]} />
      <TaskActions task={task} shelf={shelf} />
    </article>
  );
}

export function TaskShelf({ shelf }: { shelf: Shelf }) {
  // An empty list also stands for a list still loading, a visitor without an account and a failed
  // load, so the section stays hidden in those cases too.
  if (shelf.tasks.length === 0) return null;
  return (
    <section className="task-shelf stack">
      <SectionHeading eyebrow="MY PAMU MISSIONS" title="已保存的消费任务">
        <Note mark="◌">只保存你确认的条件，不保存原始描述。任务30天后失效。</Note>
      </SectionHeading>
      <div className="columns">
        {shelf.tasks.map((task) => (
          <TaskCard key={task.id} task={task} shelf={shelf} />
        ))}
      </div>
    </section>
  );
}
