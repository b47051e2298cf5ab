import type { ViewKey } from './labels.ts';
import type { DividendCenter, Scorecard, Workspace } from './workspace.ts';

export type PerformanceMetric = 'turnover' | 'commission' | 'order_count';

/** The depth at which the network tree shows every level. */
export const FULL_DEPTH = 99;

interface ConsoleState {
  data: Workspace | null;
  /** Held here only: the account's stores outlive the run, and must never hold a secret. */
  sessionToken: string;
  /** The member at the head of the network on show. Empty asks for the leader's own. */
  scopeId: string;
  view: ViewKey;
  /** The statistics period, counted in trend rows. */
  days: number;
  metric: PerformanceMetric;
  riskFilter: string;
  riskStatusFilter: string;
  activityFilter: string;
  /** Whose drawer is open, for the commands that name only one of that member's records. */
  activeMemberId: string;
  activeFundMemberId: string;
  /** The number of the newest scheme preview. The answer to any other is dropped. */
  dividendPreviewSequence: number;
  dividendPreviewTimer?: ReturnType<typeof setTimeout>;
  networkDepth: number;
  zoom: number;
}

/** What each leader starts with. */
export const FIRST_CHOICES = {
  days: 30,
  metric: 'turnover',
  riskFilter: 'ALL',
  riskStatusFilter: 'ACTIVE',
  activityFilter: 'ALL',
  networkDepth: FULL_DEPTH,
  zoom: 1,
} satisfies Partial<ConsoleState>;

export const state: ConsoleState = {
  ...FIRST_CHOICES,
  data: null,
  sessionToken: '',
  scopeId: '',
  view: 'overview',
  activeMemberId: '',
  activeFundMemberId: '',
  dividendPreviewSequence: 0,
};

/** The loaded document. The controls that lead here are on show only while there is one. */
export function workspace(): Workspace {
  if (!state.data) throw new Error('No team workspace is loaded');
  return state.data;
}

/** The loaded scorecard, unless it holds no metrics. */
export function scorecard(): Scorecard | undefined {
  const card = workspace().operating_metrics;
  return card?.metrics.length ? card : undefined;
}

/** The loaded payout centre, unless the month has no scheme. */
export function dividendCenter(): DividendCenter | undefined {
  const center = workspace().dividend_center;
  return center?.scheme && center.compensation ? center : undefined;
}
