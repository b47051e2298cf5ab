/*
 * Turns the demo data for tasks, announcements, follow-ups, fund observations and alerts into
 * table rows. Times in the data are day offsets, and the clock passed in resolves them against one
 * start time. Tasks and observations are written together with the events that explain their
 * status, both built from the same rows. Alert events differ: they are derived from alerts already
 * in the store, so those must be written before seedRecords runs.
 */
import { pick } from '../../../shared/lists.ts';
import { insertMissing, queryAll } from '../../db/query.ts';
import type { DatabaseSync } from '../../system/node-services/database.ts';
import { periodOf } from '../calendar.ts';
import type { TeamContext } from '../context.ts';
import { OBSERVATION_OPENED_NOTE } from '../records/observations.ts';
import type {
  ActionEventRow,
  ActionTaskRow,
  AlertEventRow,
  FollowupRow,
  FundObservationRow,
  ObservationEventRow,
  TeamAlertRow,
  TeamAnnouncementRow,
} from '../schema/records.ts';
import { DEFAULT_ROOT_ID } from '../scope.ts';
import {
  DEMO_ANNOUNCEMENTS,
  DEMO_FOLLOWUPS,
  DEMO_OBSERVATIONS,
  type DemoFollowup,
  type DemoObservation,
  type DemoTask,
  demoTasks,
} from './record-data.ts';

/** The time some days after the start. */
export type DemoClock = (days: number) => string;

function taskRow(task: DemoTask, at: DemoClock): ActionTaskRow {
  const [sourceType, sourceRef] = task.source;
  // A completed task is finished when it was due, but at the latest 0.2 days before the start, so
  // that it never lies in the future. Due at 2 gives -0.2, and due at -3 stays -3.
  const completedAt = task.status === 'COMPLETED' ? at(Math.min(-0.2, task.days.due)) : null;
  // updated_at follows the completion if there is one and the creation otherwise. seedTasks dates
  // the task's event by it.
  return {
    task_id: task.id,
    scope_root_id: task.scope,
    source_type: sourceType,
    source_ref: sourceRef,
    ...pick(task, 'title', 'description', 'priority', 'status'),
    owner_member_id: task.owner,
    due_at: at(task.days.due),
    completion_note: task.completionNote ?? '',
    completed_at: completedAt,
    created_at: at(task.days.created),
    updated_at: completedAt ?? at(task.days.created),
  };
}

function seedTasks(db: DatabaseSync, at: DemoClock): void {
  // at(0) is the start itself, so the tasks are made for the month in which the start falls.
  const tasks = demoTasks(periodOf(at(0))).map((task) => taskRow(task, at));
  // One event leads straight to the task's present status, even for a completed task, and carries
  // the completion note where there is one. On a later start these events are again built from the
  // demo data, not from the stored tasks, so a status changed by a leader is not written into
  // them.
  const events = tasks.map(
    (task): ActionEventRow => ({
      event_no: `ACTEV-SEED-${task.task_id}`,
      task_id: task.task_id,
      actor_member_id: task.scope_root_id,
      from_status: '',
      to_status: task.status,
      note: task.completion_note || '任务已建立并进入行动看板。',
      created_at: task.updated_at,
    }),
  );
  insertMissing<ActionTaskRow>(db, 'team_action_tasks', tasks);
  insertMissing<ActionEventRow>(db, 'team_action_events', events);
}

function seedAnnouncements(db: DatabaseSync, at: DemoClock): void {
  // The day offset must be taken out of the rest, because the remaining fields are spread into the
  // row as columns.
  const announcements = DEMO_ANNOUNCEMENTS.map(({ at: days, ...announcement }) => ({
    ...announcement,
    audience_root_id: DEFAULT_ROOT_ID,
    published_at: at(days),
  }));
  insertMissing<TeamAnnouncementRow>(db, 'team_announcements', announcements);
}

/**
 * The columns that follow-ups and observations share. closedDays is undefined for an open record,
 * which then counts as last updated at its creation. The fallback tests for undefined and not for
 * falsy, so 0, a record closed at the start itself, is kept.
 */
