/*
 * Keeps the monthly versions of a root network's dividend scheme and guards how a new one is made.
 * Stored rows pass through withTerms, which adds the parsed plan and the rate list that callers
 * work with. An update checks the leader, the rates, the reason and the plan in turn, then looks
 * for an earlier answer to the same command before writing. The write archives the active version,
 * inserts the next one, records the activity and stores the receipt in one transaction.
 */
import { commandIdempotency, storeCommandIdempotency } from '../../db/idempotency.ts';
import { execute, insertRow, queryAll } from '../../db/query.ts';
import { inTransaction } from '../../db/transaction.ts';
import type { Input } from '../../domain/context.ts';
import { nowIso } from '../../domain/dates.ts';
import { trimmed } from '../../domain/input.ts';
import { periodOf } from '../calendar.ts';
import type { TeamContext } from '../context.ts';
import { ensure } from '../errors.ts';
import { rateText } from '../figures.ts';
import { type CommandContext, isBetween, MAX_NOTE_LENGTH } from '../input.ts';
import { recordActivity } from '../records/activity.ts';
import { storedRecord } from '../records/history.ts';
import type { DividendSchemeRow, LevelRateColumns } from '../schema/performance.ts';
import { networkRoot } from '../scope.ts';
import { hashJson, randomHex } from '../tokens.ts';
import {
  type DividendPlan,
  type LevelRate,
  levelRateEntries,
  levelRateList,
  normalizeDividendPlan,
  parseDividendPlan,
  readLevelRates,
} from './plan.ts';

/**
 * The two extra fields come from the join with the saver's member row and are not columns of the
 * scheme table.
 */
interface SavedSchemeRow extends DividendSchemeRow {
  created_by_name: string;
  created_by_role: string;
}

export interface DividendScheme extends SavedSchemeRow {
  max_rate_bp: number;
  plan_config: DividendPlan;
  rates: LevelRate[];
}

/** What a new version would change. */
interface Proposal {
  rates: LevelRateColumns;
  plan: DividendPlan;
}

/**
 * Serves both stored rows and proposals: the rates are spread after the row so that proposed
 * values replace the stored columns. Level 0 supplies max_rate_bp because rates may not rise from
 * one level to the next. The row's plan_config_json is carried over unchanged, so read the terms
 * from plan_config.
 */
export function withTerms(row: SavedSchemeRow, { rates, plan }: Proposal): DividendScheme {
  return { ...row, ...rates, max_rate_bp: rates.level_0_rate_bp, plan_config: plan, rates: levelRateEntries(rates) };
}

/** Every version of a root network's scheme for a month, newest first. */
export function dividendSchemeRecords({ db }: TeamContext, rootId: string, period = periodOf()): DividendScheme[] {
  // The inner join leaves out a version whose created_by matches no member.
  const rows = queryAll<SavedSchemeRow>(
    db,
    `SELECT scheme.*, saver.member_name AS created_by_name, saver.member_role AS created_by_role
     FROM team_dividend_schemes scheme
     JOIN team_members saver ON saver.member_id = scheme.created_by
     WHERE scheme.root_member_id = ? AND scheme.period_label = ?
     ORDER BY scheme.scheme_version DESC, scheme.created_at DESC`,
    rootId,
    period,
  );
  return rows.map((row) => withTerms(row, { rates: row, plan: parseDividendPlan(row.plan_config_json) }));
}

/** The version that a month's figures follow: the active one, else the newest. */
export function schemeInForce(versions: DividendScheme[]): DividendScheme | undefined {
  // The fallback is the newest version only if the list arrives newest first, as
  // dividendSchemeRecords returns it. An empty list gives undefined.
  return versions.find((scheme) => scheme.status === 'ACTIVE') ?? versions[0];
}

/**
 * Has no fallback, unlike schemeInForce: a month with only archived versions gives undefined.
 */
export function activeScheme(team: TeamContext, rootId: string, period: string): DividendScheme | undefined {
  return dividendSchemeRecords(team, rootId, period).find((scheme) => scheme.status === 'ACTIVE');
}

/** The id of the acting member, who must lead a whole network and be working in it as a whole. */
export function requireRootLeader(team: TeamContext, { scopeId, actorId }: CommandContext, refusal: string): string {
  // The actor takes precedence over the scope here, while the check below puts the scope first.
  // Both must therefore name the same member when both are given. Actor TL1000 working in scope
  // TL1100 is refused, although TL1000 leads the network.
  const operatorId = actorId || scopeId || '';
  const root = networkRoot(team, operatorId);
  const leadsNetwork = root?.member_id === operatorId && root.network_level === 0;
  ensure(leadsNetwork && (scopeId || actorId) === operatorId, 'TEAM_DIVIDEND_SCHEME_DENIED', refusal, 403);
  return operatorId;
}

export function requireLevelRates(input: unknown): LevelRateColumns {
  const rates = readLevelRates(input);
  ensure(rates, 'TEAM_DIVIDEND_SCHEME_INVALID', '层级费率须为 0 至 20% 的基点整数，并按 0 级至 3 级及以下单调不增');
  return rates;
}

