/*
 * Pairs the row types of five kinds of team record (alerts, action tasks, announcements,
 * follow-ups and fund observations) with the SQL that creates their tables and indexes. Each value
 * list is a constant from which a union type is derived, and the same values are written out again
 * in a CHECK clause, so a new value must be added in both places. Alerts, tasks and observations
 * keep their current status in the main row and its changes in an event table. Every table refers
 * to team_members. Times are stored as text and ordered as text.
 */
import type { Severity } from './members.ts';

/** One change of a record's status; `from_status` is empty in the event that created the record. */
interface StatusEventRow<Status> {
  /**
   * Breaks ties in the event indexes, which sort by created_at and then event_no, so events of the
   * same instant still have a fixed order.
   */
  event_no: string;
  actor_member_id: string;
  /**
   * Unlike to_status, this column has no CHECK in the event tables, so only this type limits its
   * values.
   */
  from_status: Status | '';
  to_status: Status;
  note: string;
  /**
   * Text order has to match time order, because the indexes sort this column as text. '10:00'
   * sorts before '9:00', for instance, so writers need one fixed-width format.
   */
  created_at: string;
}

/**
 * Without "as const" the elements would widen to string and AlertStatus would accept any text.
 */
export const ALERT_STATUSES = ['OPEN', 'ACKNOWLEDGED', 'RESOLVED'] as const;
export type AlertStatus = (typeof ALERT_STATUSES)[number];

export interface TeamAlertRow {
  alert_no: string;
  member_id: string;
  /**
   * Sorting by this column doesn't give urgency: as text the order is HIGH, LOW, MEDIUM.
   */
  severity: Severity;
  alert_type: string;
  title: string;
  description: string;
  status: AlertStatus;
  created_at: string;
}

/**
 * An event belongs to exactly one alert and is deleted with it through ON DELETE CASCADE.
 */
export interface AlertEventRow extends StatusEventRow<AlertStatus> {
  alert_no: string;
}

/**
 * IF NOT EXISTS lets this run again on a database that already has the tables, but it also leaves
 * them as they are: a changed column or CHECK reaches new databases only. The index on team_alerts
 * serves a list of one status, newest first, with alert_no settling equal times. The member
 * reference has no cascade, so where foreign keys are enforced a member with alerts can't be
 * deleted.
 */
export const ALERT_SCHEMA = `
  CREATE TABLE IF NOT EXISTS team_alerts (
    alert_no TEXT PRIMARY KEY,
    member_id TEXT NOT NULL REFERENCES team_members(member_id),
    severity TEXT NOT NULL CHECK (severity IN ('HIGH', 'MEDIUM', 'LOW')),
    alert_type TEXT NOT NULL,
    title TEXT NOT NULL,
    description TEXT NOT NULL,
    status TEXT NOT NULL CHECK (status IN ('OPEN', 'ACKNOWLEDGED', 'RESOLVED')),
    created_at TEXT NOT NULL
  );
  CREATE INDEX IF NOT EXISTS idx_team_alerts_status_time ON team_alerts(status, created_at DESC, alert_no DESC);

  CREATE TABLE IF NOT EXISTS team_alert_events (
    event_no TEXT PRIMARY KEY,
    alert_no TEXT NOT NULL REFERENCES team_alerts(alert_no) ON DELETE CASCADE,
    actor_member_id TEXT NOT NULL REFERENCES team_members(member_id),
    from_status TEXT NOT NULL DEFAULT '',
    to_status TEXT NOT NULL CHECK (to_status IN ('OPEN', 'ACKNOWLEDGED', 'RESOLVED')),
    note TEXT NOT NULL DEFAULT '',
    created_at TEXT NOT NULL
  );
  CREATE INDEX IF NOT EXISTS idx_team_alert_events_alert_time
    ON team_alert_events(alert_no, created_at DESC, event_no DESC);
`;

export const TASK_STATUSES = ['TODO', 'IN_PROGRESS', 'COMPLETED'] as const;
export type TaskStatus = (typeof TASK_STATUSES)[number];

/**
 * A new source needs the CHECK on source_type as well, or the insert fails although the code
 * compiles.
 */
