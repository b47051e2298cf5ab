/*
 * Plans follow-ups with team members, lists them and records how they ended. New ones start as
 * PLANNED, whether a user creates them or the completion of an earlier one does, and planFollowup
 * inserts both kinds. Completing a follow-up stores its result, logs an activity for the member
 * and may plan a successor, all in one transaction. Both commands return their record from the
 * reread list, so it carries the joined names and due flags.
 */
import { cutText } from '#runtime/text.ts';
import { insertRow, queryAll, queryOne, updateRows } from '../../db/query.ts';
import { rankSql } from '../../db/rank.ts';
import { inTransaction } from '../../db/transaction.ts';
import type { Input } from '../../domain/context.ts';
import { nowIso } from '../../domain/dates.ts';
import { textOf, trimmed } from '../../domain/input.ts';
import { type DueFlags, dueFlags } from '../calendar.ts';
import type { TeamContext } from '../context.ts';
import { ensure } from '../errors.ts';
import { type CommandContext, isBetween, MAX_NOTE_LENGTH, readCode, readCommandContext, readTime } from '../input.ts';
import type { TeamMemberRow } from '../schema/members.ts';
import { FOLLOWUP_STATUSES, FOLLOWUP_TYPES, type FollowupRow } from '../schema/records.ts';
import { canAccessScope, DEFAULT_ROOT_ID, SUBTREE_IDS } from '../scope.ts';
import { newRecordNumber } from '../tokens.ts';
import { recordActivity } from './activity.ts';
import { storedRecord } from './history.ts';

const DENIED = 'TEAM_FOLLOWUP_DENIED';
const INVALID = 'TEAM_FOLLOWUP_INVALID';
const MAX_OBJECTIVE_LENGTH = 160;

interface NamedFollowupRow
  extends FollowupRow,
    Pick<TeamMemberRow, 'member_name' | 'member_role' | 'region' | 'city' | 'risk_level'> {
  owner_name: string;
  owner_role: string;
  created_by_name: string;
}

/**
 * The due flags are worked out at each reading and are not stored with the row.
 */
export type FollowupRecord = NamedFollowupRow & DueFlags;

/** The follow-ups of the scope's members, whoever planned them; the planned ones come first, earliest first. */
export function memberFollowups({ db }: TeamContext, scopeId = DEFAULT_ROOT_ID): FollowupRecord[] {
  // Member, owner and creator are all inner joins, so a row is listed only if all three exist as
  // team members.
  const followups = queryAll<NamedFollowupRow>(
    db,
    `SELECT followup.*, member.member_name, member.member_role, member.region, member.city, member.risk_level,
       owner.member_name AS owner_name, owner.member_role AS owner_role, creator.member_name AS created_by_name
     FROM team_member_followups followup
     JOIN team_members member ON member.member_id = followup.member_id
     JOIN team_members owner ON owner.member_id = followup.owner_member_id
     JOIN team_members creator ON creator.member_id = followup.created_by
     WHERE followup.member_id IN (${SUBTREE_IDS})
     ORDER BY ${rankSql('followup.status', ['PLANNED', 'COMPLETED'])},
       followup.scheduled_at, followup.followup_no DESC`,
    scopeId,
  );
  // One clock reading serves the whole list, so rows are not judged against slightly different
  // times.
  const now = Date.now();
  // The first argument tells whether the follow-up is still planned.
  return followups.map((row) => ({ ...row, ...dueFlags(row.status === 'PLANNED', row.scheduled_at, now) }));
}

/**
 * What a caller decides about a new follow-up. Number, scope, status, creator and timestamps are
 * left to planFollowup.
 */
type FollowupPlan = Pick<
  FollowupRow,
  'member_id' | 'owner_member_id' | 'followup_type' | 'objective' | 'note' | 'scheduled_at'
>;

/**
 * Checks nothing itself: callers must have validated the plan and the access first. It opens no
 * transaction either, so updateMemberFollowup can call it within its own.
 */
function planFollowup({ db }: TeamContext, plan: FollowupPlan, context: CommandContext): string {
  const { scopeId, actorId } = readCommandContext(context);
  const followupNo = newRecordNumber('FUP');
  const now = nowIso();
  insertRow<FollowupRow>(db, 'team_member_followups', {
    followup_no: followupNo,
    scope_root_id: scopeId,
    ...plan,
    status: 'PLANNED',
    created_by: actorId || scopeId,
    created_at: now,
    updated_at: now,
  });
  return followupNo;
}

