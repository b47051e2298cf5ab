import { periodOf } from '../calendar.ts';
import type { TeamContext } from '../context.ts';
import { DEFAULT_ROOT_ID, findScope } from '../scope.ts';
import { compensationCenterView, emptyCompensationCenter } from './compensation-center.ts';
import { dividendCenterView, emptyDividendCenter } from './dividend-center.ts';
import { readCommissionMonth } from './month.ts';
import { type Payout, payoutInForce } from './payout.ts';

function payoutOfScope(team: TeamContext, scopeId: string, period: string): Payout | undefined {
  const scope = findScope(team, scopeId);
  return scope && payoutInForce(readCommissionMonth(team, scope, period));
}

/** The ladder's allocation of a scope and month. Like every commission figure it is an estimate: no money moves. */
export function dividendCenter(team: TeamContext, scopeId = DEFAULT_ROOT_ID, period = periodOf()) {
  const payout = payoutOfScope(team, scopeId, period);
  return payout ? dividendCenterView(payout) : emptyDividendCenter(period);
}

/** The recommended payout of a scope and month: the ladder with the bonuses that fit under the cap. */
export function compensationCenter(team: TeamContext, scopeId = DEFAULT_ROOT_ID, period = periodOf()) {
  const payout = payoutOfScope(team, scopeId, period);
  return payout ? compensationCenterView(payout) : emptyCompensationCenter();
}
