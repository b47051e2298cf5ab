/*
 * Works out, for a single hypothetical sale, who on the seller's chain would receive which
 * commission, and saves nothing. The request is checked first for access, then for its amount,
 * then for a scheme in force; after that the ladder yields one share per rung. Shares inside the
 * caller's scope become named steps, those above it are merged into one anonymous step, and the
 * summary compares the total with the top rate applied once. Amounts stay whole cents until they
 * are formatted for output.
 */
import type { Input } from '../../domain/context.ts';
import { textOf } from '../../domain/input.ts';
import { money, sumOf } from '../../domain/money.ts';
import { periodOf } from '../calendar.ts';
import type { TeamContext } from '../context.ts';
import { ensure } from '../errors.ts';
import { percentage, ratePercent, rateText, share } from '../figures.ts';
import { type CommandContext, isBetween, readCommandContext, readRounded } from '../input.ts';
import { canAccessScope, findScope } from '../scope.ts';
import {
  type LadderShare,
  ladderOf,
  ladderTotals,
  type ShareType,
  type StepPercents,
  type StepRates,
  sharesOf,
  stepPercents,
  UPSTREAM_NAME,
} from './ladder.ts';
import { levelRate } from './plan.ts';
import { dividendSchemeRecords, schemeInForce } from './schemes.ts';

/**
 * In cents: 100 million yuan, the upper limit named in the error message.
 */
const MAX_SALE_CENTS = 10_000_000_000;

/**
 * Fields about a person are null or empty in the merged upstream step, apart from its generic
 * labels.
 */
interface SimulationStep extends StepRates, StepPercents {
  order: number;
  type: ShareType | 'UPSTREAM_RESERVED';
  member_id: string | null;
  member_name: string;
  member_role: string;
  network_level: number | null;
  visible_in_scope: boolean;
  downstream_member_id: string | null;
  downstream_name: string;
  dividend_amount_cents: number;
  amount: string;
  formula: string;
}

/**
 * Steps are numbered only after the visible and upstream ones are joined.
 */
type UnnumberedStep = Omit<SimulationStep, 'order'>;

function stepFigures(rates: StepRates, cents: number) {
  return { ...rates, dividend_amount_cents: cents, amount: money(cents), ...stepPercents(rates) };
}

/**
 * A rung earns the gap between its own rate and that of the rung below. With 3.00% over 1.50%, a
 * sale of 123.45 gives "¥123.45 × (3.00% − 1.50%)"; the seller has nobody downstream, so its full
 * rate is shown.
 */
function visibleStep({ step, turnover, amount }: LadderShare): UnnumberedStep {
  const { recipient, downstream, rates } = step;
  const own = rateText(rates.recipient_rate_bp);
  const factor = downstream ? `(${own} − ${rateText(rates.downstream_rate_bp)})` : own;
  return {
    type: step.type,
    member_id: recipient.member_id,
    member_name: recipient.member_name,
    member_role: recipient.member_role,
    network_level: recipient.network_level,
    visible_in_scope: true,
    downstream_member_id: downstream?.member_id ?? null,
    downstream_name: downstream?.member_name ?? '',
    ...stepFigures(rates, amount),
    formula: `¥${money(turnover)} × ${factor}`,
  };
}

/** The rungs above the scope as one step that names nobody; none when the scope is a whole network. */
function upstreamSteps(shares: LadderShare[]): UnnumberedStep[] {
  // Relies on the shares running from the seller upwards: the first is the lowest rung outside the
  // scope, the last the highest.
  const [lowest] = shares;
  const highest = shares.at(-1);
  if (!lowest || !highest) return [];
  // The merged step spans from the rate below the lowest hidden rung to the rate of the highest,
  // so the individual hidden rates do not show.
  const rates = {
    downstream_rate_bp: lowest.step.rates.downstream_rate_bp,
    recipient_rate_bp: highest.step.rates.recipient_rate_bp,
    differential_rate_bp: sumOf(shares, ({ step }) => step.rates.differential_rate_bp),
  };
  const merged: UnnumberedStep = {
    type: 'UPSTREAM_RESERVED',
    member_id: null,
    member_name: UPSTREAM_NAME,
    member_role: '',
    network_level: null,
    visible_in_scope: false,
    downstream_member_id: null,
    downstream_name: '当前网体上级',
    ...stepFigures(rates, ladderTotals(shares).upstream),
    formula: `¥${money(lowest.turnover)} × 范围外上级累计差额 ${rateText(rates.differential_rate_bp)}`,
  };
  return [merged];
}

