/*
 * Opens two drawers from the dividend centre held in state: one for a single payout rule, the
 * other for how a member's payout is made up. Both look their record up by code or id and do
 * nothing if the centre or the record is absent. For a member, ladder sources and extra sources
 * are first turned into the same `PayoutStep` shape, so that one numbered list can show them
 * together. Amounts come from the records; the formulas beside them are text that explains them.
 */
import type { Markup, MarkupValue } from '#runtime/markup.ts';
import { twoDigits, yuan } from '../../../shared/format.ts';
import { ratePercent } from '../../format.ts';
import { showDrawer } from '../../frame/drawer.ts';
import { cells, listOr, toneOf } from '../../kit/pieces.ts';
import { formula, hero, note, section } from '../../kit/sections.ts';
import { dividendCenter } from '../../state.ts';
import { roleAndLevel } from '../../wording.ts';
import type { DividendCenter, PayoutMember } from '../../workspace.ts';
import { type PayoutStep, stepRow, versionName } from './payout-pieces.ts';

/**
 * The keys are the values of `cap_status`, which indexes this table directly, so a further status
 * needs a label here.
 */
const CAP_LABELS = { CONTROLLED: '成本可控', NEAR_CAP: '接近封顶', OVER_CAP: '超过封顶' };

const RULE_HANDLING =
  '推荐组合默认采用“个人佣金＋职级级差＋有限代管理奖＋增量激励＋总拨出封顶”。' +
  '其他规则保留在规则库中用于成本比较，避免团队长同时启用过多模式而看不清最终分账。';

export function openPayoutRule(ruleCode: string): void {
  const center = dividendCenter();
  // A missing centre and an unknown code both leave `rule` undefined. The next line still tests
  // `center` because its period label is needed below.
  const rule = center?.compensation.rule_library.find(({ code }) => code === ruleCode);
  if (!center || !rule) return;
  showDrawer({
    eyebrow: rule.name_en,
    title: rule.name,
    body: [
      hero({
        tone: toneOf(rule.cap_status),
        caption: rule.recommendation,
        tag: CAP_LABELS[rule.cap_status],
        headline: yuan(rule.projected_payout),
        text: `当前网体按该单一规则模拟，预计拨出比 ${rule.payout_ratio}%。此结果用于比较规则成本，不代表已启用或正式结算。`,
        foot: `${center.period_label} · 规则模拟`,
      }),
      section('计算公式', formula(rule.formula)),
      section('适用判断', note(rule.note)),
      section('系统如何处理', note(RULE_HANDLING)),
    ],
  });
}

/**
 * Builds the explanation from the rates but takes the amount from the source. A turnover of 10,000
 * with rates 8 and 5 reads as 10,000 × (8 − 5), beside whatever `dividend_amount` says.
 */
function ladderSource(source: PayoutMember['sources'][number]): PayoutStep {
  const turnover = yuan(source.eligible_turnover);
  const rate = ratePercent(source.recipient_rate_percent);
  const amount = source.dividend_amount;
  // A personal source is paid at the full rate, so it returns early with no downstream rate or
  // name in its formula.
  if (source.source_type === 'PERSONAL') {
    return { tone: 'personal', title: '本人基础佣金', formula: `${turnover} × ${rate}`, amount };
  }
  // The lower member is named only when there is one; otherwise the formula ends at the closing
  // bracket.
  const below = source.downstream_name ? ` · 下一层 ${source.downstream_name}` : '';
  return {
    tone: 'differential',
    title: `${source.source_name}下级业绩级差`,
    formula: `${turnover} × (${rate} − ${ratePercent(source.downstream_rate_percent)})${below}`,
    amount,
  };
}

function bonusSource(source: PayoutMember['extra_sources'][number]): PayoutStep {
  // Any type other than GENERATION gets the growth bonus title, so a new kind of extra source
  // needs its own case here.
  const isGeneration = source.source_type === 'GENERATION';
  return {
    tone: toneOf(source.source_type),
    title: isGeneration ? `${source.source_name} · 第${source.generation}代管理奖` : '团队业绩增量激励',
    formula: `${yuan(source.basis_amount)} × ${ratePercent(source.rate_percent)}`,
    amount: source.dividend_amount,
  };
}

function structureCells(member: PayoutMember): Markup {
  return cells([
    ['个人有效业绩 PV', yuan(member.eligible_turnover)],
    ['团队有效业绩 GV', yuan(member.branch_eligible_turnover)],
    ['个人＋职级级差', yuan(member.ladder_dividend)],
    ['有限代管理奖', yuan(member.generation_bonus)],
    ['增量激励', yuan(member.incremental_bonus)],
    ['当前范围分账占比', `${member.payout_share}%`],
  ]);
}

function composition({ period_label, scheme }: DividendCenter, member: PayoutMember): MarkupValue {
  // Ladder sources come first and the numbering runs on through the extras: two of the former and
  // one of the latter take places 1 to 3. The section's item count covers both.
  const sources = [...member.sources.map(ladderSource), ...member.extra_sources.map(bonusSource)];
  const sourceRow = (source: PayoutStep, index: number) => stepRow(twoDigits(index + 1), source);
  return [
    hero({
      caption: roleAndLevel(member),
      tag: `分账排名 ${twoDigits(member.payout_rank)}`,
      headline: yuan(member.recommended_payout),
      text: '推荐分账由个人与职级级差、有限代管理奖和增量激励组成，已经应用总拨出封顶；不会直接进入资金账户。',
      foot: `${period_label} · ${versionName(scheme.plan_config, scheme.scheme_version)}`,
    }),
    section('最终分账结构', structureCells(member)),
    section('分账来源逐项拆解', listOr(sources, sourceRow, '当前成员本月暂无可测算分账来源'), `${sources.length} 项`),
    note('所有来源先按分计算，再应用总拨出封顶。范围外上级奖励只在总对账中显示，不会暴露其他网体成员明细。'),
  ];
}

/**
 * The member is looked up in the current centre at each opening, so the drawer shows the figures
 * held at that moment.
 */
export function openDividendMember(memberId: string): void {
  const center = dividendCenter();
  const member = center?.compensation.members.find(({ member_id }) => member_id === memberId);
  if (!center || !member) return;
  showDrawer({
    eyebrow: 'DIVIDEND COMPOSITION',
    title: `${member.member_name} · 分账构成`,
    body: composition(center, member),
  });
}
