/*
 * Turns configuration keys into Chinese labels for the back office. `labelConfig` reads one fixed
 * table and takes no locale, so the result is the same for English readers.
 */
import { entryOf } from './tables.ts';

// The back office's own wording, which differs in places from the templates' field labels.
const configLabels = {
  rewardDepth: '奖励代数',
  level1Rate: '第一代比例',
  level2Rate: '第二代比例',
  level3Rate: '第三代比例',
  compression: '不合格层级压缩',
  periodCap: '周期封顶金额',
  rankCount: '等级数量',
  baseRate: '基础返佣比例',
  topRate: '最高返佣比例',
  sameRankBonus: '平级奖励比例',
  maxDepth: '最大计算深度',
  pairingRate: '对碰比例',
  carryForward: '剩余业绩结转',
  settlementCycle: '结算周期',
  directSponsorRate: '直接推荐奖励比例',
  sponsorPersonalPvMin: '推荐收益个人 PV 资格',
  cultivationDepth: '培育奖励合格代数',
  cultivationCompression: '培育代资格压缩',
  managementRankCount: '管理职级数量',
  managementCompression: '管理代职级压缩',
  identityTotalPeriodCap: '身份周期综合封顶',
  maximumPayoutRate: '试算最高拨出率',
  carryTransitionPolicy: '制度切换结转策略',
  spillover: '自动滑落',
  maxPositionsPerIdentity: '单身份最大位置数',
};

/**
 * 'maxDepth' gives '最大计算深度', while an unlisted key is shown as it is, so a new setting appears
 * under its raw key until it gets a label. These labels can't stand in for the catalog's Chinese
 * texts: `pairingRate` is '对碰比例' here but '匹配奖励比例' there, which `exact` would not match.
 */
export function labelConfig(key: string): string {
  return entryOf(configLabels, key) ?? key;
}
