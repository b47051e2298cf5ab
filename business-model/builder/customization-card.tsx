/*
 * Lets a tenant add and remove its own parameters and rules for one project. The lists shown come
 * from the project, while the two editors hold their drafts in local form state. An editor turns
 * its draft into a finished field or rule, or gets undefined and reports an error. Adding and
 * removing both build a complete new list and pass it to the builder, which saves it and hands the
 * updated project upwards; the new list then returns through the props.
 */
import { Plus } from 'lucide-react';
import { builderText } from '../domain/builder-locale.ts';
import type { CustomRule, ProjectCustomizations, RulePhase, TemplateField } from '../domain/project.ts';
import { Button, Field, optionsOf, Select } from '../kit/controls.tsx';
import { numberEntry } from '../kit/entries.ts';
import { Card, Chip, RecordRow } from '../kit/layout.tsx';
import { useForm } from '../kit/use-form.ts';
import {
  customFieldOf,
  customRuleOf,
  effectValueLabels,
  emptyFieldDraft,
  initialRuleDraft,
  metricLabels,
  operatorLabels,
  phaseDefaults,
  phaseEffectOptions,
  phaseLabels,
} from './customizations.ts';
import type { Builder } from './use-builder.ts';

/** The tenant's own parameters and rules. Each change is saved at once. */
export function CustomizationCard(props: { customizations: ProjectCustomizations; builder: Builder }) {
  // Both lists are read from the saved project and not copied into state, so a row appears or
  // disappears after the server has answered, not at the click.
  const { customizations, builder } = props;
  const { customFields, customRules } = customizations;
  return (
    <Card
      title={builderText('客户定制覆盖层')}
      caption={builderText('新增参数不会修改 IXU 标准模板，也不会影响其他客户实例。')}
    >
      {customFields.length > 0 && <FieldList fields={customFields} builder={builder} />}
      <FieldEditor fields={customFields} builder={builder} />
      <header className="card-header divided">
        <div>
          <h3>{builderText('可执行规则')}</h3>
          <p>{builderText('按资格、收益、倍率、封顶和冲回的固定顺序运行。')}</p>
        </div>
        <Chip>{`${customRules.length} ${builderText('条')}`}</Chip>
      </header>
      {customRules.length > 0 && <RuleList rules={customRules} builder={builder} />}
      <RuleEditor rules={customRules} builder={builder} />
      <small>
        {builderText('规则会冻结到制度版本，并生成逐主体执行轨迹；正式发布前仍必须经过试算、财务与合规审批。')}
      </small>
    </Card>
  );
}

/**
 * `fields` must be the complete list: the editors save by replacing the stored list, so a partial
 * one would delete the rest.
 */
interface FieldsProps {
  fields: TemplateField[];
  builder: Builder;
}

function FieldList({ fields, builder }: FieldsProps) {
  // The list sent is built from the one last rendered. A second change started before the first
  // has come back would be based on the old list and undo the first, which is why the buttons are
  // disabled while `customizing` is true.
  const remove = (key: string) => builder.saveCustomFields(fields.filter((field) => field.key !== key));

  return (
    <div className="records">
      {fields.map(({ label, key }, place) => (
        <RecordRow key={place} title={label} detail={key}>
          <Button disabled={builder.customizing} onClick={() => remove(key)}>
            {builderText('移除')}
          </Button>
        </RecordRow>
      ))}
    </div>
  );
}

function FieldEditor({ fields, builder }: FieldsProps) {
  const form = useForm(emptyFieldDraft);

  async function addCustomField(): Promise<void> {
    // The draft is checked before anything is sent. An unfit one sets the shared error line and
    // returns early, so the entries stay in the form for correction.
    const field = customFieldOf(form.values);
    if (!field) return builder.setError('自定义参数需要名称，key 必须以小写字母开头且只包含字母、数字或下划线。');
    await builder.saveCustomFields([...fields, field]);
    // Runs after the save has settled. The handler still holds the `form` of the render it was
    // created in, so the first argument is the draft that was submitted.
    form.finish(form.values, emptyFieldDraft);
  }

  return (
    <div className="form-grid">
      <Field label={builderText('参数名称')} placeholder={builderText('例如：VIP 激活业绩')} {...form.bind('label')} />
      <Field label={builderText('参数 key')} placeholder="vipActivationPv" {...form.bind('key')} />
      <NumberField label="默认值" {...form.bind('defaultValue')} />
      <Button disabled={builder.customizing} onClick={addCustomField}>
        <Plus size={16} />
        {builderText('添加参数')}
      </Button>
    </div>
  );
}

