/*
 * Lists, opens and reviews the observations kept on members' fund accounts. Both commands check
 * the caller's scope first, then the input, and only then write the row, an event and an activity
 * entry in one transaction. They answer by reading the listing again, so a command returns the
 * same joined shape as the list. An observation starts as WATCHING, closes as RESOLVED or
 * CANCELLED, and can be reopened with a reason and a new review time. The row holds the current
 * state, while the events hold the steps that led to it.
 */
import { insertRow, queryAll, queryNumber, queryOne, updateRows } from '../../db/query.ts';
import { rankSql } from '../../db/rank.ts';
import { inTransaction } from '../../db/transaction.ts';
import type { Input } from '../../domain/context.ts';
import { nowIso } from '../../domain/dates.ts';
import { textOf, trimmed } from '../../domain/input.ts';
import { type DueFlags, dueFlags } from '../calendar.ts';
import type { TeamContext } from '../context.ts';
import { ensure } from '../errors.ts';
import {
  type CommandContext,
  isBetween,
  MAX_NOTE_LENGTH,
  readCode,
  readCommandContext,
  readFutureTime,
} from '../input.ts';
import type { TeamMemberRow } from '../schema/members.ts';
import {
  type FundObservationRow,
  OBSERVATION_STATUSES,
  OBSERVATION_TYPES,
  type ObservationEventRow,
  type ObservationStatus,
  type ObservationType,
} from '../schema/records.ts';
import { canAccessScope, DEFAULT_ROOT_ID, SUBTREE_IDS } from '../scope.ts';
import { newRecordNumber } from '../tokens.ts';
import { recordActivity } from './activity.ts';
import { type HistoryEntry, readHistories, storedRecord } from './history.ts';

const DENIED = 'TEAM_FUND_OBSERVATION_DENIED';
const INVALID = 'TEAM_FUND_OBSERVATION_INVALID';
const NOTE_REQUIRED = 'TEAM_FUND_OBSERVATION_NOTE_REQUIRED';
/**
 * Measured on the trimmed note: "正常" has 2 characters and is refused as a conclusion, "一切正常" has
 * exactly 4 and passes.
 */
const MIN_CONCLUSION_LENGTH = 4;

/**
 * Stored as the note of the opening event when the caller gives none; the observation row itself
 * then keeps its empty note.
 */
export const OBSERVATION_OPENED_NOTE = '资金观察事项已建立并进入复核台账。';

/**
 * The row joined with the watched member's details and the names behind its other three member
 * ids: owner, creator and scope root.
 */
interface NamedObservationRow
  extends FundObservationRow,
    Pick<TeamMemberRow, 'member_name' | 'member_role' | 'fund_account' | 'region' | 'city' | 'risk_level'> {
  owner_name: string;
  owner_role: string;
  created_by_name: string;
  scope_name: string;
}

export interface FundObservationRecord extends NamedObservationRow, DueFlags {
  /**
   * The note of the newest event, or the row's opening note if that event has none.
   */
  latest_note: string;
  history: HistoryEntry<ObservationEventRow>[];
}

/** The observations on the scope's members, whoever opened them; the watched ones come first, earliest review first. */
export function fundObservations(team: TeamContext, scopeId = DEFAULT_ROOT_ID): FundObservationRecord[] {
  // The filter goes by the watched member, not by scope_root_id, so an observation opened from a
  // higher scope is listed here too. The only bound value, scopeId, fills the placeholder inside
  // SUBTREE_IDS. These are inner joins, so a row appears only if its member, owner, creator and
  // scope root are all found.
  const observations = queryAll<NamedObservationRow>(
    team.db,
    `SELECT observation.*, member.member_name, member.member_role, member.fund_account, member.region, member.city,
       member.risk_level, owner.member_name AS owner_name, owner.member_role AS owner_role,
       creator.member_name AS created_by_name, scope.member_name AS scope_name
     FROM team_fund_observations observation
     JOIN team_members member ON member.member_id = observation.member_id
     JOIN team_members owner ON owner.member_id = observation.owner_member_id
     JOIN team_members creator ON creator.member_id = observation.created_by
     JOIN team_members scope ON scope.member_id = observation.scope_root_id
     WHERE observation.member_id IN (${SUBTREE_IDS})
     ORDER BY ${rankSql('observation.status', ['WATCHING', 'RESOLVED'])},
       observation.review_at, observation.updated_at DESC, observation.observation_no DESC`,
    scopeId,
  );
  const numbers = observations.map((row) => row.observation_no);
  // The histories are requested for the whole list at once and then looked up by number, which
  // avoids a separate call for each row.
  const historyOf = readHistories<ObservationEventRow>(team, 'team_fund_observation_events', 'observation_no', numbers);
  // Taken once, so that all rows are judged against the same instant.
  const now = Date.now();
  return observations.map((row) => {
    const history = historyOf(row.observation_no);
    // Only a WATCHING row is passed as open; the review time of a closed one no longer calls for
    // action.
    const flags = dueFlags(row.status === 'WATCHING', row.review_at, now);
    return { ...row, ...flags, latest_note: history[0]?.note || row.note, history };
  });
}

