/*
 * Estimates what nine commission rules would cost on the turnover of one computed payout and
 * compares each with that payout's cap. Every rule carries its display texts and a `price`
 * function that returns cents; `ruleLibrary` runs them in turn and formats the results. Some
 * prices are read straight from the payout, others are worked out again from its month and plan.
 * Nothing is written back, so the recommended payout stays as it was.
 */
import { money, sumOf } from '../../domain/money.ts';
import { percentage, share } from '../figures.ts';
import { bonusTotal, generationBonuses, type Payout } from './payout.ts';

interface Rule {
  code: string;
  name: string;
  name_en: string;
  formula: string;
  recommendation: string;
  note: string;
  /** What the rule would pay on the same turnover, in cents. */
  price(payout: Payout): number;
}

/**
 * Without a filter every ancestor counts, so the first rate goes to the direct superior, the
 * second to the next one up, and so on. Rates beyond the top of the chain go unpaid.
 */
const byDistance = ({ month }: Payout, ratesBp: readonly number[]) => bonusTotal(generationBonuses(month, ratesBp));

/**
 * A qualified leg costs the small override on its volume, any other leg the full level 0 rate.
 * Only the legs of the scope head's direct children are priced.
 */
function breakawayPrice({ scheme, qualification }: Payout): number {
  return sumOf(qualification.legs, ({ volume, qualified }) =>
    share(volume, qualified ? scheme.plan_config.breakaway_override_bp : scheme.level_0_rate_bp),
  );
}

/**
 * Each member with two or more children is paid on the smallest child branch: volumes of 900, 500
 * and 300 give a basis of 300. The length check also matters for members without children, since
 * `Math.min()` of nothing is Infinity.
 */
function weakLegPrice({ month: { scope, current }, scheme }: Payout): number {
  return sumOf(scope.members, (member) => {
    const volumes = scope.children(member).map((child) => current.branch(child).turnover);
    return volumes.length < 2 ? 0 : share(Math.min(...volumes), scheme.plan_config.weak_leg_rate_bp);
  });
}

/**
 * The order here is the order of the output.
 */
const RULES: Rule[] = [
  {
    code: 'DIFFERENTIAL',
    name: '职级级差制',
    name_en: 'Differential Commission',
    formula: '业绩 ×（上级比例 − 下一层比例）',
    recommendation: '推荐主规则',
    note: '差额透明、总比例天然封顶',
    price: ({ totals }) => totals.fullPool,
  },
  {
    code: 'FIXED_LEVEL',
    name: '逐级分润制',
    name_en: 'Fixed-level Override',
    formula: '各实际管理层按固定比例获得奖励',
    recommendation: '谨慎使用',
    note: '层数增加时需依赖总拨出封顶',
    price: (payout) => byDistance(payout, payout.scheme.plan_config.fixed_level_rates_bp),
  },
  {
    code: 'GENERATION',
    name: '代数奖励制',
    name_en: 'Generation Bonus',
    formula: '按第几代管理者计算，不按普通组织层数',
    recommendation: '推荐辅规则',
    note: '限定三代，适合成熟负责人带教',
    // Priced by plain distance, unlike COMPRESSION below, which skips ancestors who are not
    // managers. With rates of 80, 50 and 30 bp and three ancestors, two of them managers, this
    // rule pays 160 bp and COMPRESSION 130.
    price: (payout) => byDistance(payout, payout.scheme.plan_config.generation_rates_bp),
  },
  {
    code: 'UNILEVEL',
    name: '单轨层级制',
    name_en: 'Unilevel',
    formula: '按实际上下层距离应用固定比例',
    recommendation: '规则备选',
    note: '直观，但深层重复拨出较高',
    price: (payout) => byDistance(payout, payout.scheme.plan_config.unilevel_rates_bp),
  },
  {
    code: 'BREAKAWAY',
    name: '阶梯脱离制',
    name_en: 'Stair-step Breakaway',
    formula: '达标团队独立后改拿管理津贴',
    recommendation: '成熟期备选',
    note: '适合独立核算，组织要求较高',
    price: breakawayPrice,
  },
  {
    code: 'COMPRESSION',
    name: '动态压缩制',
    name_en: 'Dynamic Compression',
    formula: '不合格层跳过，奖励穿透至最近合格管理者',
    recommendation: '推荐保护规则',
    note: '避免奖励落到不活跃层级',
    // Taken from the raw bonuses, before they are scaled to fit the cap, so the price shows the
    // rule's full cost.
    price: ({ rawBonuses }) => bonusTotal(rawBonuses, 'GENERATION'),
  },
  {
    code: 'WEAK_LEG',
    name: '弱区业绩制',
    name_en: 'Weak-leg Commission',
    formula: '较小团队线有效业绩 × 比例',
    recommendation: '高风险备选',
    note: '需确保以真实销售为基础并限制结转',
    price: weakLegPrice,
  },
  {
    code: 'INCREMENTAL',
    name: '增量级差制',
    name_en: 'Incremental Bonus',
    formula: '团队本期增长额 × 增量比例',
    recommendation: '推荐辅规则',
    note: '只奖励增长，成本更可控',
    price: ({ rawBonuses }) => bonusTotal(rawBonuses, 'INCREMENTAL'),
  },
  {
    code: 'BONUS_POOL',
    name: '奖金池分配制',
    name_en: 'Weighted Bonus Pool',
    formula: '固定奖金池 × 个人有效积分占比',
    recommendation: '规则备选',
    note: '预算先封顶，再按综合贡献分配',
    price: ({ month, scheme }) => share(month.current.total.turnover, scheme.plan_config.bonus_pool_rate_bp),
  },
];

type CapStatus = 'OVER_CAP' | 'NEAR_CAP' | 'CONTROLLED';

/**
 * Both bounds are exclusive: with a cap of 1000, 800 is CONTROLLED, 801 to 1000 is NEAR_CAP and
 * 1001 is OVER_CAP.
 */
function capStatus(cents: number, cap: number): CapStatus {
  if (cents > cap) return 'OVER_CAP';
  return cents > cap * 0.8 ? 'NEAR_CAP' : 'CONTROLLED';
}

/** Other commission rules priced on the same turnover, for comparison only. */
export function ruleLibrary(payout: Payout) {
  // Each rule is held against the whole cap on its own, as if it were the sole rule in use; the
  // prices are not meant to be added up.
  return RULES.map(({ code, name, name_en, formula, recommendation, note, price }) => {
    const cents = price(payout);
    return {
      code,
      name,
      name_en,
      projected_payout: money(cents),
      payout_ratio: percentage(cents, payout.month.current.total.turnover),
      formula,
      recommendation,
      note,
      cap_status: capStatus(cents, payout.cap),
    };
  });
}