export const TASK_SOURCES = ['GOAL', 'RISK', 'PEOPLE', 'DIAGNOSTIC', 'OPERATIONS'] as const;
export type TaskSource = (typeof TASK_SOURCES)[number];

export interface ActionTaskRow {
  task_id: string;
  scope_root_id: string;
  source_type: TaskSource;
  /**
   * Plain text without a foreign key, so the database doesn't check that the thing referred to
   * exists.
   */
  source_ref: string;
  title: string;
  description: string;
  /**
   * The owner index ends with this column, after due_at, so there it only orders tasks that are
   * due at the same moment.
   */
  priority: Severity;
  owner_member_id: string;
  due_at: string;
  status: TaskStatus;
  completion_note: string;
  /**
   * Null until a completion time is written. No constraint ties it to status, so whoever changes
   * the status must keep this field and completion_note in step with it.
   */
  completed_at: string | null;
  created_at: string;
  updated_at: string;
}

export interface ActionEventRow extends StatusEventRow<TaskStatus> {
  task_id: string;
}

/**
 * The owner index suits one member's tasks in one status, earliest due first. The scope index
 * suits a scope's tasks in one status, latest change first. Deleting a task removes its events,
 * while the references to members don't cascade.
 */
export const ACTION_SCHEMA = `
  CREATE TABLE IF NOT EXISTS team_action_tasks (
    task_id TEXT PRIMARY KEY,
    scope_root_id TEXT NOT NULL REFERENCES team_members(member_id),
    source_type TEXT NOT NULL CHECK (source_type IN ('GOAL', 'RISK', 'PEOPLE', 'DIAGNOSTIC', 'OPERATIONS')),
    source_ref TEXT NOT NULL DEFAULT '',
    title TEXT NOT NULL,
    description TEXT NOT NULL DEFAULT '',
    priority TEXT NOT NULL CHECK (priority IN ('HIGH', 'MEDIUM', 'LOW')),
    owner_member_id TEXT NOT NULL REFERENCES team_members(member_id),
    due_at TEXT NOT NULL,
    status TEXT NOT NULL CHECK (status IN ('TODO', 'IN_PROGRESS', 'COMPLETED')),
    completion_note TEXT NOT NULL DEFAULT '',
    completed_at TEXT,
    created_at TEXT NOT NULL,
    updated_at TEXT NOT NULL
  );
  CREATE INDEX IF NOT EXISTS idx_team_action_tasks_owner_status
    ON team_action_tasks(owner_member_id, status, due_at, priority);
  CREATE INDEX IF NOT EXISTS idx_team_action_tasks_scope ON team_action_tasks(scope_root_id, status, updated_at DESC);

  CREATE TABLE IF NOT EXISTS team_action_events (
    event_no TEXT PRIMARY KEY,
    task_id TEXT NOT NULL REFERENCES team_action_tasks(task_id) ON DELETE CASCADE,
    actor_member_id TEXT NOT NULL REFERENCES team_members(member_id),
    from_status TEXT NOT NULL DEFAULT '',
    to_status TEXT NOT NULL CHECK (to_status IN ('TODO', 'IN_PROGRESS', 'COMPLETED')),
    note TEXT NOT NULL DEFAULT '',
    created_at TEXT NOT NULL
  );
  CREATE INDEX IF NOT EXISTS idx_team_action_events_task_time
    ON team_action_events(task_id, created_at DESC, event_no DESC);
`;

export const ANNOUNCEMENT_CATEGORIES = ['POLICY', 'CAMPAIGN', 'TRAINING', 'NOTICE'] as const;
type AnnouncementCategory = (typeof ANNOUNCEMENT_CATEGORIES)[number];

/**
 * As text NORMAL sorts before PINNED, so a query that wants pinned items first must sort this
 * column in descending order or rank it explicitly.
 */
export const ANNOUNCEMENT_PRIORITIES = ['PINNED', 'NORMAL'] as const;
type AnnouncementPriority = (typeof ANNOUNCEMENT_PRIORITIES)[number];

export interface TeamAnnouncementRow {
  announcement_no: string;
  audience_root_id: string;
  category: AnnouncementCategory;
  priority: AnnouncementPriority;
  title: string;
  summary: string;
  /**
   * Required, but without a reference to team_members, unlike created_by of a follow-up, so it
   * need not be a member id.
   */
  published_by: string;
  /** The single flag that came before read receipts; the identity seed turns it into receipts. */
  is_read: 0 | 1;
  published_at: string;
}

