/*
 * Previews and carries out the move of a member, with the whole branch below, to another parent. A
 * preview plans the move, grades its risks, tries the commission effect on the real tables and
 * undoes the trial, and returns a token bound to the current tree. Applying computes the same
 * preview again and goes on only if the token matches, nothing blocks and a high risk was
 * acknowledged. The move, its records and the stored answer for repeated requests then share one
 * transaction.
 */
import { countBy, pick } from '../../../shared/lists.ts';
import { commandIdempotency, storeCommandIdempotency } from '../../db/idempotency.ts';
import { insertRow, placeholders, queryAll } from '../../db/query.ts';
import { inDiscardedSavepoint, inTransaction } from '../../db/transaction.ts';
import type { Input } from '../../domain/context.ts';
import { nowIso } from '../../domain/dates.ts';
import { textOf, trimmed } from '../../domain/input.ts';
import { money } from '../../domain/money.ts';
import { clampInteger } from '../../domain/paging.ts';
import { periodOf } from '../calendar.ts';
import { readCommissionMonth } from '../commission/month.ts';
import { payoutInForce } from '../commission/payout.ts';
import type { TeamContext } from '../context.ts';
import { ensure } from '../errors.ts';
import { isBetween, MAX_NOTE_LENGTH } from '../input.ts';
import { recordActivity } from '../records/activity.ts';
import { type NetworkChangeRow, SEVERITIES, type Severity, type TeamMemberRow } from '../schema/members.ts';
import { loadScope } from '../scope.ts';
import { hashJson, newRecordNumber } from '../tokens.ts';
import { DEFAULT_ADMIN_NAME } from './controls.ts';
import {
  countDependencies,
  type Move,
  type MoveInput,
  moveSubtree,
  networkHierarchyFingerprint,
  planMove,
  readMoveIds,
  rescopeOpenWork,
  resetLeaderSessions,
} from './move.ts';
import { blockingRisks, gradedRisks, type MoveRisk, moveGuidance, type PayoutImpact } from './move-risks.ts';

const NO_PARENT_NAME = '根网体';

/** Tries the move on the real tables, so that the commission engine needs no second way to read a tree. */
function payoutImpact(team: TeamContext, move: Move): PayoutImpact {
  const period = periodOf();
  // The scope is loaded inside the function, so the second call reads the tree as moved. Loading
  // it once outside would compare the old tree with itself.
  const networkPayout = () => payoutInForce(readCommissionMonth(team, loadScope(team, move.root.member_id), period));
  // Must be read before the trial move, since both readings use the same tables.
  const before = networkPayout();
  const after = inDiscardedSavepoint(team.db, 'team_network_adjustment_preview', () => {
    moveSubtree(team, move);
    return networkPayout();
  });
  // A network with no payout in force counts as zero.
  const beforeCents = before?.fullPayout ?? 0;
  const afterCents = after?.fullPayout ?? 0;
  // Amounts stay in cents until they are formatted, so the difference is exact: 120000 before and
  // 115000 after gives -5000. The member count covers those with a recommended amount after the
  // move that differs from before, including those who had none.
  return {
    period_label: period,
    before_payout: money(beforeCents),
    after_payout: money(afterCents),
    payout_delta: money(afterCents - beforeCents),
    before_ratio: (before?.ratio ?? 0).toFixed(2),
    after_ratio: (after?.ratio ?? 0).toFixed(2),
    changed_member_count: countBy(
      [...(after?.recommended ?? [])],
      ([memberId, cents]) => cents !== before?.recommended.get(memberId),
    ),
  };
}

/**
 * Flattens a planned move into the fields shown to the administrator. The old parent and level
 * come from the member as planned, so they describe the state before the move. A member without a
 * parent is shown under the name for the root network.
 */
function changeView({ member, oldParent, newParent, root, subtree, ...move }: Move) {
  return {
    ...pick(member, 'member_id', 'member_name', 'member_role'),
    old_parent_id: member.parent_id,
    old_parent_name: oldParent?.member_name ?? NO_PARENT_NAME,
    new_parent_id: newParent.member_id,
    new_parent_name: newParent.member_name,
    root_member_id: root.member_id,
    root_member_name: root.member_name,
    subtree_member_count: subtree.length,
    old_level: member.network_level,
    new_level: move.newLevel,
    level_delta: move.levelDelta,
    depth_before: move.depthBefore,
    depth_after: move.depthAfter,
  };
}