function careColumns(record: DemoFollowup | DemoObservation, closedDays: number | undefined, at: DemoClock) {
  return {
    scope_root_id: record.scope,
    member_id: record.member,
    owner_member_id: record.owner,
    objective: record.objective,
    note: record.note,
    created_by: record.scope,
    created_at: at(record.days.created),
    updated_at: at(closedDays ?? record.days.created),
  };
}

function seedFollowups(db: DatabaseSync, at: DemoClock): void {
  // Whether the data has a completed part decides the whole row: status, result, next date and
  // completion time change together, so no planned follow-up carries a completion time.
  const followups = DEMO_FOLLOWUPS.map((followup): FollowupRow => {
    const { completed } = followup;
    return {
      followup_no: followup.no,
      ...careColumns(followup, completed?.at, at),
      followup_type: followup.type,
      scheduled_at: at(followup.days.scheduled),
      status: completed ? 'COMPLETED' : 'PLANNED',
      result: completed?.result ?? '',
      next_followup_at: completed ? at(completed.next) : null,
      completed_at: completed ? at(completed.at) : null,
    };
  });
  insertMissing<FollowupRow>(db, 'team_member_followups', followups);
}

/**
 * Rebuilds the history of an observation from its finished row. An open one has a single event; a
 * resolved one has a second, dated closed_at and noted with the conclusion. The scope's root opens
 * the observation, while its owner closes it.
 */
function observationEvents(observation: FundObservationRow): ObservationEventRow[] {
  const { observation_no, closed_at } = observation;
  const opened: ObservationEventRow = {
    event_no: `FOBSEV-SEED-${observation_no}`,
    observation_no,
    actor_member_id: observation.scope_root_id,
    from_status: '',
    to_status: 'WATCHING',
    note: OBSERVATION_OPENED_NOTE,
    created_at: observation.created_at,
  };
  if (!closed_at) return [opened];
  const closed: ObservationEventRow = {
    event_no: `FOBSEV-SEED-CLOSE-${observation_no}`,
    observation_no,
    actor_member_id: observation.owner_member_id,
    from_status: 'WATCHING',
    to_status: 'RESOLVED',
    note: observation.conclusion,
    created_at: closed_at,
  };
  return [opened, closed];
}

function seedObservations(db: DatabaseSync, at: DemoClock): void {
  const observations = DEMO_OBSERVATIONS.map((observation): FundObservationRow => {
    // As with follow-ups, one optional part sets status, conclusion and closing time together.
    // observationEvents relies on this when it takes closed_at as the sign of a resolved
    // observation.
    const { resolved } = observation;
    return {
      observation_no: observation.no,
      ...careColumns(observation, resolved?.at, at),
      observation_type: observation.type,
      review_at: at(observation.days.review),
      status: resolved ? 'RESOLVED' : 'WATCHING',
      conclusion: resolved?.conclusion ?? '',
      closed_at: resolved ? at(resolved.at) : null,
    };
  });
  insertMissing<FundObservationRow>(db, 'team_fund_observations', observations);
  insertMissing<ObservationEventRow>(db, 'team_fund_observation_events', observations.flatMap(observationEvents));
}

function seedAlertEvents(db: DatabaseSync): void {
  // Reading the store covers alerts from any source, not just the demo ones. An alert that already
  // has its seed event keeps it, even if its status has changed since.
  const alerts = queryAll<TeamAlertRow>(db, 'SELECT * FROM team_alerts ORDER BY created_at, alert_no');
  const events = alerts.map(
    ({ alert_no, status, created_at }): AlertEventRow => ({
      event_no: `TAEV-SEED-${alert_no}`,
      alert_no,
      actor_member_id: DEFAULT_ROOT_ID,
      from_status: '',
      to_status: status,
      note: status === 'ACKNOWLEDGED' ? '风险提醒已知悉并进入持续观察。' : '风险提醒已生成，等待团队负责人处理。',
      created_at,
    }),
  );
  insertMissing<AlertEventRow>(db, 'team_alert_events', events);
}

/** The records that leaders work on. Those that exist keep whatever has been done to them. */
export function seedRecords({ db }: TeamContext, at: DemoClock): void {
  seedTasks(db, at);
  seedAnnouncements(db, at);
  seedFollowups(db, at);
  seedObservations(db, at);
  seedAlertEvents(db);
}