/**
 * The key is the pair of announcement and reader, so there is at most one receipt for each pair. A
 * plain second insert fails, and a repeated read has to be ignored or turned into an update.
 */
export interface AnnouncementReadRow {
  announcement_no: string;
  reader_member_id: string;
  read_at: string;
}

/**
 * Receipts go with their announcement when it is deleted. Their primary key starts with
 * announcement_no and so serves lookups by announcement, and the extra index serves the opposite
 * question, what one reader has read, latest first.
 */
export const ANNOUNCEMENT_SCHEMA = `
  CREATE TABLE IF NOT EXISTS team_announcements (
    announcement_no TEXT PRIMARY KEY,
    audience_root_id TEXT NOT NULL REFERENCES team_members(member_id),
    category TEXT NOT NULL CHECK (category IN ('POLICY', 'CAMPAIGN', 'TRAINING', 'NOTICE')),
    priority TEXT NOT NULL DEFAULT 'NORMAL' CHECK (priority IN ('PINNED', 'NORMAL')),
    title TEXT NOT NULL,
    summary TEXT NOT NULL,
    published_by TEXT NOT NULL,
    is_read INTEGER NOT NULL DEFAULT 0 CHECK (is_read IN (0, 1)),
    published_at TEXT NOT NULL
  );
  CREATE INDEX IF NOT EXISTS idx_team_announcements_audience_time
    ON team_announcements(audience_root_id, priority, published_at DESC);

  CREATE TABLE IF NOT EXISTS team_announcement_reads (
    announcement_no TEXT NOT NULL REFERENCES team_announcements(announcement_no) ON DELETE CASCADE,
    reader_member_id TEXT NOT NULL REFERENCES team_members(member_id),
    read_at TEXT NOT NULL,
    PRIMARY KEY (announcement_no, reader_member_id)
  );
  CREATE INDEX IF NOT EXISTS idx_team_announcement_reads_reader_time
    ON team_announcement_reads(reader_member_id, read_at DESC, announcement_no);
`;

export const FOLLOWUP_TYPES = ['BUSINESS', 'TRAINING', 'REACTIVATION', 'KYC', 'RISK_REVIEW', 'CARE'] as const;
export type FollowupType = (typeof FOLLOWUP_TYPES)[number];

export const FOLLOWUP_STATUSES = ['PLANNED', 'COMPLETED', 'CANCELLED'] as const;
type FollowupStatus = (typeof FOLLOWUP_STATUSES)[number];

/**
 * Follow-ups have no event table: a change of status overwrites the row, and the earlier status
 * isn't kept here.
 */
export interface FollowupRow {
  followup_no: string;
  scope_root_id: string;
  member_id: string;
  owner_member_id: string;
  followup_type: FollowupType;
  objective: string;
  note: string;
  scheduled_at: string;
  status: FollowupStatus;
  result: string;
  /**
   * Only a time. It doesn't point to another follow-up row, and null means that none is set.
   */
  next_followup_at: string | null;
  completed_at: string | null;
  created_by: string;
  created_at: string;
  updated_at: string;
}

/**
 * Deleting a member removes the follow-ups about that member, but owner_member_id, scope_root_id
 * and created_by don't cascade. Where foreign keys are enforced, a member who still owns a
 * follow-up about somebody else therefore can't be deleted.
 */