interface RulesProps {
  rules: CustomRule[];
  builder: Builder;
}

/**
 * Shows the first condition and the first effect, which is as many as the editor below creates.
 * Empty lists are tolerated and leave blanks. The untouched draft, once named, reads `earning ·
 * personalPv · rate_reward → CUSTOM_BONUS`.
 */
function ruleSummary({ phase, conditions: [condition], effects: [effect] }: CustomRule): string {
  return `${phase} · ${condition?.metric ?? ''} · ${effect?.type ?? ''} → ${effect?.target ?? ''}`;
}

function RuleList({ rules, builder }: RulesProps) {
  const remove = (id: string) => builder.saveCustomRules(rules.filter((rule) => rule.id !== id));
  return (
    <div className="records">
      {rules.map((rule, place) => (
        <RecordRow key={place} title={rule.name} detail={ruleSummary(rule)}>
          <Button disabled={builder.customizing} onClick={() => remove(rule.id)}>
            {builderText('移除')}
          </Button>
        </RecordRow>
      ))}
    </div>
  );
}

/**
 * Translates the labels and leaves the values alone, since the values are what the rule stores.
 * The operator list goes through plain `optionsOf` because its labels are symbols.
 */
function translatedOptions<Value extends string>(labels: Record<Value, string>) {
  return optionsOf(labels).map(({ value, label }) => ({ value, label: builderText(label) }));
}

function RuleEditor({ rules, builder }: RulesProps) {
  const form = useForm(initialRuleDraft);
  const { phase, effectType } = form.values;
  // Undefined for `require`, and the number entry below is then not rendered.
  const effectValueLabel = effectValueLabels[effectType];
  // The metric and effect choices depend on the phase, so they have to change in the same update;
  // otherwise the form could hold a metric that its own list no longer offers. A target already
  // typed is overwritten too. Choosing `clawback` gives `refundRatioBps`, `multiplier` and the
  // target `clawback`.
  const changeRulePhase = (chosen: RulePhase) => form.update(phaseDefaults(chosen));

  async function addCustomRule(): Promise<void> {
    // The current number of rules sets the priority of the new one, so `rules` has to be the full
    // list here as well.
    const rule = customRuleOf(form.values, rules.length);
    if (!rule) return builder.setError('规则名称和作用目标不能为空。');
    await builder.saveCustomRules([...rules, rule]);
    // The reset values name just `name`, whereas the parameter form passes a value for each of its
    // entries.
    form.finish(form.values, { name: '' });
  }

  return (
    <div className="form-grid">
      <Field label={builderText('规则名称')} placeholder={builderText('例如：VIP 业绩奖励')} {...form.bind('name')} />
      <Select
        label={builderText('执行阶段')}
        options={translatedOptions(phaseLabels)}
        value={phase}
        onChange={changeRulePhase}
      />
      <Select
        label={builderText('条件指标')}
        options={translatedOptions(metricLabels(phase))}
        {...form.bind('metric')}
      />
      <Select label={builderText('比较')} options={optionsOf(operatorLabels)} {...form.bind('operator')} />
      <NumberField label="条件值" {...form.bind('threshold')} />
      <Select
        label={builderText('规则效果')}
        options={translatedOptions(phaseEffectOptions(phase))}
        {...form.bind('effectType')}
      />
      <Field label={builderText('作用目标')} placeholder={builderText('CUSTOM_BONUS 或 *')} {...form.bind('target')} />
      {effectValueLabel && <NumberField label={effectValueLabel} {...form.bind('effectValue')} />}
      <Button disabled={builder.customizing} onClick={addCustomRule}>
        <Plus size={16} />
        {builderText('添加规则')}
      </Button>
    </div>
  );
}

/**
 * Translates the label itself, so callers pass the source text; translating it beforehand would
 * run `builderText` twice.
 */
function NumberField({ label, value, onChange }: { label: string; value: number; onChange: (value: number) => void }) {
  return <Field label={builderText(label)} {...numberEntry(value, onChange)} />;
}