export function createMemberFollowup(
  team: TeamContext,
  memberId: string,
  input: Input<'owner_member_id' | 'followup_type' | 'objective' | 'note' | 'scheduled_at'>,
  context: CommandContext,
): FollowupRecord {
  const { scopeId, actorId } = readCommandContext(context);
  // An owner left empty falls back to the actor, then to the scope's member.
  const ownerId = textOf(input.owner_member_id || actorId || scopeId);
  // The member and the owner must both lie within the scope, and this includes an owner filled in
  // from the actor.
  const reachesBoth = canAccessScope(team, scopeId, memberId) && canAccessScope(team, scopeId, ownerId);
  ensure(reachesBoth, DENIED, '当前网体无权为该成员建立跟进', 403);
  // An empty type means BUSINESS, while an unknown one is rejected below.
  const type = readCode(input.followup_type || 'BUSINESS', FOLLOWUP_TYPES);
  ensure(type, INVALID, '跟进类型无效');
  const objective = trimmed(input.objective);
  ensure(isBetween(objective.length, 1, MAX_OBJECTIVE_LENGTH), INVALID, '跟进目标不能为空且不能超过 160 个字符');
  const note = trimmed(input.note);
  const scheduledAt = readTime(input.scheduled_at);
  // Covers two conditions with one message: a note over the limit and a planned time that is
  // missing or unreadable.
  ensure(note.length <= MAX_NOTE_LENGTH && scheduledAt, INVALID, '跟进说明或计划时间无效');

  const followupNo = planFollowup(
    team,
    { member_id: memberId, owner_member_id: ownerId, followup_type: type, objective, note, scheduled_at: scheduledAt },
    context,
  );
  return storedRecord(memberFollowups(team, scopeId), 'followup_no', followupNo);
}

export function updateMemberFollowup(
  team: TeamContext,
  followupNo: string,
  input: Input<'status' | 'result' | 'next_followup_at'>,
  context: CommandContext,
): FollowupRecord {
  // Access is judged by the follow-up's member, not by its owner or creator, so anyone acting for
  // a scope that reaches the member may update it.
  const { scopeId } = readCommandContext(context);
  const followup = queryOne<FollowupRow>(
    team.db,
    'SELECT * FROM team_member_followups WHERE followup_no = ?',
    followupNo,
  );
  ensure(followup && canAccessScope(team, scopeId, followup.member_id), DENIED, '当前网体无权处理该成员跟进', 403);
  const status = readCode(input.status, FOLLOWUP_STATUSES);
  ensure(status, INVALID, '跟进状态无效');
  const completed = status === 'COMPLETED';
  const result = trimmed(input.result);
  ensure(result || !completed, 'TEAM_FOLLOWUP_RESULT_REQUIRED', '完成跟进时请填写跟进结果');
  ensure(result.length <= MAX_NOTE_LENGTH, INVALID, '跟进结果不能超过 500 个字符');
  // Null means that no next date was asked for and is stored as such; undefined marks a date that
  // could not be read and is refused by the next check.
  const nextAt = input.next_followup_at ? readTime(input.next_followup_at) : null;
  ensure(nextAt !== undefined, INVALID, '下一次跟进时间无效');

  const now = nowIso();
  inTransaction(team.db, () => {
    // Any status other than COMPLETED clears the result and the completion time, so a reopened
    // follow-up keeps no trace of its earlier outcome, and a result sent along with it is dropped.
    const outcome = completed ? { result, completed_at: now } : { result: '', completed_at: null };
    updateRows<FollowupRow>(
      team.db,
      'team_member_followups',
      { status, ...outcome, next_followup_at: nextAt, updated_at: now },
      { followup_no: followupNo },
    );
    // The next date is saved for any status, but only completion logs an activity and plans the
    // successor.
    if (!completed) return;
    recordActivity(team, {
      member_id: followup.member_id,
      title: '成员跟进已完成',
      description: result,
      reference_no: followupNo,
      created_at: now,
    });
    // Runs inside the transaction, so a failure while planning the successor also undoes the
    // completion.
    if (nextAt) planFollowup(team, sequelOf(followup, nextAt), context);
  });
  return storedRecord(memberFollowups(team, scopeId), 'followup_no', followupNo);
}

/**
 * The successor keeps the member, owner and type, but takes its scope and creator from the context
 * of the completing command.
 */
function sequelOf(followup: FollowupRow, scheduledAt: string): FollowupPlan {
  return {
    member_id: followup.member_id,
    owner_member_id: followup.owner_member_id,
    followup_type: followup.followup_type,
    objective: cutText(`后续跟进：${followup.objective}`, MAX_OBJECTIVE_LENGTH),
    note: `由 ${followup.followup_no} 的下一次安排自动生成。`,
    scheduled_at: scheduledAt,
  };
}