/**
 * Adds one step to the history under a fresh event number. It opens no transaction of its own, so
 * callers run it in the one that changes the observation.
 */
function recordEvent({ db }: TeamContext, event: Omit<ObservationEventRow, 'event_no'>): void {
  insertRow<ObservationEventRow>(db, 'team_fund_observation_events', { event_no: newRecordNumber('FOBSEV'), ...event });
}

type ObservationInput = Input<'owner_member_id' | 'observation_type' | 'objective' | 'note' | 'review_at'>;

/**
 * Checks the content of a new observation and returns it under the column names, because the
 * caller spreads the result straight into the inserted row. A missing or empty type counts as
 * ROUTINE, and a note may be empty.
 */
function readObservation(input: ObservationInput) {
  const type = readCode(input.observation_type || 'ROUTINE', OBSERVATION_TYPES);
  ensure(type, INVALID, '资金观察类型无效');
  const objective = trimmed(input.objective);
  // Both ends count: the four characters of "例行观察" are enough.
  ensure(isBetween(objective.length, 4, 160), INVALID, '观察目标需为 4 至 160 个字符');
  const note = trimmed(input.note);
  const reviewAt = readFutureTime(input.review_at);
  ensure(note.length <= MAX_NOTE_LENGTH && reviewAt, INVALID, '观察说明或复核时间无效，复核时间必须晚于当前时间');
  return { observation_type: type, objective, note, review_at: reviewAt };
}

/**
 * Tells whether the same scope already watches this member for this type. Closed observations
 * don't count, so a new one can be opened after a conclusion.
 */
function isWatched({ db }: TeamContext, scopeId: string, memberId: string, type: ObservationType): boolean {
  const watching = queryNumber(
    db,
    `SELECT COUNT(*) FROM team_fund_observations
     WHERE scope_root_id = ? AND member_id = ? AND observation_type = ? AND status = 'WATCHING'`,
    scopeId,
    memberId,
    type,
  );
  return watching > 0;
}

export function createFundObservation(
  team: TeamContext,
  memberId: string,
  input: ObservationInput,
  context: CommandContext,
): FundObservationRecord {
  const { scopeId, actorId } = readCommandContext(context);
  // Without a separate actor, the root of the scope counts as the creator, and also as the owner
  // if the input names none.
  const creatorId = actorId || scopeId;
  const ownerId = textOf(input.owner_member_id || creatorId);
  // The watched member and the owner must both lie within the scope, so nobody can hand an
  // observation to a member outside their own line.
  const reachesBoth = canAccessScope(team, scopeId, memberId) && canAccessScope(team, scopeId, ownerId);
  // Comes before the input is read, so a caller outside the scope gets 403 even with an empty
  // input.
  ensure(reachesBoth, DENIED, '当前网体无权为该资金账户建立观察事项', 403);
  const content = readObservation(input);
  // Has to follow readObservation, which fills in the default type that the duplicate check
  // compares.
  ensure(
    !isWatched(team, scopeId, memberId, content.observation_type),
    'TEAM_FUND_OBSERVATION_DUPLICATE',
    '该账户已有同类型观察事项，请在原记录中更新进展',
    409,
  );

  const observationNo = newRecordNumber('FOBS');
  // One timestamp for all three inserts, so the row, its first event and the activity entry agree.
  const now = nowIso();
  // All three inserts succeed or none does; otherwise an observation could exist without its
  // opening event.
  inTransaction(team.db, () => {
    insertRow<FundObservationRow>(team.db, 'team_fund_observations', {
      observation_no: observationNo,
      scope_root_id: scopeId,
      member_id: memberId,
      owner_member_id: ownerId,
      ...content,
      status: 'WATCHING',
      created_by: creatorId,
      created_at: now,
      updated_at: now,
    });
    // The empty from_status marks the opening, as there was no state before it.
    recordEvent(team, {
      observation_no: observationNo,
      actor_member_id: creatorId,
      from_status: '',
      to_status: 'WATCHING',
      note: content.note || OBSERVATION_OPENED_NOTE,
      created_at: now,
    });
    recordActivity(team, {
      member_id: memberId,
      title: '资金观察事项已建立',
      description: content.objective,
      reference_no: observationNo,
      created_at: now,
    });
  });
  // The listing is read with the same scope that was checked above, so the new record is within
  // it.
  return storedRecord(fundObservations(team, scopeId), 'observation_no', observationNo);
}