/** Fields that `config` leaves out keep the values of the version in force. */
export function requireProposal(rates: LevelRateColumns, config: unknown, current?: DividendScheme): Proposal {
  const plan = normalizeDividendPlan(config, current?.plan_config);
  // Equality is allowed: with a level 0 rate of 1200 basis points, a cap of 1200 passes and 1199
  // is refused.
  ensure(
    plan.payout_cap_bp >= rates.level_0_rate_bp,
    'TEAM_DIVIDEND_SCHEME_INVALID',
    '总拨出上限不得低于 0 级职级比例',
  );
  return { rates, plan };
}

/**
 * Compares serialized text, so key order counts: a normalized plan and a parsed one must list
 * their fields in the same order, or equal plans would look different. Rates are compared as
 * lists, which leaves the other columns of the current row out of it.
 */
export function changesNothing({ rates, plan }: Proposal, current: DividendScheme): boolean {
  return JSON.stringify([levelRateList(rates), plan]) === JSON.stringify([levelRateList(current), current.plan_config]);
}

export type SchemeInput = Input<'rates' | 'config' | 'reason' | 'idempotencyKey'>;

export function updateDividendScheme(team: TeamContext, input: SchemeInput, context: CommandContext): DividendScheme {
  const rootId = requireRootLeader(team, context, '仅总团队长可在本人根网体调整级差分红测算方案');
  const rates = requireLevelRates(input.rates);
  const reason = trimmed(input.reason);
  // The error text spells out 500, so it has to be changed together with MAX_NOTE_LENGTH.
  ensure(
    isBetween(reason.length, 4, MAX_NOTE_LENGTH),
    'TEAM_DIVIDEND_SCHEME_REASON_REQUIRED',
    '调整方案时请填写 4 至 500 个字符的依据',
  );
  const period = periodOf();
  const current = activeScheme(team, rootId, period);
  const proposal = requireProposal(rates, input.config, current);

  const keyScope = `TEAM_DIVIDEND_SCHEME:${rootId}:${period}`;
  // Holds the trimmed reason and the completed plan rather than the raw input, so the hash covers
  // what would really be saved.
  const request = { operator_id: rootId, period, rates: levelRateList(rates), plan: proposal.plan, reason };
  const receipt = commandIdempotency<DividendScheme>(team.db, keyScope, input.idempotencyKey, () => hashJson(request));
  // Must come before the unchanged check. A repeated command finds its own saved version in force
  // and would otherwise be refused as a duplicate instead of getting its first answer.
  if (receipt.earlier) return receipt.earlier.answer;
  ensure(
    !current || !changesNothing(proposal, current),
    'TEAM_DIVIDEND_SCHEME_UNCHANGED',
    '新方案与当前设置完全相同，无需重复保存',
  );

  // The receipt is stored beside the version it answers for, so neither should remain without the
  // other.
  return inTransaction(team.db, () => {
    // Numbering restarts each month: without an active version the first is 1, and after version 3
    // comes 4.
    const version = (current?.scheme_version ?? 0) + 1;
    const scheme = saveVersion(team, proposal, { rootId, period, version, reason });
    storeCommandIdempotency(team.db, receipt, scheme);
    return scheme;
  });
}

interface NewVersion {
  rootId: string;
  period: string;
  version: number;
  reason: string;
}

function saveVersion(team: TeamContext, { rates, plan }: Proposal, next: NewVersion): DividendScheme {
  const { rootId, period, version, reason } = next;
  const schemeNo = `DIV-${period}-V${version}-${randomHex(8)}`;
  const now = nowIso();
  // Has to run before the insert. Afterwards it would match the new row too and leave the month
  // with no active version.
  execute(
    team.db,
    `UPDATE team_dividend_schemes SET status = 'ARCHIVED'
     WHERE root_member_id = ? AND period_label = ? AND status = 'ACTIVE'`,
    rootId,
    period,
  );
  // The creator is the root itself, since requireRootLeader lets no one else get this far.
  insertRow<DividendSchemeRow>(team.db, 'team_dividend_schemes', {
    scheme_no: schemeNo,
    root_member_id: rootId,
    period_label: period,
    scheme_version: version,
    basis_type: 'TURNOVER',
    ...rates,
    plan_config_json: JSON.stringify(plan),
    status: 'ACTIVE',
    created_by: rootId,
    change_reason: reason,
    created_at: now,
  });
  const ladder = levelRateList(rates).map(rateText).join(' / ');
  const cap = rateText(plan.payout_cap_bp);
  recordActivity(team, {
    member_id: rootId,
    title: '级差分红方案已调整',
    description: `分配方案更新为 ${plan.strategy_label}，职级费率 ${ladder}，拨出封顶 ${cap}。调整依据：${reason}`,
    reference_no: schemeNo,
    created_at: now,
  });
  // Read back rather than assembled here, so the answer has the saver's name and role and the
  // parsed plan, like any listed version.
  return storedRecord(dividendSchemeRecords(team, rootId, period), 'scheme_no', schemeNo);
}
