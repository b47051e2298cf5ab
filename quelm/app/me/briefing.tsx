/*
 * Turns the latest watch run and the saved tasks into a short daily summary. The run's status
 * comes from the page state, while the number of matters needing attention is worked out from the
 * tasks on each render, so pausing or deleting a task changes the summary at once. The button
 * starts a new run through the task actions, and its result comes back by way of the same page
 * state.
 */
import { Button } from '../../kit/controls.tsx';
import { type ConsumerTask, isActive } from '../../lib/consumer-intent.ts';
import { labelOf } from '../../lib/labels.ts';
import { recheckAllTasks, WATCHING } from './task-actions.ts';
import type { MeState, WatchBriefing } from './use-me-page.ts';
import { type CheckedTask, continueAddress, needsAttention } from './watch.ts';

/**
 * Caps the list only. With five tasks needing attention the title still says 5, and three are
 * linked.
 */
const LISTED_TASKS = 3;
/**
 * A better_match has no entry here although it counts as needing attention, so it takes the arrow
 * passed to labelOf as the default.
 */
const changeGlyphs = { fee_down: '↓', fee_up: '↑', no_match: '!' };

/**
 * The order of the tests matters: checking hides any count, and error comes before the wording
 * that reports a finished run. An idle briefing shares the wording of a ready one.
 */
function summaryOf({ status, checkedCount }: WatchBriefing, attention: number) {
  if (status === 'checking') {
    return {
      glyph: '···',
      line: '正在读取已保存的结构化条件',
      title: '正在确认，市场有没有真正变化。',
      text: '只对超过24小时未检查的活跃任务进行复查。',
    };
  }
  // Zero is falsy, so no matters gives the tick, while 2 gives the number 2. After a failed run
  // the count still reflects the results already held.
  const glyph = attention || '✓';
  if (status === 'error') {
    return {
      glyph,
      line: '上次结果仍然安全保留',
      title: '有些内容暂时没能更新。',
      text: '你可以稍后再试；PAMU不会用不完整的结果覆盖原有判断。',
    };
  }
  // The count is 0 when the page opened without needing a run, so the line then speaks of viewing
  // and not of checking.
  const line = checkedCount > 0 ? `刚刚复查 ${checkedCount} 个任务` : '已查看你的活跃任务';
  if (attention === 0) {
    return { glyph, line, title: '今天没有需要你处理的事。', text: '最佳匹配与公开费用没有出现需要你重新决定的变化。' };
  }
  return {
    glyph,
    line,
    title: `今天有 ${attention} 件事值得你看。`,
    text: '只呈现最佳匹配或费用发生变化、以及暂无可信匹配的任务；其他结果保持安静。',
  };
}

function AttentionList({ tasks }: { tasks: CheckedTask[] }) {
  return (
    <div className="briefing-attention-list">
      {tasks.slice(0, LISTED_TASKS).map((task) => (
        <a key={task.id} className="well note" href={continueAddress(task)}>
          <i className="mark">{labelOf(changeGlyphs, task.latestCheck.change, '↗')}</i>
          <div>
            <small>{task.label}</small>
            <strong>{task.latestCheck.headline}</strong>
            <p>{task.latestCheck.detail}</p>
            <em>查看 →</em>
          </div>
        </a>
      ))}
    </div>
  );
}

function BriefingNotes({ deferredCount }: { deferredCount: number }) {
  const deferred = deferredCount > 0 ? ` · 还有${deferredCount}个稍后检查` : '';
  // The mark also serves as the React key, so each must differ. The limit of six is plain wording
  // here and does not control how many tasks a run takes.
  const notes = [
    ['◌', '打开“我的PAMU”或主动点击时才运行'],
    ['×', '不在后台监控手机、卡号或钱包'],
    ['6', `单次最多复查6个任务${deferred}`],
  ];
  return (
    <footer className="briefing-notes">
      {notes.map(([mark, text]) => (
        <small key={mark}>
          <b>{mark}</b>
          {` ${text}`}
        </small>
      ))}
    </footer>
  );
}

export function Briefing({ me, tasks }: { me: MeState; tasks: ConsumerTask[] }) {
  const { briefing } = me;
  const checking = briefing.status === 'checking';
  // The filter's type guard narrows the tasks to ones with a latestCheck, which lets the list read
  // it without a null test.
  const attention = tasks.filter(needsAttention);
  const { glyph, line, title, text } = summaryOf(briefing, attention.length);
  // Both tests are needed: the run on page load calls watch directly and shows only in the
  // briefing's status, while a run from this button also has the busy marker. With no active task
  // there is nothing to check.
  const disabled = me.actions.busy === WATCHING || checking || !tasks.some(isActive);
  return (
    <section className={`my-pamu-briefing ${briefing.status}`}>
      <header className="spread">
        <div>
          <span className="eyebrow">PAMU TODAY</span>
          <strong>今天简报</strong>
        </div>
        <span className="chip good">
          <i className="dot" />
          {' 只在本页运行'}
        </span>
      </header>
      <div className="briefing-summary">
        <div className="record-header">
          <i className="avatar">{glyph}</i>
          <div>
            <small>{line}</small>
            <h3>{title}</h3>
          </div>
        </div>
        <p>{text}</p>
        <Button mark="↻" disabled={disabled} onClick={() => recheckAllTasks(me)}>
          {checking ? '正在检查…' : '检查全部活跃任务'}
        </Button>
      </div>
      {!checking && attention.length > 0 && <AttentionList tasks={attention} />}
      <BriefingNotes deferredCount={briefing.deferredCount} />
    </section>
  );
}