function simulationSteps(shares: LadderShare[]): SimulationStep[] {
  // Rungs in scope keep their ladder order, and the upstream step, if there is one, takes the last
  // number.
  const visible = shares.filter(({ step }) => step.inScope).map(visibleStep);
  const upstream = upstreamSteps(shares.filter(({ step }) => !step.inScope));
  return [...visible, ...upstream].map((step, index) => ({ order: index + 1, ...step }));
}

/**
 * The pool adds up shares already rounded, while atTopRate is rounded once. For 123.45 at 6%, four
 * shares of 1.85 make 7.40 against 7.41, so rounding_difference is -0.01;
 * reconciliation_difference stays zero as long as visible and upstream shares make up the pool.
 */
function simulationSummary(shares: LadderShare[], saleCents: number, topRateBp: number) {
  const { personal, differential, visible, upstream, fullPool } = ladderTotals(shares);
  const atTopRate = share(saleCents, topRateBp);
  return {
    personal: money(personal),
    visible_differential: money(differential),
    visible_total: money(visible),
    upstream_reserved: money(upstream),
    full_pool: money(fullPool),
    top_rate_amount: money(atTopRate),
    top_rate_percent: ratePercent(topRateBp),
    effective_rate: percentage(fullPool, saleCents),
    reconciliation_difference: money(fullPool - visible - upstream),
    rounding_difference: money(fullPool - atTopRate),
  };
}

/** Follows one sale up its chain under this month's scheme. */
export function simulateDifferentialTransaction(
  team: TeamContext,
  input: Input<'sellerMemberId' | 'amountCents'>,
  context: CommandContext,
) {
  const { scopeId, actorId } = readCommandContext(context);
  // A scope the actor may not see is treated like one that does not exist.
  const scope = canAccessScope(team, actorId, scopeId) ? findScope(team, scopeId) : undefined;
  // The search is limited to the scope, so a seller above it or in another branch is not found and
  // gets the same 403.
  const seller = scope?.find(textOf(input.sellerMemberId));
  ensure(scope && seller, 'TEAM_DIVIDEND_CALCULATOR_DENIED', '当前团队长无权试算该成员的级差链路', 403);
  // Rounded before the range check, so the limits apply to the whole cents that are then used.
  const saleCents = readRounded(input.amountCents);
  ensure(
    isBetween(saleCents, 1, MAX_SALE_CENTS),
    'TEAM_DIVIDEND_CALCULATOR_INVALID',
    '单笔有效业绩须为 0.01 元至 1 亿元',
  );
  const period = periodOf();
  // The scheme belongs to the head of the whole network, even when the caller's scope is only a
  // branch of it. The root's level also gives the top rate for the summary.
  const root = scope.network.resolveRoot(scope.head);
  const scheme = schemeInForce(dividendSchemeRecords(team, root.member_id, period));
  ensure(scheme, 'TEAM_DIVIDEND_CALCULATOR_UNAVAILABLE', '当前自然月没有可用的级差测算方案', 409);

  const shares = sharesOf(ladderOf(scope, scheme, seller), seller, saleCents);
  const { member_id, member_name, member_role, network_level } = seller;
  return {
    period_label: period,
    scope: { member_id: scopeId, member_name: scope.head.member_name },
    seller: { member_id, member_name, member_role, network_level },
    scheme: {
      scheme_no: scheme.scheme_no,
      scheme_version: scheme.scheme_version,
      strategy_label: scheme.plan_config.strategy_label,
      rates: scheme.rates,
    },
    amount: money(saleCents),
    steps: simulationSteps(shares),
    summary: simulationSummary(shares, saleCents, levelRate(scheme, root.network_level)),
    note: '仅试算个人佣金与职级级差；有限代管理奖、增量激励和总拨出封顶按完整团队周期统一计算。',
  };
}