export const FOLLOWUPS_SCHEMA = `
  CREATE TABLE IF NOT EXISTS team_member_followups (
    followup_no TEXT PRIMARY KEY,
    scope_root_id TEXT NOT NULL REFERENCES team_members(member_id),
    member_id TEXT NOT NULL REFERENCES team_members(member_id) ON DELETE CASCADE,
    owner_member_id TEXT NOT NULL REFERENCES team_members(member_id),
    followup_type TEXT NOT NULL
      CHECK (followup_type IN ('BUSINESS', 'TRAINING', 'REACTIVATION', 'KYC', 'RISK_REVIEW', 'CARE')),
    objective TEXT NOT NULL,
    note TEXT NOT NULL DEFAULT '',
    scheduled_at TEXT NOT NULL,
    status TEXT NOT NULL CHECK (status IN ('PLANNED', 'COMPLETED', 'CANCELLED')),
    result TEXT NOT NULL DEFAULT '',
    next_followup_at TEXT,
    completed_at TEXT,
    created_by TEXT NOT NULL REFERENCES team_members(member_id),
    created_at TEXT NOT NULL,
    updated_at TEXT NOT NULL
  );
  CREATE INDEX IF NOT EXISTS idx_team_member_followups_member_time
    ON team_member_followups(member_id, scheduled_at DESC, followup_no DESC);
  CREATE INDEX IF NOT EXISTS idx_team_member_followups_owner_status
    ON team_member_followups(owner_member_id, status, scheduled_at, followup_no);
`;

export const OBSERVATION_TYPES = ['FLOW', 'FREEZE', 'CONCENTRATION', 'SETTLEMENT', 'ROUTINE'] as const;
export type ObservationType = (typeof OBSERVATION_TYPES)[number];

export const OBSERVATION_STATUSES = ['WATCHING', 'RESOLVED', 'CANCELLED'] as const;
export type ObservationStatus = (typeof OBSERVATION_STATUSES)[number];

export interface FundObservationRow {
  observation_no: string;
  scope_root_id: string;
  member_id: string;
  owner_member_id: string;
  observation_type: ObservationType;
  objective: string;
  note: string;
  review_at: string;
  status: ObservationStatus;
  conclusion: string;
  /**
   * Nullable, and not tied to status by the table, so the code that closes an observation must set
   * both.
   */
  closed_at: string | null;
  created_by: string;
  created_at: string;
  updated_at: string;
}

export interface ObservationEventRow extends StatusEventRow<ObservationStatus> {
  observation_no: string;
}

/**
 * Both indexes on observations sort review_at ascending, so the earliest review comes first within
 * a status. Deletes run through two levels: removing a member removes the observations about that
 * member, and these take their events with them.
 */
export const OBSERVATION_SCHEMA = `
  CREATE TABLE IF NOT EXISTS team_fund_observations (
    observation_no TEXT PRIMARY KEY,
    scope_root_id TEXT NOT NULL REFERENCES team_members(member_id),
    member_id TEXT NOT NULL REFERENCES team_members(member_id) ON DELETE CASCADE,
    owner_member_id TEXT NOT NULL REFERENCES team_members(member_id),
    observation_type TEXT NOT NULL
      CHECK (observation_type IN ('FLOW', 'FREEZE', 'CONCENTRATION', 'SETTLEMENT', 'ROUTINE')),
    objective TEXT NOT NULL,
    note TEXT NOT NULL DEFAULT '',
    review_at TEXT NOT NULL,
    status TEXT NOT NULL CHECK (status IN ('WATCHING', 'RESOLVED', 'CANCELLED')),
    conclusion TEXT NOT NULL DEFAULT '',
    closed_at TEXT,
    created_by TEXT NOT NULL REFERENCES team_members(member_id),
    created_at TEXT NOT NULL,
    updated_at TEXT NOT NULL
  );
  CREATE INDEX IF NOT EXISTS idx_team_fund_observations_member_status
    ON team_fund_observations(member_id, status, review_at, observation_no);
  CREATE INDEX IF NOT EXISTS idx_team_fund_observations_owner_status
    ON team_fund_observations(owner_member_id, status, review_at, observation_no);

  CREATE TABLE IF NOT EXISTS team_fund_observation_events (
    event_no TEXT PRIMARY KEY,
    observation_no TEXT NOT NULL REFERENCES team_fund_observations(observation_no) ON DELETE CASCADE,
    actor_member_id TEXT NOT NULL REFERENCES team_members(member_id),
    from_status TEXT NOT NULL DEFAULT '',
    to_status TEXT NOT NULL CHECK (to_status IN ('WATCHING', 'RESOLVED', 'CANCELLED')),
    note TEXT NOT NULL DEFAULT '',
    created_at TEXT NOT NULL
  );
  CREATE INDEX IF NOT EXISTS idx_team_fund_observation_events_time
    ON team_fund_observation_events(observation_no, created_at DESC, event_no DESC);
`;