type ReviewInput = Input<'status' | 'note' | 'review_at'>;

/**
 * Validates a review against the stored row and works out which kind of move it is. It writes
 * nothing, so a refused review leaves the observation as it was.
 */
function readReview(observation: FundObservationRow, input: ReviewInput) {
  const status = readCode(input.status, OBSERVATION_STATUSES);
  ensure(status, INVALID, '资金观察状态无效');
  const note = trimmed(input.note);
  ensure(note.length <= MAX_NOTE_LENGTH, INVALID, '观察记录不能超过 500 个字符');
  // True for RESOLVED and CANCELLED, whatever the stored status: going from one to the other needs
  // a conclusion as well.
  const closes = status !== 'WATCHING';
  // Only a move from a closed status back to WATCHING reopens; WATCHING to WATCHING is a progress
  // update.
  const reopens = !closes && observation.status !== 'WATCHING';
  const isExplained = note.length >= MIN_CONCLUSION_LENGTH;
  ensure(isExplained || !closes, NOTE_REQUIRED, '结案或取消观察时请填写至少 4 个字符的处理结论');
  ensure(isExplained || !reopens, NOTE_REQUIRED, '重新观察时请填写原因');
  // Without a new time the stored one stays, even if it has passed by now; a time that is given
  // must lie in the future.
  const reviewAt = input.review_at ? readFutureTime(input.review_at) : observation.review_at;
  ensure(reviewAt, INVALID, '新的复核时间必须晚于当前时间');
  ensure(input.review_at || !reopens, INVALID, '重新观察时必须设置新的复核时间');
  // Refuses an update that changes nothing. This concerns only an observation that stays WATCHING,
  // as closing and reopening have already required a note.
  ensure(note || reviewAt !== observation.review_at, INVALID, '请填写进展说明或更新复核时间');
  // The fallback note is reached only when an ongoing observation gets a new review time and no
  // text.
  return { status, note: note || '资金观察复核时间已更新。', reviewAt, closes, reopens };
}

/**
 * Activity titles by the status reached. Reopening also ends in WATCHING, so updateFundObservation
 * gives it a title of its own.
 */
const REVIEW_TITLES: Record<ObservationStatus, string> = {
  WATCHING: '资金观察进展已更新',
  RESOLVED: '资金观察事项已结案',
  CANCELLED: '资金观察事项已取消',
};

export function updateFundObservation(
  team: TeamContext,
  observationNo: string,
  input: ReviewInput,
  context: CommandContext,
): FundObservationRecord {
  const { scopeId, actorId } = readCommandContext(context);
  const observation = queryOne<FundObservationRow>(
    team.db,
    'SELECT * FROM team_fund_observations WHERE observation_no = ?',
    observationNo,
  );
  // An unknown number and one outside the scope get the same refusal, so the answer doesn't reveal
  // whether the number exists. Access depends on the watched member, not on the scope that opened
  // the observation.
  ensure(
    observation && canAccessScope(team, scopeId, observation.member_id),
    DENIED,
    '当前网体无权处理该资金观察事项',
    403,
  );
  const { status, note, reviewAt, closes, reopens } = readReview(observation, input);

  const now = nowIso();
  inTransaction(team.db, () => {
    // The conclusion and closing time belong to a closed state only. A row that stays in or
    // returns to WATCHING has them cleared, and the earlier conclusion survives as the note of its
    // event.
    const outcome = closes ? { conclusion: note, closed_at: now } : { conclusion: '', closed_at: null };
    updateRows<FundObservationRow>(
      team.db,
      'team_fund_observations',
      { status, review_at: reviewAt, ...outcome, updated_at: now },
      { observation_no: observationNo },
    );
    // Written for every accepted review, also when the status stays WATCHING, so the history shows
    // progress notes and changed review times.
    recordEvent(team, {
      observation_no: observationNo,
      actor_member_id: actorId || scopeId,
      from_status: observation.status,
      to_status: status,
      note,
      created_at: now,
    });
    recordActivity(team, {
      member_id: observation.member_id,
      title: reopens ? '资金观察事项已重新打开' : REVIEW_TITLES[status],
      description: note,
      reference_no: observationNo,
      created_at: now,
    });
  });
  return storedRecord(fundObservations(team, scopeId), 'observation_no', observationNo);
}
