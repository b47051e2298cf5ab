/*
 * Draws the payout view for the month of the loaded workspace, or its empty state when
 * `dividendCenter` finds no scheme. The hero, version chip and member table have a separate path
 * for each case, while the blocks in `SECTIONS` share one loop that fills or empties them. The
 * calculator is reset last on each pass, so a trial result does not outlive the document it was
 * shown beside. Amounts, ratios and ranks are served, and the code here only formats them.
 */
import { html, type Markup, type MarkupValue } from '#runtime/markup.ts';
import { draw, setDisabled, setShown, setText, setTexts } from '../../../shared/elements.ts';
import { twoDigits, yuan } from '../../../shared/format.ts';
import { refillSelect } from '../../../shared/select.ts';
import { type Columns, drawTable } from '../../../shared/table.ts';
import { compactYuan, formatDateTime, ratePercent } from '../../format.ts';
import { COLORS, lineChart } from '../../kit/line-chart.ts';
import {
  badge,
  cells,
  emptyState,
  listRow,
  mark,
  medal,
  openButton,
  person,
  placeholder,
  type SummaryCard,
  splitLine,
  summaryCard,
  toneOf,
} from '../../kit/pieces.ts';
import { dividendCenter, workspace } from '../../state.ts';
import { byMemberName, roleAndLevel } from '../../wording.ts';
import type { DividendCenter, DividendScheme, PayoutMember, PayoutRule } from '../../workspace.ts';
import { algorithmCard, rateLadder, reconciliation } from './explanations.ts';
import { bonusRatesText, showCalculatorResult, versionName } from './payout-pieces.ts';

const CAP_LABELS = { CONTROLLED: '成本可控', NEAR_CAP: '接近封顶', OVER_CAP: '超过当前封顶' };

/**
 * `payout_ratio` gets a bare percent sign because it is already a percentage: 42.5 reads 42.5%.
 * The cap beside it goes through `ratePercent`, as the configured rates do.
 */
function summaryCards({ period_label, compensation: { summary } }: DividendCenter): SummaryCard[] {
  const reserved = `上级留存 ${compactYuan(summary.upstream_reserved)}`;
  const compressed = `超额压缩 ${compactYuan(summary.cap_adjustment)}`;
  return [
    { label: '有效销售业绩', value: compactYuan(summary.eligible_turnover), note: `${period_label} · PV 汇总为 GV` },
    { label: '当前范围分账', value: compactYuan(summary.visible_payout), note: reserved },
    { label: '总拨出比例', value: `${summary.payout_ratio}%`, note: `封顶 ${ratePercent(summary.payout_cap_percent)}` },
    { label: '封顶剩余额度', value: compactYuan(summary.cap_headroom), note: compressed, tone: 'primary' },
  ];
}

/**
 * The number comes from the position in the list, so index 0 is shown as 1 in two digits. The cap
 * component is marked ≤ because its amount is a limit and not a payout.
 */
function componentCard(component: DividendCenter['compensation']['components'][number], index: number): Markup {
  return html`<article class="tile payout-component ${toneOf(component.code)}">
    <small>${twoDigits(index + 1)} · ${component.name_en}</small>
    <strong class="tile-figure">${component.code === 'CAP' && '≤ '}${compactYuan(component.amount)}</strong>
    <h4>${component.name}</h4>
    <p>${component.formula}</p>
  </article>`;
}

function trendChart({ trends }: DividendCenter): Markup {
  return lineChart(trends, {
    primary: 'personal_dividend',
    secondary: 'differential_dividend',
    primaryColor: COLORS.teal,
    secondaryColor: COLORS.gold,
  });
}

/**
 * The card's tone and its badge both derive from `cap_status`, so a new status needs a label in
 * `CAP_LABELS` too.
 */
function ruleCard(rule: PayoutRule): Markup {
  return html`<button type="button" class="tile payout-rule ${toneOf(rule.cap_status)}" data-payout-rule="${rule.code}">
    ${splitLine(rule.name_en, rule.recommendation)}
    <h4>${rule.name}</h4>
    <div class="tile-figure"><strong>${compactYuan(rule.projected_payout)}</strong><small>${rule.payout_ratio}%</small></div>
    <p>${rule.note}</p>
    ${badge(CAP_LABELS[rule.cap_status])}
  </button>`;
}

function levelRow(level: DividendCenter['levels'][number]): Markup {
  return listRow({
    lead: mark(`L${level.level}`),
    title: level.label,
    lines: [`${level.member_count} 人 · 配置费率 ${ratePercent(level.configured_rate_percent)}`],
    foot: cells([
      ['个人有效业绩', compactYuan(level.eligible_turnover)],
      ['基础分红', compactYuan(level.personal_dividend)],
      ['级差分红', compactYuan(level.differential_dividend)],
      ['测算合计', html`${compactYuan(level.total_dividend)}<small>${level.dividend_share}% 占比</small>`],
    ]),
  });
}

/**
 * The title joins the strategy label and one entry per rate with a middle dot, so a scheme with
 * three rates gives four parts. Any status other than ACTIVE is labelled as a past version.
 */
