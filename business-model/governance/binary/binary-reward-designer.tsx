/*
 * Lets the user edit the two reward ladders of a binary plan, cultivation rates and management
 * ranks, and shows whether the result could be frozen. The lists come in as props; each edit,
 * added row or preset goes out through one of two change callbacks, and the next render shows and
 * checks what the owner stored. Each ladder can be switched off, which hides its editor but keeps
 * its entries.
 */
import { CircleAlert, CircleCheck } from 'lucide-react';
import { Button } from '../../kit/controls.tsx';
import { Block, Remark } from '../shared/blocks.tsx';
import { RankCard } from './rank-card.tsx';
import { AddButton, RateRows } from './rate-rows.tsx';
import {
  createRankDraft,
  draftsInForce,
  type RankDraft,
  type RateDraft,
  type RewardLadders,
  type RewardPreset,
  rateDraft,
  rewardPresets,
  totalPercent,
} from './reward-drafts.ts';
import { validateBinaryRewardDraft } from './reward-validation.ts';

/**
 * Limits the lines listed, not the count in the heading: with 7 issues the strip says 7 and lists
 * the first 4.
 */
const SHOWN_ISSUES = 4;

interface Props extends RewardLadders {
  /** The lengths that the model's configuration suggests. */
  configuredCultivationDepth: number;
  /**
   * Only compared with the current number of ranks to show a hint; it neither adds nor removes
   * any.
   */
  configuredManagementRankCount: number;
  onCultivationRatesChange: (rates: RateDraft[]) => void;
  onManagementRanksChange: (ranks: RankDraft[]) => void;
}

/** Holds no data and refuses no entry: every edit is handed up as a whole new list. */
export function BinaryRewardDesigner(props: Props) {
  // Replaces both ladders entirely, including one that is switched off. Clearing is the same
  // operation with two empty lists.
  function apply(preset: RewardPreset): void {
    // The arrow passes the percentage alone, since map would hand its index to rateDraft as well.
    props.onCultivationRatesChange(preset.cultivationRates.map((percent) => rateDraft(percent)));
    props.onManagementRanksChange(preset.ranks.map((values, index) => createRankDraft(index, values)));
  }

  return (
    <Block title="奖励层级设计器" caption="比例以百分比输入，保存时统一冻结为基点" className="reward-designer">
      <div className="actions">
        <Button onClick={() => apply(rewardPresets.basic)}>基础两级</Button>
        <Button onClick={() => apply(rewardPresets.growth)}>成长三级</Button>
        <Button onClick={() => apply({ cultivationRates: [], ranks: [] })}>全部清空</Button>
      </div>
      <CultivationLadder {...props} />
      <ManagementLadder {...props} />
      <ValidationStrip issues={validateBinaryRewardDraft(...draftsInForce(props))} />
    </Block>
  );
}

/**
 * Stands in for the editor while the feature is off. No change callback is called, so the drafts
 * survive and reappear when it is switched on again.
 */
function SwitchedOffLadder({ feature, ...header }: { feature: string; title: string; caption: string }) {
  return (
    <Block {...header} className="switched-off">
      <Remark>{`当前制度选择“不加入${feature}”；原设置已保留，重新加入后可继续编辑。`}</Remark>
    </Block>
  );
}

/**
 * A reminder, not a rule: with 3 suggested and 2 present it shows both numbers, and the 2 are what
 * will be frozen. Equal lengths show nothing.
 */
function LengthHint({ suggested, count, unit }: { suggested: number; count: number; unit: string }) {
  if (suggested === count) return null;
  return (
    <small className="warning">{`Model Spec 建议 ${suggested} ${unit}，当前制度版本将冻结为 ${count} ${unit}。`}</small>
  );
}

function CultivationLadder(props: Props) {
  const { cultivationRates: rates, onCultivationRatesChange: onChange } = props;
  // Worked out before the switch is tested, so a ladder that is off still shows its length and
  // total.
  const header = { title: '培育奖励', caption: `${rates.length} 代 · 合计 ${totalPercent(rates).toFixed(2)}%` };
  if (!props.cultivationEnabled) return <SwitchedOffLadder {...header} feature="培育代收益" />;
  // Builds a new array instead of pushing, because the current one belongs to the owner of the
  // props.
  const add = () => onChange([...rates, rateDraft()]);
  return (
    <Block {...header} aside={<AddButton label="添加一代" count={rates.length} onClick={add} />}>
      {rates.length === 0 && <Remark>未启用培育奖励；直接推荐奖仍按 Model Spec 独立计算。</Remark>}
      <RateRows rates={rates} nameOf={(generation) => `第 ${generation} 培育代`} onChange={onChange} />
      <LengthHint suggested={props.configuredCultivationDepth} count={rates.length} unit="代" />
    </Block>
  );
}

function ManagementLadder(props: Props) {
  const { managementRanks: ranks, onManagementRanksChange: onChange } = props;
  const header = { title: '管理职级与管理代', caption: `${ranks.length} 级 · 顺序由低到高` };
  if (!props.managementEnabled) return <SwitchedOffLadder {...header} feature="管理职级与管理代" />;
  // The present length is the zero-based index of the new rank, matching the index that a preset
  // passes. The new rank goes last, which makes it the highest.
  const add = () => onChange([...ranks, createRankDraft(ranks.length)]);
  return (
    <Block {...header} aside={<AddButton label="添加职级" count={ranks.length} onClick={add} />}>
      {ranks.length === 0 && <Remark>未启用管理职级和管理代奖励。</Remark>}
      {ranks.map((rank, index) => (
        <RankCard key={rank.id} rank={rank} index={index} ranks={ranks} onChange={onChange} />
      ))}
      <LengthHint suggested={props.configuredManagementRankCount} count={ranks.length} unit="级" />
    </Block>
  );
}

/**
 * Gets the issues of the drafts in force, so entries in a ladder that draftsInForce leaves out do
 * not count. The role follows the result: an alert for problems, a quieter status when there are
 * none.
 */
function ValidationStrip({ issues }: { issues: string[] }) {
  const valid = issues.length === 0;
  const lines = valid ? ['职级代码唯一、门槛递增且所有比例均可转换为整数基点。'] : issues.slice(0, SHOWN_ISSUES);
  return (
    <div className={valid ? 'callout passed' : 'callout failed'} role={valid ? 'status' : 'alert'}>
      {valid ? <CircleCheck size={16} /> : <CircleAlert size={16} />}
      <div>
        <strong>{valid ? '奖励结构可以冻结' : `还有 ${issues.length} 项需要修正`}</strong>
        {lines.map((line, place) => (
          <small key={place}>{line}</small>
        ))}
      </div>
    </div>
  );
}
