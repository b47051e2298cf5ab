/*
 * Condenses lists of announcements, alerts, tasks, follow-ups and fund observations into counts,
 * rates and the next item due. The functions work on records that were loaded before and query
 * nothing themselves. Due flags arrive with the records; the clock is read here only to tell what
 * happened in the last 30 days. Rates are shares either of the records or of the scope's members,
 * so the member count passed in has to belong to the same scope as the records.
 */
import { ascending, countBy, descending, groupBy, sorted } from '../../../shared/lists.ts';
import { DAY_MS } from '../../domain/dates.ts';
import { sumOf } from '../../domain/money.ts';
import type { DueFlags } from '../calendar.ts';
import { percentage } from '../figures.ts';
import { isUnresolved, type RiskAlertRecord } from '../records/alerts.ts';
import type { AnnouncementRecord } from '../records/announcements.ts';
import type { FollowupRecord } from '../records/followups.ts';
import type { FundObservationRecord } from '../records/observations.ts';
import type { ActionTaskRecord } from '../records/tasks.ts';
import { SEVERITIES } from '../schema/members.ts';
import { TASK_SOURCES } from '../schema/records.ts';

// The summaries that stand above the workspace's lists.

const withStatus = <Item extends { status: string }>(items: Item[], status: Item['status']) =>
  items.filter((item) => item.status === status);

/**
 * A sliding window of 30 times 24 hours, not of calendar days. A record without a time is not
 * recent.
 */
const isRecent = (time: string | null) => time !== null && Date.parse(time) >= Date.now() - 30 * DAY_MS;

/**
 * Several records of one member count once, so three records on two members give 2.
 */
const distinctMembers = (records: { member_id: string }[]) => new Set(records.map(({ member_id }) => member_id)).size;

/**
 * Counts each flag by itself: a record that carries two of them appears in both counts, so the
 * numbers need not add up to the length of the list.
 */
function dueCounts(open: DueFlags[]) {
  return {
    overdue: countBy(open, (record) => record.is_overdue),
    due_today: countBy(open, (record) => record.is_due_today),
    due_soon: countBy(open, (record) => record.is_due_soon),
  };
}

/**
 * The earliest item that is not overdue, or null when the list is empty or everything in it is
 * overdue. The caller passes open items only, as their status is not looked at here.
 */
function nextDue<Item extends { is_overdue: boolean }>(open: Item[], dueAt: (item: Item) => string): Item | null {
  return sorted(open, ascending(dueAt)).find((record) => !record.is_overdue) ?? null;
}

/**
 * Name and role come from the owner's first record. A group exists only because of a record, so
 * there is a first one.
 */
function byOwner<Item extends { owner_member_id: string; owner_name: string; owner_role: string }>(records: Item[]) {
  return [...groupBy(records, (record) => record.owner_member_id)].map(([ownerId, owned]) => ({
    owner: { member_id: ownerId, member_name: owned[0].owner_name, member_role: owned[0].owner_role },
    owned,
  }));
}

export function informationCenter(announcements: AnnouncementRecord[]) {
  const inherited = countBy(announcements, (announcement) => announcement.is_inherited);
  return {
    total: announcements.length,
    unread: countBy(announcements, (announcement) => !announcement.is_read),
    pinned: countBy(announcements, (announcement) => announcement.priority === 'PINNED'),
    in_scope: announcements.length - inherited,
    inherited,
    receipt_rate: percentage(
      sumOf(announcements, (announcement) => announcement.read_count),
      sumOf(announcements, (announcement) => announcement.recipient_count),
    ),
  };
}

interface WorkspaceAlert extends RiskAlertRecord {
  related_actions: ActionTaskRecord[];
  related_action_count: number;
}

export function withRelatedActions(alert: RiskAlertRecord, tasks: ActionTaskRecord[]): WorkspaceAlert {
  // Both tests are needed, as the reference is only meaningful together with the kind of source it
  // belongs to.
  const related = tasks.filter((task) => task.source_type === 'RISK' && task.source_ref === alert.alert_no);
  return { ...alert, related_actions: related, related_action_count: related.length };
}