function versionRow(scheme: DividendScheme): Markup {
  const rates = scheme.rates.map((rate) => `${rate.label} ${ratePercent(rate.rate_percent)}`);
  return listRow({
    className: `scheme-version ${toneOf(scheme.status)}`,
    lead: mark(`V${scheme.scheme_version}`),
    title: [scheme.plan_config.strategy_label, ...rates].join(' · '),
    lines: [bonusRatesText(scheme.plan_config), scheme.change_reason],
    foot: splitLine(
      `${scheme.created_by_name} · ${formatDateTime(scheme.created_at)}`,
      badge(scheme.status === 'ACTIVE' ? '当前执行' : '历史版本'),
    ),
  });
}

/**
 * Each key is a column's heading and each function builds that column's cell for one member. The
 * last heading is empty because its column holds only the button that carries the member's id.
 */
const MEMBER_COLUMNS: Columns<PayoutMember> = {
  // The rank is the served one and not the row's position, and the rows are drawn in the order
  // they arrive. Sorting them here would leave the ranks right but out of sequence.
  排名: (member) => medal(member.payout_rank),
  '成员 / 层级': (member) => person(member, roleAndLevel(member)),
  个人有效业绩: (member) => yuan(member.eligible_turnover),
  '个人＋级差': (member) => yuan(member.ladder_dividend),
  代数管理奖: (member) => yuan(member.generation_bonus),
  增量激励: (member) => yuan(member.incremental_bonus),
  推荐分账: (member) => html`<strong>${yuan(member.recommended_payout)}</strong>`,
  分账占比: (member) => `${member.payout_share}%`,
  '': (member) => openButton(`查看${member.member_name}分账构成`, { 'data-dividend-member-id': member.member_id }),
};

/** By element id. A month without a scheme empties them all, or another month's payouts would stay on show. */
const SECTIONS: Record<string, (center: DividendCenter) => MarkupValue> = {
  'dividend-summary': (center) => summaryCards(center).map((card) => summaryCard(card)),
  'payout-strategy-label': ({ scheme }) => `${scheme.plan_config.strategy_label} · V${scheme.scheme_version}`,
  'payout-component-board': ({ compensation }) => compensation.components.map(componentCard),
  'dividend-trend': trendChart,
  'dividend-algorithm': algorithmCard,
  'payout-rule-library': ({ compensation }) => compensation.rule_library.map(ruleCard),
  'dividend-level-count': ({ levels }) => `${levels.length} 个层级 · 费率单调不增`,
  'dividend-level-board': ({ levels }) => levels.map(levelRow),
  'dividend-member-note': ({ compensation }) => `${compensation.members.length} 位成员 · 按推荐分账排序`,
  'dividend-history-count': ({ scheme_history }) => `${scheme_history.length} 个版本`,
  'dividend-version-list': ({ scheme_history }) => scheme_history.map(versionRow),
};

/** The deepest members come first, since their sales climb the most rungs. */
function resetCalculator(center: DividendCenter | undefined): void {
  // The spread makes a new array, since `sort` works in place and would otherwise reorder the
  // shared document's members. Levels 2, 5 and 4 come out as 5, 4, 2, and members of equal level
  // are ordered by `byMemberName`. Without a scheme the list is empty.
  const sellers = [...(center ? workspace().members : [])].sort(
    (one, other) => other.network_level - one.network_level || byMemberName(one, other),
  );
  // The seller of the served sample is passed along as the selection, or an empty string when
  // there is no scheme or no sample.
  refillSelect(
    'dividend-calculator-member',
    sellers.map((member) => [member.member_id, `${member.member_name} · ${roleAndLevel(member)}`]),
    center?.sample?.seller_id ?? '',
  );
  showCalculatorResult(
    'empty',
    placeholder('CALC', '选择成员和金额后开始试算', '系统会沿真实组织链逐级计算，并将范围外奖励汇总为上级留存。'),
  );
}

/**
 * Fills the parts that have a counterpart in `renderNoScheme`. An element added to one of the two
 * needs handling in the other, or it would keep its content when the next load changes the case.
 */
function renderScheme(center: DividendCenter): void {
  const { period_label, scheme, can_edit_scheme, compensation } = center;
  setTexts({
    'dividend-version-chip': `${period_label} · ${versionName(scheme.plan_config, scheme.scheme_version)}`,
    'dividend-settings-button': can_edit_scheme ? '调整测算方案' : '上级方案 · 只读',
  });
  // A leader who may not edit still sees the button, disabled and worded as read-only. Its state
  // is set on each draw, since the right to edit comes with each document.
  setDisabled('dividend-settings-button', !can_edit_scheme);
  draw('dividend-hero', [rateLadder(center), reconciliation(center)]);
  drawTable('dividend-member-table', { columns: MEMBER_COLUMNS, rows: compensation.members });
}

/**
 * Empties the member table explicitly because the table is not among `SECTIONS`, whose loop clears
 * only its own elements.
 */
function renderNoScheme(): void {
  setText('dividend-version-chip', '当前月份暂无方案');
  draw('dividend-hero', emptyState('当前自然月尚未配置级差分红测算方案'));
  draw('dividend-member-table', '');
}

/**
 * `dividendCenter` answers only when both the scheme and the compensation are there, which is why
 * the builders read them without checks. The settings button is hidden altogether without a
 * scheme.
 */
export function renderDividends(): void {
  const center = dividendCenter();
  setShown('dividend-settings-button', center !== undefined);
  if (center) renderScheme(center);
  else renderNoScheme();
  // Without a scheme the `&&` yields undefined and no builder runs, so each listed element is
  // drawn with no content.
  for (const [id, content] of Object.entries(SECTIONS)) draw(id, center && content(center));
  resetCalculator(center);
}
