/*
 * Gives the back office one object for shift schedules, which keeps the database and the optional
 * work item service for its calls. Reads go to the view functions. Writes run their command and
 * then read the schedule again for the same user, so the answer carries the stored state.
 */
import type { DatabaseSync } from '../../system/node-services/database.ts';
import type { AdminCaller } from '../caller.ts';
import type { AdminWorkItems } from '../work-items/admin-work-items.ts';
import { type ChecklistInput, updateChecklist } from './checklist.ts';
import { type CreateScheduleInput, createSchedule } from './planning.ts';
import { listSchedules, type ScheduleListInput, scheduleDetail, shiftMembers } from './schedule-views.ts';
import { type TransitionInput, transitionSchedule } from './transitions.ts';

/** Who is on duty for a role and when. Every write answers the schedule's detail. */
export class AdminShiftSchedules {
  private readonly db: DatabaseSync;
  /**
   * Used only for checklist updates, where an issue needs it to open a task. All other methods
   * work without it.
   */
  private readonly workItems: AdminWorkItems | undefined;

  constructor(db: DatabaseSync, workItems?: AdminWorkItems) {
    this.db = db;
    this.workItems = workItems;
  }

  list(input: ScheduleListInput, user: AdminCaller) {
    return listSchedules(this.db, input, user);
  }

  members(role: unknown, user: AdminCaller) {
    return shiftMembers(this.db, role, user);
  }

  detail(scheduleNo: unknown, user: AdminCaller) {
    return scheduleDetail(this.db, scheduleNo, user);
  }

  create(input: CreateScheduleInput, user: AdminCaller) {
    return this.detail(createSchedule(this.db, input, user), user);
  }

  transition(scheduleNo: unknown, input: TransitionInput, user: AdminCaller) {
    transitionSchedule(this.db, scheduleNo, input, user);
    return this.detail(scheduleNo, user);
  }

  updateChecklist(scheduleNo: unknown, itemId: unknown, input: ChecklistInput, user: AdminCaller) {
    // Without `this`, the name means the imported function and not this method, so the call does
    // not recurse.
    updateChecklist({ db: this.db, workItems: this.workItems }, scheduleNo, itemId, input, user);
    return this.detail(scheduleNo, user);
  }
}
