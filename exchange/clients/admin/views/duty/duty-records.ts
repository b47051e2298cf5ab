/*
 * Supplies the duty screens with record types derived from the admin API answers, plus the wording
 * that goes with them. The two status tables pair each status with a label and a tone. dutyTrail
 * turns the events of either detail record into trail entries, using action names its caller
 * passes in.
 */
import { type Labels, labelOf } from '../../../shared/labels.ts';
import type { Status } from '../../../shared/pieces.ts';
import type { Answer } from '../../frame/api.ts';
import type { TrailEntry } from '../tasks/trail.ts';

export type Schedule = Answer<'GET /api/admin/shift-schedules'>[number];
export type ScheduleDetail = Answer<'GET /api/admin/shift-schedules/:scheduleNo'>;
export type Handover = Answer<'GET /api/admin/shift-handovers'>[number];
export type HandoverDetail = Answer<'GET /api/admin/shift-handovers/:handoverNo'>;

/**
 * Keyed by the API's own status union, so a status added there fails type checking until it has a
 * row here.
 */
export const SHIFT_SCHEDULE_STATUS: Record<Schedule['status'], Status> = {
  PLANNED: ['计划中', 'pending'],
  ACTIVE: ['值班中', 'success'],
  HANDOVER: ['待交接', 'denied'],
  COMPLETED: ['已完成', 'done'],
  CANCELLED: ['已取消', 'done'],
};

export const HANDOVER_STATUS: Record<Handover['status'], Status> = {
  OPEN: ['待接班', 'pending'],
  ACCEPTED: ['已接班', 'success'],
  CANCELLED: ['已取消', 'done'],
};

export const scheduleStatusName = (status: Schedule['status']): string => SHIFT_SCHEDULE_STATUS[status][0];

export function dutyTrail({ events }: ScheduleDetail | HandoverDetail, actionNames: Labels): TrailEntry[] {
  return events.map(({ action, actor, created_at, note }) => ({
    title: `${labelOf(actionNames, action)} · ${actor}`,
    time: created_at,
    note,
  }));
}
