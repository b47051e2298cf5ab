/*
 * Keeps the stop switch of a rollout authorization as a growing list of events. The current state
 * is never stored on the authorization: it is read from the last event, and both the guard for
 * execution work and the next change start from it.
 */
import type { NewRolloutControlEvent } from '#business-model/api/operations/rollout.ts';
import type { ControlAction, ControlState } from '#business-model/domain/rollouts.ts';
import { ensure } from '../../refusal.ts';
import { within } from '../frame/figures.ts';
import type { ProjectCall, Unscoped } from '../frame/routes.ts';
import type { ProjectRecords } from '../frame/store.ts';
import { type Authorization, authorizations, controlEvents } from './tables.ts';

/**
 * An action absent from a state's row is refused. STOPPED has an empty row, so nothing leads out
 * of it.
 */
const transitions: Record<ControlState, Partial<Record<ControlAction, ControlState>>> = {
  ARMED: { PAUSE: 'PAUSED', STOP: 'STOPPED' },
  PAUSED: { RESUME: 'ARMED', STOP: 'STOPPED' },
  STOPPED: {},
};

/**
 * Relies on the events coming back oldest first. With no event yet the state is ARMED.
 */
function controlState(records: ProjectRecords, authorizationId: string): ControlState {
  return records.where(controlEvents, { authorizationId }).at(-1)?.resultingState ?? 'ARMED';
}

/** Refuses while the rollout is paused or stopped. */
export function armedAuthorization(records: ProjectRecords, id: string): Authorization {
  ensure(controlState(records, id) === 'ARMED', '灰度授权已暂停或终止');
  return records.find(authorizations, id);
}

export function checkWindow({ store }: ProjectRecords, { startsAt, endsAt }: Authorization): void {
  ensure(within({ periodStart: startsAt, periodEnd: endsAt }, store.now()), '当前不在授权时间窗内');
}

export function changeControl({ records, id }: ProjectCall, body: Unscoped<NewRolloutControlEvent>) {
  const authorization = records.find(authorizations, id);
  const resultingState = transitions[controlState(records, id)][body.action];
  ensure(resultingState, '当前停机状态不允许该操作');
  // Only resuming needs an open window; pausing and stopping work at any time.
  if (body.action === 'RESUME') checkWindow(records, authorization);
  return records.add(controlEvents, { ...body, authorizationId: id, resultingState });
}
