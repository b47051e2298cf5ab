/*
 * Collects what is needed to freeze the project's current configuration into a new policy version:
 * a name, a start date, a budget limit and, for models that have one, an order sandbox profile.
 * Values live in the form of `freezing`, which also does the creating; `source` supplies the facts
 * on display and tells whether the configuration is saved.
 */
import { Plus } from 'lucide-react';
import { Field } from '../../kit/controls.tsx';
import { isBlank } from '../../kit/entries.ts';
import { RecordRow } from '../../kit/layout.tsx';
import { hasOrderSandbox } from '../sandbox/execution-profile.ts';
import { ModelExecutionProfileDesigner } from '../sandbox/model-execution-profile-designer.tsx';
import { ActionButton, NumberedPanel, Remark, Switch } from '../shared/blocks.tsx';
import { percentEntry } from '../shared/fields.tsx';
import { FactStrip } from '../shared/figures.tsx';
import { type Freezing, MAXIMUM_BUDGET_PERCENT, type PolicySource } from './use-freezing.ts';

export function FreezePanel({ source, freezing }: { source: PolicySource; freezing: Freezing }) {
  const { project, schemaTitle, directPayoutPercent, configClean } = source;
  const { form, action, createVersion } = freezing;
  // The switch and the profile are separate form values. Turning the sandbox off hides the profile
  // designer but leaves the profile in the form, and `createVersion` leaves it out of the request
  // while the switch is off.
  const { name, validFrom, withSandbox, profile } = form.values;
  // The rate total comes from the draft, so it can run ahead of the saved configuration; freezing
  // is blocked during that time.
  const facts = {
    模型: schemaTitle,
    Schema: project.templateSnapshot.moduleSchemaVersion,
    直接比例合计: `${directPayoutPercent.toFixed(2)}%`,
    执行边界: 'GOVERNANCE_ONLY',
  };
  // In the budget field `form.bind` is spread last, so its props win over those of `percentEntry`.
  // The button checks that values are present; the 0 to 1000 percent range is checked in
  // `createVersion`, which reports a bad value as an error message.
  return (
    <NumberedPanel number="01" title="从当前 Model Spec 冻结" aside={`项目修订 ${project.draftRevision}`}>
      <FactStrip facts={facts} />
      <Field label="制度名称" {...form.bind('name')} />
      <Field label="计划生效日" type="date" {...form.bind('validFrom')} />
      <Field
        label="最高直接比例预算"
        aria-label="最高直接比例预算"
        hint="预检比较配置中的直接比例字段合计；不是实际拨出率。"
        {...percentEntry}
        max={MAXIMUM_BUDGET_PERCENT}
        {...form.bind('maximumPayoutRate')}
      />
      {hasOrderSandbox(project.modelType) && (
        <RecordRow
          title="冻结 A/B 订单级沙箱配置"
          detail="同时冻结职级、资格、代数或奖金池参数，并强制审批绑定真实订单预览。"
        >
          <Switch
            aria-label="启用订单级沙箱配置"
            on={withSandbox}
            caption={withSandbox ? '已启用' : '未启用'}
            onChange={form.bind('withSandbox').onChange}
          />
        </RecordRow>
      )}
      {withSandbox && profile && (
        <ModelExecutionProfileDesigner project={project} value={profile} onChange={form.bind('profile').onChange} />
      )}
      <Remark>{configClean ? '当前配置已保存，可创建不可变快照。' : '存在未保存参数，暂不可冻结。'}</Remark>
      <ActionButton
        action={action}
        tone="primary"
        icon={Plus}
        label="创建冻结版本"
        progress={['create', '冻结中…']}
        disabled={!configClean || isBlank(name) || !validFrom || (withSandbox && !profile)}
        onClick={createVersion}
      />
    </NumberedPanel>
  );
}
