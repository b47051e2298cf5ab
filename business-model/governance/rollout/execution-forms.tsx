/*
 * Draws the four forms through which a rollout execution is controlled, calculated, reviewed and
 * posted. Each form takes the whole result of useExecution as props and picks its own entries and
 * function from it. The forms hold no state: values come in through bind, and a click calls the
 * function that sends the request. Whether a form appears at all is decided by the panel, while
 * the forms decide when their buttons can be pressed.
 */
import { CircleStop, Pause, Play, ShieldCheck, Wallet } from 'lucide-react';
import { Field } from '../../kit/controls.tsx';
import { isBlank } from '../../kit/entries.ts';
import { AuthenticatedActor } from '../shared/actor.tsx';
import { ActionButton, Block } from '../shared/blocks.tsx';
import { PeriodFields } from '../shared/fields.tsx';
import type { Execution } from './use-execution.ts';

const ACTOR_NOTE = '由请求会话绑定，不接受表单覆盖';

/**
 * Pause is offered while the state is ARMED, and resume in its place otherwise. Resume also needs
 * an open window, but pause and stop don't, so a rollout can still be halted before or after its
 * window.
 */
export function ControlForm({ controlForm: form, controlState, windowOpen, action, control }: Execution) {
  // The reason and the evidence are both required for all three buttons. Text that isBlank counts
  // as blank keeps them disabled.
  const disabled = isBlank(form.values.reason) || isBlank(form.values.evidence);
  return (
    <Block title="实时停机控制" caption="暂停和终止在计算、审批、钱包发布三个入口即时生效。">
      <AuthenticatedActor note={ACTOR_NOTE} />
      <Field label="原因" aria-label="停机控制原因" {...form.bind('reason')} />
      <Field label="证据" aria-label="停机控制证据" {...form.bind('evidence')} />
      <div className="actions">
        {controlState === 'ARMED' ? (
          <ActionButton
            action={action}
            icon={Pause}
            label="暂停"
            disabled={disabled}
            onClick={() => control('PAUSE')}
          />
        ) : (
          <ActionButton
            action={action}
            icon={Play}
            label="恢复"
            disabled={disabled || !windowOpen}
            onClick={() => control('RESUME')}
          />
        )}
        <ActionButton
          action={action}
          tone="danger"
          icon={CircleStop}
          label="终止"
          disabled={disabled}
          onClick={() => control('STOP')}
        />
      </div>
    </Block>
  );
}

/**
 * Both dates and some evidence must be present before the button works. The key calculate in
 * progress is the one useExecution passes to action.run, so the two have to be changed together.
 */
export function CalculationForm({ calculationForm: form, action, calculate }: Execution) {
  const { start, end, evidence } = form.values;
  return (
    <Block title="创建灰度结算草稿" caption="相同授权与周期幂等；未通过自动对账不会预占敞口。">
      <div className="form-grid">
        <PeriodFields subject="灰度" start={form.bind('start')} end={form.bind('end')} />
      </div>
      <AuthenticatedActor note={ACTOR_NOTE} />
      <Field label="证据" aria-label="灰度执行证据" {...form.bind('evidence')} />
      <ActionButton
        action={action}
        tone="primary"
        icon={ShieldCheck}
        label="计算并预占敞口"
        progress={['calculate', '双重重算中…']}
        disabled={!start || !end || isBlank(evidence)}
        onClick={calculate}
      />
    </Block>
  );
}

export function PayoutReviewForm({ reviewForm: form, action, review }: Execution) {
  // Both buttons spread the same props, so rejecting needs a comment and evidence just as
  // approving does. The flag comes from useReviewForm, which checks the two entries.
  const decision = { action, disabled: form.incomplete };
  return (
    <Block title="独立放款复核" caption="复核人与治理、授权、执行人员必须分离；拒绝会释放预占敞口。">
      <AuthenticatedActor note={ACTOR_NOTE} />
      <Field label="意见" aria-label="灰度放款复核意见" {...form.bind('comment')} />
      <Field label="证据" aria-label="灰度放款复核证据" {...form.bind('evidence')} />
      <div className="actions">
        <ActionButton {...decision} tone="danger" label="拒绝" onClick={() => review('REJECTED')} />
        <ActionButton {...decision} tone="primary" label="批准" onClick={() => review('APPROVED')} />
      </div>
    </Block>
  );
}

/**
 * The panel shows this form for an APPROVED execution while the control is ARMED. Evidence is the
 * single entry, and the progress key post has to match the one used in useExecution.
 */
export function PostingForm({ postingForm: form, action, post }: Execution) {
  return (
    <Block icon={Wallet} title="正式钱包发布" caption="发布前再次核对来源数据指纹、停机状态、草稿总额和职责分离。">
      <AuthenticatedActor note={ACTOR_NOTE} />
      <Field label="证据" aria-label="灰度钱包发布证据" {...form.bind('evidence')} />
      <ActionButton
        action={action}
        tone="primary"
        icon={Wallet}
        label="发布正式结算与钱包"
        progress={['post', '原子入账中…']}
        disabled={isBlank(form.values.evidence)}
        onClick={post}
      />
    </Block>
  );
}
