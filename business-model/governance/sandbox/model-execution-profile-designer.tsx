/*
 * Lets a person edit a sandbox profile that the parent holds. Changes from the general fields
 * arrive as partial profiles and those from the rank table as a whole list of ranks; both are
 * merged over the current value before they go up. Values that the configuration fixes are worked
 * out separately and shown in locked fields. The first conflict with the configuration appears as
 * a note below the table.
 */
import type { ExecutionProfile, VolumeType } from '../../domain/policies.ts';
import { configNumber, type Project } from '../../domain/project.ts';
import { Button, Field, optionsOf, Select } from '../../kit/controls.tsx';
import { Block } from '../shared/blocks.tsx';
import { createDefaultExecutionProfile, profileIssue } from './execution-profile.ts';
import { bpsEntry, wholeEntry } from './number-entries.ts';
import { RankTable } from './rank-table.tsx';

const fundingOptions = optionsOf<VolumeType>({ NR: 'NR', GMV: 'GMV', RV: 'RV', PV: 'PV', BV: 'BV' });

/**
 * The constant assertion keeps the keys as literal types, so profile[key] below is checked against
 * the profile. The order here is the order of the names on screen.
 */
const modelAFeatures = [
  ['personalTierEnabled', '个人'],
  ['differentialEnabled', '级差'],
  ['generationEnabled', '代数'],
  ['storeServiceEnabled', '门店'],
] as const;

/** What the configuration decides for the profile, in the words of its model. */
function fixedSettings(profile: ExecutionProfile) {
  if (profile.modelType === 'experience_partner') {
    // With the personal and generation features on, this gives "个人 / 代数". With none on, the joined
    // text is empty and the fallback wording takes its place.
    const features = modelAFeatures.filter(([key]) => profile[key]).map(([, name]) => name);
    return {
      algorithms: features.join(' / ') || '均不加入',
      window: { label: '客户保护期', days: profile.customerProtectionDays },
      mode: profile.compression ? '合格代压缩' : '不压缩',
    };
  }
  // Same three slots as above, filled with the pool, the retention window and the quality switch,
  // so the fields can be drawn without asking for the model again.
  return {
    algorithms: profile.poolEnabled ? '加权奖金池' : '不加入奖金池',
    window: { label: '留存观察窗口', days: profile.retentionWindowDays },
    mode: profile.qualityAdjustment ? '质量系数' : '中性权重',
  };
}

interface Props {
  project: Project;
  value: ExecutionProfile;
  onChange: (profile: ExecutionProfile) => void;
}

/** Holds no data and withholds no edit: each one is handed up as a whole new profile. */
export function ModelExecutionProfileDesigner({ project, value, onChange }: Props) {
  // Worked out on every render from the current value. It changes only the text and the class of
  // the note below.
  const issue = profileIssue(value, project.config);

  // Replaces the whole profile, ranks included, so edits made so far are lost. For a model without
  // an order sandbox there is no baseline and nothing is handed up.
  function regenerate(): void {
    const baseline = createDefaultExecutionProfile(project);
    if (baseline) onChange(baseline);
  }

  // Each change is spread over the value of this render. Two separate changes made before the
  // parent renders again would both start from the same value, and the later one would win; fields
  // that must change together belong in one call.
  return (
    <Block
      title="A/B 订单级沙箱配置"
      caption="冻结后生成受治理锁定的执行计划；本配置只驱动试算，正式账本必须经过灰度授权与钱包门禁。"
      className="profile-designer"
    >
      <Button onClick={regenerate}>重新生成基线</Button>
      <ProfileFields profile={value} change={(changes) => onChange({ ...value, ...changes })} />
      <RankTable
        ranks={value.ranks}
        isModelA={value.modelType === 'experience_partner'}
        maximumPersonalPercent={configNumber(project.config, 'personalRetailRate')}
        onChange={(ranks) => onChange({ ...value, ranks })}
      />
      <small className={issue ? 'invalid' : 'valid'}>
        {issue ?? `${value.ranks.length} 个职级的执行配置可冻结；基线数值必须由业务、财务与合规共同复核。`}
      </small>
    </Block>
  );
}

/**
 * The second argument is for a spoken name that differs from the visible label: "合格市场 PV" is
 * shown, while "沙箱合格市场PV" is announced.
 */
const named = (label: string, name = label) => ({ label, 'aria-label': `沙箱${name}` });
/**
 * The handler that does nothing goes with a value that is set from outside and cannot be typed
 * over.
 */
const shownOnly = { disabled: true, readOnly: true, onChange: () => {} };

function ProfileFields({
  profile,
  change,
}: {
  profile: ExecutionProfile;
  /**
   * Takes only the fields that changed; the parent component fills in the rest.
   */
  change: (changes: Partial<ExecutionProfile>) => void;
}) {
  const isModelA = profile.modelType === 'experience_partner';
  // The local name "window" hides the browser's global one throughout this function.
  const { algorithms, window, mode } = fixedSettings(profile);
  // Fields that the current model doesn't use stay visible but disabled, so the layout is the same
  // for both. The currency is put in capitals as it is typed. The leader's starting rank can't go
  // below 1, and its max attribute follows the number of rows in the rank table.
  return (
    <div className="form-grid">
      <Field {...named('冻结算法组合', '算法组合')} {...shownOnly} value={algorithms} />
      <Field
        {...named('币种')}
        maxLength={3}
        value={profile.currency}
        onChange={(currency) => change({ currency: currency.toUpperCase() })}
      />
      <Field
        {...named('合格市场 PV', '合格市场PV')}
        {...wholeEntry(profile.qualifiedMarketMinPv, (qualifiedMarketMinPv) => change({ qualifiedMarketMinPv }))}
        disabled={!isModelA}
      />
      <Field
        {...named('合格负责人起始级')}
        {...wholeEntry(
          profile.qualifiedLeaderRankOrder,
          (qualifiedLeaderRankOrder) => change({ qualifiedLeaderRankOrder }),
          1,
        )}
        max={profile.ranks.length}
      />
      <Select
        {...named('池资金口径')}
        options={fundingOptions}
        value={profile.poolFundingVolumeType}
        onChange={(poolFundingVolumeType) => change({ poolFundingVolumeType })}
        disabled={isModelA}
      />
      <Field
        {...named('池比例')}
        {...bpsEntry(profile.poolRateBps, (poolRateBps) => change({ poolRateBps }))}
        disabled={isModelA}
      />
      <Field
        {...named('合格市场加权')}
        {...wholeEntry(profile.qualifiedMarketWeight, (qualifiedMarketWeight) => change({ qualifiedMarketWeight }))}
        disabled={isModelA}
      />
      <Field {...named('门店服务比例')} {...shownOnly} unit="%" value={profile.storeServiceRateBps / 100} />
      <Field {...named('周期综合封顶')} {...shownOnly} value={profile.periodCapMinor} />
      <Field {...named(window.label)} {...shownOnly} value={`${window.days} 天`} />
      <Field {...named('专属执行开关')} {...shownOnly} value={mode} />
    </div>
  );
}
