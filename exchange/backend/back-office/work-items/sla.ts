import { rankSql } from '../../db/rank.ts';
import type { WorkItemRow, WorkPriority, WorkStatus } from '../../db/schema/work-items.ts';
import { MINUTE_MS, minutesAfter } from '../../domain/dates.ts';
import { isOneOf } from '../../domain/input.ts';

type SlaState = 'CLOSED' | 'ESCALATED' | 'RESPONSE_OVERDUE' | 'RESOLUTION_OVERDUE' | 'ON_TRACK';

type SlaFacts = Pick<WorkItemRow, 'status' | 'response_due_at' | 'due_at' | 'first_claimed_at' | 'escalation_level'>;

/** Minutes allowed for the first response and for the resolution. */
const SLA_POLICY: Record<WorkPriority, { response: number; resolution: number }> = {
  P0: { response: 15, resolution: 120 },
  P1: { response: 60, resolution: 480 },
  P2: { response: 240, resolution: 1440 },
  P3: { response: 480, resolution: 2880 },
};

const TERMINAL_STATUSES = ['COMPLETED', 'CANCELLED'] as const;

export const UNFINISHED_SQL = "status NOT IN ('COMPLETED', 'CANCELLED')";

/** `slaView`'s `overdue` as a condition. Both placeholders take the current time. */
export const OVERDUE_SQL = `${UNFINISHED_SQL}
  AND ((status = 'OPEN' AND first_claimed_at IS NULL AND response_due_at < ?) OR due_at < ?)`;

export const MOST_URGENT_FIRST_SQL = `${rankSql('priority', ['P0', 'P1', 'P2'])},
  COALESCE(due_at, '9999-12-31T23:59:59.999Z'), updated_at DESC`;

export const isTerminal = (status: WorkStatus): boolean => isOneOf(TERMINAL_STATUSES, status);

const slaPolicy = (priority: WorkPriority) => SLA_POLICY[priority] ?? SLA_POLICY.P2;

/** Both deadlines of an item whose clock starts at `start`. */
export function slaDeadlines(priority: WorkPriority, start: string) {
  const { response, resolution } = slaPolicy(priority);
  return { response_due_at: minutesAfter(start, response), due_at: minutesAfter(start, resolution) };
}

/** What every reopening resets, whoever reopens. */
export function reopenedState(priority: WorkPriority, now: string) {
  return {
    status: 'OPEN',
    assignee: '',
    ...slaDeadlines(priority, now),
    first_claimed_at: null,
    escalation_level: 0,
    escalated_at: null,
    completed_at: null,
    updated_at: now,
  } as const;
}

/** The deadlines that still bind: the first response counts only until someone has claimed the item once. */
function runningDeadlines(item: SlaFacts) {
  if (isTerminal(item.status)) return { response: null, resolution: null };
  const awaitsResponse = item.status === 'OPEN' && !item.first_claimed_at;
  return { response: awaitsResponse ? item.response_due_at : null, resolution: item.due_at };
}

function slaState(item: SlaFacts, responseOverdue: boolean, resolutionOverdue: boolean): SlaState {
  if (isTerminal(item.status)) return 'CLOSED';
  if (item.escalation_level > 0) return 'ESCALATED';
  if (responseOverdue) return 'RESPONSE_OVERDUE';
  return resolutionOverdue ? 'RESOLUTION_OVERDUE' : 'ON_TRACK';
}

/** Where an item stands against its service level, for the queue, the shift checklists and the handover sheets. */
export function slaView(item: SlaFacts, now: string) {
  const { response, resolution } = runningDeadlines(item);
  const hasPassed = (deadline: string | null) => (deadline ? deadline < now : false);
  const responseOverdue = hasPassed(response);
  const resolutionOverdue = hasPassed(resolution);
  const [nearest] = [response, resolution].filter(Boolean).sort();
  return {
    response_overdue: responseOverdue,
    resolution_overdue: resolutionOverdue,
    overdue: responseOverdue || resolutionOverdue,
    sla_state: slaState(item, responseOverdue, resolutionOverdue),
    sla_remaining_minutes: nearest ? Math.ceil((Date.parse(nearest) - Date.parse(now)) / MINUTE_MS) : null,
  };
}
