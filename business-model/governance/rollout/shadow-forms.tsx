/*
 * Draws the three forms that lead to a rollout authorization: starting a shadow run, reviewing its
 * reconciliation and granting the first batch. Each takes the result of useShadow as props, binds
 * its fields to one of the forms held there and calls one of its functions on a click. The choice
 * of baseline reshapes the first form, and the other two require written evidence before they can
 * be sent.
 */
import { ShieldCheck } from 'lucide-react';
import type { BaselineMode } from '../../domain/rollouts.ts';
import { Field, optionsOf, Select } from '../../kit/controls.tsx';
import { isBlank } from '../../kit/entries.ts';
import { AuthenticatedActor } from '../shared/actor.tsx';
import { ActionButton, Block } from '../shared/blocks.tsx';
import { PeriodFields, percentEntry } from '../shared/fields.tsx';
import type { Shadow } from './use-shadow.ts';

/**
 * The type argument ties the keys to BaselineMode, so the values offered are the ones the form
 * compares against.
 */
const baselineOptions = optionsOf<BaselineMode>({
  APPROVED_SIMULATION: '审批沙箱快照（严格一致）',
  ACTIVE_PLAN: '当前生产制度（差异阈值）',
});

/**
 * Shared by the money fields: amounts from zero up, in steps of a hundredth. A field that needs
 * other limits sets them after the spread.
 */
const amountEntry = { type: 'number', min: 0, step: 0.01 };

/**
 * With the approved simulation as baseline the dates are locked, yet the button still needs both,
 * so the form must already hold them. With a production plan the dates can be edited and a plan
 * must be chosen as well.
 */
export function ShadowRunForm({ shadowForm: form, productionPlans, action, runShadow }: Shadow) {
  const { baselineMode, baselinePlanVersionId, start, end } = form.values;
  // This one flag shows the plan list, unlocks the period and makes the plan id required. Keeping
  // them on the same flag avoids asking for a plan that can't be picked.
  const againstProduction = baselineMode === 'ACTIVE_PLAN';
  // Version and name together tell plans apart: version 3 named Basic reads v3 · Basic.
  const planOptions = productionPlans.map(({ id, version, name }) => ({ value: id, label: `v${version} · ${name}` }));
  return (
    <>
      <Select label="对账基准" aria-label="影子对账基准" options={baselineOptions} {...form.bind('baselineMode')} />
      {againstProduction && (
        <Select
          label="生产制度"
          aria-label="影子生产制度"
          placeholder="请选择"
          options={planOptions}
          {...form.bind('baselinePlanVersionId')}
        />
      )}
      <div className="form-grid">
        <PeriodFields subject="影子" start={form.bind('start')} end={form.bind('end')} disabled={!againstProduction} />
        <Field
          label="总额差异阈值"
          aria-label="影子总额差异阈值"
          {...percentEntry}
          {...form.bind('totalDeltaPercent')}
        />
        <Field label="单人差异阈值" aria-label="影子单人差异阈值" {...amountEntry} {...form.bind('beneficiaryDelta')} />
      </div>
      <ActionButton
        action={action}
        tone="primary"
        label="运行影子对账"
        progress={['shadow', '并行计算中…']}
        disabled={!start || !end || (againstProduction && !baselinePlanVersionId)}
        onClick={runShadow}
      />
    </>
  );
}

export function ReconciliationForm({ reviewForm: form, action, reconcile }: Shadow) {
  // Shared by both buttons, so neither decision can be sent until the comment and the evidence are
  // filled in.
  const decision = { action, disabled: form.incomplete };
  return (
    <Block title="独立财务对账复核" caption="认证复核人不得与覆盖、财务或合规审批人重复。">
      <AuthenticatedActor />
      <Field label="复核意见" aria-label="影子对账复核意见" {...form.bind('comment')} />
      <Field label="证据引用" aria-label="影子对账证据" {...form.bind('evidence')} />
      <div className="actions">
        <ActionButton {...decision} tone="danger" label="拒绝" onClick={() => reconcile('REJECTED')} />
        <ActionButton
          {...decision}
          tone="primary"
          icon={ShieldCheck}
          label="接受对账"
          onClick={() => reconcile('ACCEPTED')}
        />
      </div>
    </Block>
  );
}

/**
 * The limits come after the spread entries because later props win in JSX. Moving percentEntry or
 * amountEntry below them could bring back the shared limits: amountEntry, for one, has a minimum
 * of 0, where the exposure cap here starts at 0.01.
 */
export function AuthorizationForm({ rolloutForm: form, action, authorizeRollout }: Shadow) {
  return (
    <Block title="分批放量授权" caption="首批最多 10%；受益人通过 SHA-256 稳定分桶。这里只冻结授权。">
      <div className="form-grid">
        <Field
          label="首批比例"
          aria-label="首批放量比例"
          {...percentEntry}
          min={0.01}
          max={10}
          {...form.bind('trafficPercent')}
        />
        <Field
          label="风险敞口上限"
          aria-label="放量风险敞口"
          {...amountEntry}
          min={0.01}
          {...form.bind('exposureCap')}
        />
        <Field label="开始" aria-label="放量开始" type="date" {...form.bind('start')} />
        <Field label="结束" aria-label="放量结束" type="date" {...form.bind('end')} />
      </div>
      <AuthenticatedActor />
      <Field label="证据引用" aria-label="放量授权证据" {...form.bind('evidence')} />
      <ActionButton
        action={action}
        tone="primary"
        label="冻结首批授权"
        progress={['rollout', '授权中…']}
        disabled={isBlank(form.values.evidence)}
        onClick={authorizeRollout}
      />
    </Block>
  );
}