type NetworkChange = ReturnType<typeof changeView>;

function riskLevelOf(risks: MoveRisk[]): Severity | 'BLOCKED' {
  if (risks.some((risk) => risk.blocking)) return 'BLOCKED';
  // The first entry of SEVERITIES found among the risks wins, so the order of that list is the
  // ranking. No risks at all gives LOW.
  return SEVERITIES.find((severity) => risks.some((risk) => risk.severity === severity)) ?? 'LOW';
}

function previewOf(team: TeamContext, move: Move, adminName: string) {
  const fingerprint = networkHierarchyFingerprint(move.network.members);
  const blockers = blockingRisks(move);
  const dependency = countDependencies(team, move);
  // A blocked move is never tried on the tables: it has no payout impact, and its blockers are the
  // only risks listed.
  const impact = blockers.length === 0 ? payoutImpact(team, move) : null;
  const risks = impact ? gradedRisks(move, dependency, impact) : blockers;
  // The token covers the tree's fingerprint, the member, both parents and the level change. The
  // time, the administrator and the payout stay out of it, so applying can arrive at the same
  // token later. A change in commission figures alone does not make it stale.
  return {
    generated_at: nowIso(),
    requested_by: adminName,
    preview_token: hashJson({
      hierarchyFingerprint: fingerprint,
      memberId: move.member.member_id,
      currentParentId: move.member.parent_id ?? '',
      newParentId: move.newParent.member_id,
      levelDelta: move.levelDelta,
    }),
    hierarchy_version: fingerprint.slice(0, 16),
    can_execute: blockers.length === 0,
    risk_level: riskLevelOf(risks),
    change: changeView(move),
    dependency,
    payout_impact: impact,
    risks,
    guidance: moveGuidance(move, dependency, impact),
  };
}

export type NetworkAdjustmentPreview = ReturnType<typeof previewOf>;

/** Its token stays good for as long as no member is added or moved anywhere. */
export function adminPreviewNetworkAdjustment(
  team: TeamContext,
  input: MoveInput,
  adminName = DEFAULT_ADMIN_NAME,
): NetworkAdjustmentPreview {
  return previewOf(team, planMove(team, input), adminName);
}

type AdjustmentInput = MoveInput &
  Input<'reason' | 'previewToken' | 'preview_token'> &
  Input<'acknowledgeRisk' | 'acknowledge_risk' | 'idempotencyKey' | 'idempotency_key'>;

interface NetworkAdjustmentResult
  extends Pick<
    NetworkChangeRow,
    'change_no' | 'changed_at' | 'changed_by' | 'reason' | 'risk_level' | 'reassigned_record_count'
  > {
  change: NetworkChange;
  member: TeamMemberRow;
}

/**
 * The checks run in a fixed order: reason, repeated request, blockers, token, acknowledgement. The
 * tree is changed for good only after all of them.
 */
export function adminApplyNetworkAdjustment(
  team: TeamContext,
  input: AdjustmentInput,
  adminName = DEFAULT_ADMIN_NAME,
): NetworkAdjustmentResult {
  const reason = trimmed(input.reason);
  ensure(
    isBetween(reason.length, 8, MAX_NOTE_LENGTH),
    'TEAM_NETWORK_REASON_REQUIRED',
    '网体调整依据需为 8 至 500 个字符',
  );
  // Only a literal true counts as an acknowledgement; the text 'true' does not.
  const acknowledged = input.acknowledgeRisk === true || input.acknowledge_risk === true;
  // Request keys are kept apart by administrator name, so two administrators can use the same key
  // without meeting.
  const keyScope = `TEAM_NETWORK_ADJUSTMENT:${adminName}`;
  // The preview token is left out, so a retry with the same key and a newer token is still the
  // same request.
  const request = { ...readMoveIds(input), reason, acknowledge_risk: acknowledged };
  const requestKey = input.idempotencyKey || input.idempotency_key;
  const receipt = commandIdempotency<NetworkAdjustmentResult>(team.db, keyScope, requestKey, () => hashJson(request));
  // Has to come before planning and the token check. After a successful move the tree has changed,
  // so a plain retry would be refused as stale instead of getting its first answer.
  if (receipt.earlier) return receipt.earlier.answer;

  const move = planMove(team, input);
  // The risk level is worked out afresh rather than taken from the caller, which includes another
  // trial of the payout.
  const { risk_level, preview_token } = previewOf(team, move, adminName);
  ensure(
    risk_level !== 'BLOCKED',
    'TEAM_NETWORK_ADJUSTMENT_BLOCKED',
    '当前调整存在阻断风险，请按系统建议修改方案',
    409,
  );
  const isFresh = textOf(input.previewToken || input.preview_token) === preview_token;
  ensure(isFresh, 'TEAM_NETWORK_PREVIEW_STALE', '组织关系已变化，请重新试算后再执行', 409);
  const isAccepted = acknowledged || risk_level !== 'HIGH';
  ensure(isAccepted, 'TEAM_NETWORK_RISK_ACK_REQUIRED', '高风险网体调整必须明确确认已阅读风险提示', 409);

  // The answer is stored together with the move. If either fails neither remains, and the same key
  // can be used again.
  return inTransaction(team.db, () => {
    const result = executeMove(team, move, { risk_level, reason, preview_hash: preview_token, changed_by: adminName });
    storeCommandIdempotency(team.db, receipt, result);
    return result;
  });
}

