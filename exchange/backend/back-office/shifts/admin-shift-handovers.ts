/*
 * Gives the back office one object for shift handovers, which holds the database and passes the
 * caller to each function. The reads go straight to the view functions. The writes run a command
 * first and then read the detail for the same user, so the answer shows the stored state after the
 * change.
 */
import type { Input } from '../../domain/context.ts';
import type { DatabaseSync } from '../../system/node-services/database.ts';
import type { AdminCaller } from '../caller.ts';
import { acceptHandover, type CreateHandoverInput, cancelHandover, createHandover } from './handover-commands.ts';
import { type HandoverListInput, handoverDetail, handoverReceivers, listHandovers } from './handover-views.ts';

/** The sheets that pass duty from one administrator of a role to the next. Every write answers the sheet's detail. */
export class AdminShiftHandovers {
  private readonly db: DatabaseSync;

  constructor(db: DatabaseSync) {
    this.db = db;
  }

  receivers(role: unknown, user: AdminCaller) {
    return handoverReceivers(this.db, role, user);
  }

  list(input: HandoverListInput, user: AdminCaller) {
    return listHandovers(this.db, input, user);
  }

  detail(handoverNo: unknown, user: AdminCaller) {
    return handoverDetail(this.db, handoverNo, user);
  }

  create(input: CreateHandoverInput, user: AdminCaller) {
    // The command runs first and its result is the number that the detail is read by. If it
    // throws, no detail is read.
    return this.detail(createHandover(this.db, input, user), user);
  }

  accept(handoverNo: unknown, input: Input<'note'>, user: AdminCaller) {
    acceptHandover(this.db, handoverNo, input, user);
    return this.detail(handoverNo, user);
  }

  cancel(handoverNo: unknown, input: Input<'reason'>, user: AdminCaller) {
    cancelHandover(this.db, handoverNo, input, user);
    return this.detail(handoverNo, user);
  }
}
