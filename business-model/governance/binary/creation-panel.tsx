/*
 * Shows the entries for a new binary plan version and starts its creation. The switches, the plain
 * fields and the reward designer read and change one form, held by the pipeline object, so a
 * switch flipped in one part shows at once in the others. The facts strip sets the project's saved
 * numbers beside them, which can't be edited here. The button stays disabled while the name is
 * blank, the date is empty or a ladder that is switched on has an issue; the pairing ratio is
 * checked only when createPlan runs.
 */
import { Check, Plus } from 'lucide-react';
import { configNumber, type ModelConfig } from '../../domain/project.ts';
import { Field, optionsOf, Select } from '../../kit/controls.tsx';
import { isBlank } from '../../kit/entries.ts';
import { ActionButton, NumberedPanel, Remark } from '../shared/blocks.tsx';
import { type Cells, FactStrip } from '../shared/figures.tsx';
import { BinaryRewardDesigner } from './binary-reward-designer.tsx';
import { type BinaryPlanForm, rewardIssues } from './plan-form.ts';
import type { BinaryPlans } from './use-binary-plans.ts';

/**
 * Each key is a boolean of the plan form. `as const` keeps the keys as literal types, so
 * `form.values[key]` is known to be a boolean and a misspelt key fails to compile.
 */
const features = [
  { key: 'pairingEnabled', label: '左右区碰对', description: '按左右安置树有效 BV 碰对、结转并封顶' },
  { key: 'directSponsorEnabled', label: '直接推荐收益', description: '按直接推荐对象实际可付碰对收益计算' },
  { key: 'cultivationEnabled', label: '培育代收益', description: '按推荐树向上计算可压缩的多代培育收益' },
  { key: 'managementEnabled', label: '管理职级与管理代', description: '按个人 PV、有效直推与团队碰对评定' },
] as const;

const carryOptions = optionsOf({ RESET: '新制度清零', MIGRATE: '迁移未消耗来源' });

/**
 * Mixes two sources: the switches come from the form, so a fact turns to 不加入 as soon as its
 * feature is switched off, while the numbers come from the saved configuration. A ratio of 2:1 and
 * a rate of 10 show as "2:1 · 10%".
 */
function configuredFacts(config: ModelConfig, form: BinaryPlanForm): Cells {
  // An undefined setting becomes a dash without its unit; a stored 0 still shows as 0, or as 0%
  // where a unit is given.
  const stored = (key: string, unit = '') => (config[key] === undefined ? '—' : `${config[key]}${unit}`);
  return {
    匹配: form.pairingEnabled ? `${stored('pairingRatio')} · ${stored('pairingRate', '%')}` : '不加入',
    直推: form.directSponsorEnabled ? stored('directSponsorRate', '%') : '不加入',
    总封顶: stored('identityTotalPeriodCap'),
    拨出率门槛: stored('maximumPayoutRate', '%'),
  };
}

export function CreationPanel({ config, pipeline }: { config: ModelConfig; pipeline: BinaryPlans }) {
  const { form, action, createPlan } = pipeline;
  const { values } = form;
  return (
    <NumberedPanel number="01" title="创建冻结版本" aside="从当前 Model Spec 生成">
      <FactStrip facts={configuredFacts(config, values)} />
      <FeatureChoices form={form} />
      <PlanFields form={form} />
      <BinaryRewardDesigner
        cultivationEnabled={values.cultivationEnabled}
        managementEnabled={values.managementEnabled}
        cultivationRates={values.cultivationRates}
        managementRanks={values.managementRanks}
        configuredCultivationDepth={configNumber(config, 'cultivationDepth')}
        configuredManagementRankCount={configNumber(config, 'managementRankCount')}
        onCultivationRatesChange={form.bind('cultivationRates').onChange}
        onManagementRanksChange={form.bind('managementRanks').onChange}
      />
      <Remark>首个版本固定使用“清零”；存在生效版本后才允许迁移。</Remark>
      <ActionButton
        action={action}
        tone="primary"
        icon={Plus}
        label="创建制度草稿"
        progress={['create', '创建中…']}
        disabled={isBlank(values.name) || !values.validFrom || rewardIssues(values).length > 0}
        onClick={createPlan}
      />
    </NumberedPanel>
  );
}

function FeatureChoices({ form }: Pick<BinaryPlans, 'form'>) {
  return (
    <section className="feature-choices" aria-label="二叉制度算法功能选择">
      {features.map(({ key, label, description }) => {
        // The whole row is one toggle: a click writes the opposite of the value it was rendered
        // with.
        const on = form.values[key];
        return (
          <button
            key={key}
            type="button"
            className={on ? 'feature-choice on' : 'feature-choice'}
            aria-pressed={on}
            onClick={() => form.update({ [key]: !on })}
          >
            <span className="record-text">
              <strong>{label}</strong>
              <small>{description}</small>
            </span>
            {on && <Check size={14} />}
            <span>{on ? '已加入' : '不加入'}</span>
          </button>
        );
      })}
    </section>
  );
}

/**
 * The two pairing entries are mounted only while pairing is on. Nothing here clears their texts
 * when they are hidden, and binaryPlanTerms converts and sends them either way. The currency is
 * upper-cased on entry, so "usd" is held as "USD".
 */
function PlanFields({ form }: Pick<BinaryPlans, 'form'>) {
  return (
    <>
      <Field label="制度名称" {...form.bind('name')} />
      <div className="form-grid">
        <Field
          label="制度币种"
          maxLength={3}
          value={form.values.currency}
          onChange={(currency) => form.update({ currency: currency.toUpperCase() })}
        />
        <Field label="计划生效日" type="date" {...form.bind('validFrom')} />
        {form.values.pairingEnabled && (
          <>
            <Field label="单次匹配业绩单位" type="number" min={1} {...form.bind('pairUnitVolume')} />
            <Field label="碰对个人 PV 资格" type="number" min={0} {...form.bind('personalPvMin')} />
          </>
        )}
      </div>
      <Select label="历史结转策略" options={carryOptions} {...form.bind('carryTransitionPolicy')} />
    </>
  );
}
