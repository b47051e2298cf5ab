import { asNumber } from '../../../shared/numbers.ts';
import type { ActivityDetail } from '../../answers.ts';
import { isRunning } from '../../kit/covers.ts';
import { instrumentName } from '../../lookups.ts';
import { state } from '../../state.ts';

export type Terms = ReturnType<typeof reservationTerms>;

/** Until its detail has been read, an activity is shown from its row in the list. */
function shownActivity(): Partial<ActivityDetail> {
  if (state.activityDetail.activity_id) return state.activityDetail;
  return state.activities.find((activity) => activity.activity_id === state.selectedActivityId) ?? {};
}

/** The activity on the page, and how the member may take part in it. */
export function reservationTerms() {
  const activity = shownActivity();
  const code = activity.stock_code ?? '';
  const { can_buy, directional, trade_num } = state.activityEligibility;
  return {
    activity,
    instrument: `${activity.stock_name || instrumentName(code)} · ${code}`,
    running: isRunning(activity),
    eligible: can_buy === '1',
    limit: Math.max(0, Math.floor(asNumber(trade_num))),
    admission: directional === '1' ? '定向资格' : '公开参与',
  };
}
