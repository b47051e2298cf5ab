/*
 * Builds the funds table of a scope, joining a member's balances and recent flows with the state
 * of the observations kept on that member. fundRows totals the scope once, indexes the
 * observations by member and then maps the sorted members to rows, while observationFields
 * condenses one member's observations into a few fields.
 */
import { descending, indexBy, pick, sorted } from '../../../shared/lists.ts';
import { money, sumOf } from '../../domain/money.ts';
import { moneyTexts, percentage } from '../figures.ts';
import type { FundObservationRecord } from '../records/observations.ts';
import type { Scope } from '../scope.ts';
import type { Volumes } from '../volumes.ts';
import { totalBalance, urgencyOf } from './profiles.ts';

type ObservationState = 'OVERDUE' | 'DUE_TODAY' | 'WATCHING' | 'RESOLVED' | 'NONE';

/**
 * An observation still being watched decides the state, whatever has been resolved before: one
 * RESOLVED and one overdue WATCHING record give OVERDUE.
 */
function observationFields(observations: FundObservationRecord[]) {
  const watching = observations.filter(({ status }) => status === 'WATCHING');
  // Takes the first in the order given and does not sort, so the order in which the observations
  // arrive decides which review date is shown.
  const [next] = watching;
  const stateUnwatched = observations.some(({ status }) => status === 'RESOLVED') ? 'RESOLVED' : 'NONE';
  const state: ObservationState = next ? (urgencyOf(next) ?? 'WATCHING') : stateUnwatched;
  return {
    observation_count: observations.length,
    active_observation_count: watching.length,
    observation_state: state,
    next_review_at: next?.review_at ?? null,
  };
}

/** One row for each member's funds, the largest balance first. */
export function fundRows(scope: Scope, recent: Volumes, observations: FundObservationRecord[]) {
  // Summed over the whole scope before mapping, as the common base of scope_balance_share.
  const scopeFunds = sumOf(scope.members, totalBalance);
  const observationsOf = indexBy(observations, (observation) => observation.member_id);
  // Sorting uses the numeric balances, before money formats them for the row.
  return sorted(scope.members, descending(totalBalance)).map((member) => {
    // These are the member's own flows, not those of the branch below, so rows do not count the
    // same money twice.
    const { inflow, outflow } = recent.own(member);
    return {
      ...pick(member, 'member_id', 'member_name', 'member_role', 'fund_account', 'region', 'city'),
      total_balance: money(totalBalance(member)),
      ...moneyTexts(pick(member, 'available_balance', 'frozen_balance')),
      frozen_rate: percentage(member.frozen_balance, totalBalance(member)),
      ...moneyTexts(pick(member, 'cumulative_inflow', 'cumulative_outflow', 'pending_settlement')),
      inflow_30d: money(inflow),
      outflow_30d: money(outflow),
      net_flow_30d: money(inflow - outflow),
      scope_balance_share: percentage(totalBalance(member), scopeFunds),
      ...observationFields(observationsOf(member.member_id)),
      ...pick(member, 'risk_level', 'member_status'),
    };
  });
}
