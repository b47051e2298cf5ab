/** The records of the one document that every view is drawn from, as the backend types them. */

import type { TeamAnswers } from '../../backend/api/answers.ts';

type Bootstrap = TeamAnswers['GET /api/team/bootstrap'];

type Lacking<Whole, Part extends keyof Whole> = Omit<Whole, Part> & Partial<Pick<Whole, Part>>;

type Recommendation = Bootstrap['diagnostics']['recommendations'][number];

export type Diagnostics = Omit<Bootstrap['diagnostics'], 'recommendations'> & { recommendations: Recommendation[] };

/** The console works without the scorecard and the payout centre. */
type Figures = Lacking<Omit<Bootstrap, 'diagnostics'>, 'operating_metrics' | 'dividend_center'>;

export type Workspace = Figures & { diagnostics: Diagnostics };

export type ServedWorkspace = Lacking<Figures, 'viewer' | 'scope' | 'scope_options' | 'access_audit'> & {
  diagnostics: Lacking<Diagnostics, 'recommendations' | 'branches'>;
};

export type Member = Workspace['members'][number];
export type Followup = Workspace['followups'][number];
export type Activity = Workspace['activities'][number];
export type TrendRow = Workspace['performance']['trends'][number];
export type FundAccount = Workspace['funds'][number];
export type FundObservation = Workspace['fund_observations'][number];
export type Scorecard = Bootstrap['operating_metrics'];
export type OperatingMetric = Scorecard['metrics'][number];
export type ActionTask = Workspace['actions'][number];
export type Goal = Workspace['goals'][number];
export type BranchTarget = Workspace['goal_forecast']['branch_targets'][number];
export type Announcement = Workspace['announcements'][number];
export type RiskAlert = Workspace['alerts'][number];

/** The payout centre of a month that has a scheme. */
export type DividendCenter = Exclude<Bootstrap['dividend_center'], { scheme: null }>;
export type DividendScheme = DividendCenter['scheme'];
export type DividendPlan = DividendScheme['plan_config'];
export type PayoutMember = DividendCenter['compensation']['members'][number];
export type PayoutRule = DividendCenter['compensation']['rule_library'][number];
export type SchemePreview = TeamAnswers['POST /api/team/dividend-scheme/preview']['preview'];
export type Simulation = TeamAnswers['POST /api/team/dividend-calculator']['simulation'];

/** Fills in what a document may leave out: the network's head stands for viewer and scope, and a list is empty. */
export function completeWorkspace(served: ServedWorkspace): Workspace {
  const { me, viewer, scope, scope_options, access_audit, diagnostics } = served;
  return {
    ...served,
    viewer: viewer ?? me,
    scope: scope ?? me,
    scope_options: scope_options ?? [],
    access_audit: access_audit ?? [],
    diagnostics: { recommendations: [], branches: [], ...diagnostics },
  };
}