type Approval = Pick<NetworkChangeRow, 'risk_level' | 'reason' | 'preview_hash' | 'changed_by'>;

function executeMove(team: TeamContext, move: Move, approval: Approval): NetworkAdjustmentResult {
  // Described before the tables change, because the history row and the activity text need the old
  // parent and the old level.
  const change = changeView(move);
  const now = nowIso();
  moveSubtree(team, move);
  // Open work is given its new scope after the branch has moved, and the number of records touched
  // goes into the history row, the activity text and the result.
  const reassigned = rescopeOpenWork(team, move, now);
  resetLeaderSessions(team, move);
  const row: NetworkChangeRow = {
    change_no: newRecordNumber('TNC'),
    ...pick(change, 'member_id', 'old_parent_id', 'new_parent_id'),
    ...pick(change, 'old_level', 'new_level', 'level_delta', 'subtree_member_count'),
    ...approval,
    reassigned_record_count: reassigned,
    changed_at: now,
  };
  insertRow<NetworkChangeRow>(team.db, 'team_network_changes', row);

  const description =
    `${row.changed_by}将直属上级由 ${change.old_parent_name} 调整为 ${change.new_parent_name}，` +
    `${row.subtree_member_count} 位成员随分支迁移，${reassigned} 项未完成事项完成范围重置。依据：${row.reason}`;
  // The activity's id is built from the change number, which ties the entry to its history row.
  recordActivity(
    team,
    {
      member_id: row.member_id,
      title: '管理端调整网体归属',
      description,
      reference_no: row.change_no,
      created_at: now,
    },
    `EVT-${row.change_no}`,
  );
  return {
    ...pick(row, 'change_no', 'changed_at', 'changed_by', 'reason', 'risk_level', 'reassigned_record_count'),
    change,
    member: { ...move.member, parent_id: row.new_parent_id, network_level: row.new_level },
  };
}

export interface NetworkChangeRecord extends NetworkChangeRow {
  member_name: string;
  member_role: string;
  old_parent_name: string;
  new_parent_name: string;
}

/** The latest moves in which one of the members was the one moved, the old parent or the new parent. */
export function adminNetworkChangeHistory(
  { db }: TeamContext,
  memberIds: string[],
  limit?: unknown,
): NetworkChangeRecord[] {
  // EXISTS keeps a move to one row even when the list holds both the moved member and a parent; a
  // join on the involved members would repeat it. Moves from the top have no old parent, so that
  // join is a left join and the name falls back to the root label. The label is bound first
  // because its placeholder comes first in the statement.
  return queryAll<NetworkChangeRecord>(
    db,
    `SELECT move.*, member.member_name, member.member_role,
       COALESCE(old_parent.member_name, ?) AS old_parent_name, new_parent.member_name AS new_parent_name
     FROM team_network_changes move
     JOIN team_members member ON member.member_id = move.member_id
     JOIN team_members new_parent ON new_parent.member_id = move.new_parent_id
     LEFT JOIN team_members old_parent ON old_parent.member_id = move.old_parent_id
     WHERE EXISTS (
       SELECT 1 FROM team_members involved
       WHERE involved.member_id IN (move.member_id, move.old_parent_id, move.new_parent_id)
         AND involved.member_id IN (${placeholders(memberIds)})
     )
     ORDER BY move.changed_at DESC, move.change_no DESC
     LIMIT ?`,
    NO_PARENT_NAME,
    ...memberIds,
    clampInteger(limit, 12, 1, 50),
  );
}
