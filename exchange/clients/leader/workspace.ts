/** The records of the one document that every view is drawn from, as the backend types them. */

import type { TeamAnswers } from '#exchange/backend/api/answers.ts';

export type Workspace = TeamAnswers['GET /api/team/bootstrap'];

export type Member = Workspace['members'][number];
export type Followup = Workspace['followups'][number];
export type Activity = Workspace['activities'][number];
export type TrendRow = Workspace['performance']['trends'][number];
export type FundAccount = Workspace['funds'][number];
export type FundObservation = Workspace['fund_observations'][number];
export type Scorecard = Workspace['operating_metrics'];
export type OperatingMetric = Scorecard['metrics'][number];
export type Diagnostics = Workspace['diagnostics'];
export type ActionTask = Workspace['actions'][number];
export type Goal = Workspace['goals'][number];
export type BranchTarget = Workspace['goal_forecast']['branch_targets'][number];
export type Announcement = Workspace['announcements'][number];
export type RiskAlert = Workspace['alerts'][number];

/** The payout centre of a month that has a scheme. */
export type DividendCenter = Exclude<Workspace['dividend_center'], { scheme: null }>;
export type DividendScheme = DividendCenter['scheme'];
export type DividendPlan = DividendScheme['plan_config'];
export type PayoutMember = DividendCenter['compensation']['members'][number];
export type PayoutRule = DividendCenter['compensation']['rule_library'][number];
export type SchemePreview = TeamAnswers['POST /api/team/dividend-scheme/preview']['preview'];
export type Simulation = TeamAnswers['POST /api/team/dividend-calculator']['simulation'];