export function riskCenter(alerts: WorkspaceAlert[]) {
  const active = alerts.filter(isUnresolved);
  // Taken as the remainder, so active and resolved add up to the total. The severities below count
  // active alerts, while the linked actions include those of resolved ones.
  const resolved = alerts.length - active.length;
  return {
    total: alerts.length,
    active: active.length,
    open: withStatus(alerts, 'OPEN').length,
    acknowledged: withStatus(alerts, 'ACKNOWLEDGED').length,
    resolved,
    high_active: countBy(active, (alert) => alert.severity === 'HIGH'),
    medium_active: countBy(active, (alert) => alert.severity === 'MEDIUM'),
    resolution_rate: percentage(resolved, alerts.length),
    linked_action_count: sumOf(alerts, (alert) => alert.related_action_count),
  };
}

export function actionCenter(tasks: ActionTaskRecord[]) {
  // Everything not completed is active. Due flags and priorities are counted on these tasks,
  // whereas sources and owners cover the completed ones too.
  const active = tasks.filter((task) => task.status !== 'COMPLETED');
  const completed = tasks.length - active.length;
  // An owner whose tasks are all done stays in the list with 0 active. Sorting puts the most
  // active first, then the larger total, and the member id settles ties.
  const owners = byOwner(tasks).map(({ owner, owned }) => {
    const done = withStatus(owned, 'COMPLETED').length;
    return { ...owner, total: owned.length, active: owned.length - done, completed: done };
  });
  return {
    total: tasks.length,
    todo: withStatus(tasks, 'TODO').length,
    in_progress: withStatus(tasks, 'IN_PROGRESS').length,
    completed,
    active: active.length,
    overdue: countBy(active, (task) => task.is_overdue),
    due_soon: countBy(active, (task) => task.is_due_soon),
    completion_rate: percentage(completed, tasks.length),
    priority_counts: SEVERITIES.map((priority) => ({
      priority,
      count: countBy(active, (task) => task.priority === priority),
    })),
    source_counts: TASK_SOURCES.map((source) => ({
      source,
      count: countBy(tasks, (task) => task.source_type === source),
    })),
    owners: sorted(
      owners,
      descending((owner) => owner.active),
      descending((owner) => owner.total),
      ascending((owner) => owner.member_id),
    ),
    next_due: nextDue(active, (task) => task.due_at),
  };
}

export function followupCenter(followups: FollowupRecord[], memberCount: number) {
  const planned = withStatus(followups, 'PLANNED');
  // Chosen by the time of completion, so a follow-up finished longer ago no longer covers its
  // member.
  const recentlyCompleted = withStatus(followups, 'COMPLETED').filter((followup) => isRecent(followup.completed_at));
  // Coverage counts members, not follow-ups: with 10 members, four recent completions on three of
  // them leave 7 uncovered.
  const covered = distinctMembers(recentlyCompleted);
  // Built from planned follow-ups alone, so an owner with nothing planned is missing here, unlike
  // in the action centre.
  const owners = byOwner(planned).map(({ owner, owned }) => ({
    ...owner,
    planned: owned.length,
    overdue: dueCounts(owned).overdue,
  }));
  return {
    total: followups.length,
    planned: planned.length,
    ...dueCounts(planned),
    completed_30d: recentlyCompleted.length,
    coverage_30d: percentage(covered, memberCount),
    uncovered_members: memberCount - covered,
    owners: sorted(
      owners,
      descending((owner) => owner.overdue),
      descending((owner) => owner.planned),
    ),
    next_due: nextDue(planned, (followup) => followup.scheduled_at),
  };
}

export function fundCenter(observations: FundObservationRecord[], memberCount: number) {
  const watching = withStatus(observations, 'WATCHING');
  // Takes in observations of whatever status and age, so an account stays covered after its
  // observation is closed. Follow-up coverage, by contrast, lapses after 30 days.
  const observed = distinctMembers(observations);
  return {
    total: observations.length,
    watching: watching.length,
    ...dueCounts(watching),
    resolved_30d: countBy(withStatus(observations, 'RESOLVED'), (observation) => isRecent(observation.closed_at)),
    observed_accounts: observed,
    coverage_rate: percentage(observed, memberCount),
    next_review: nextDue(watching, (observation) => observation.review_at),
  };
}
