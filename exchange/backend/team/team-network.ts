/*
 * Gathers the team operations from their modules and binds them to one context, so that callers
 * use them as methods without passing the context themselves. Creating a network prepares the
 * database in a fixed order: schema first, then the demo data and sign-in identities unless the
 * store is to stay independent. The context also holds the login attempts and the admin cache,
 * which live in memory and belong to one network.
 */
import { HOUR_MS } from '../domain/dates.ts';
import { type Bound, bindOperations } from '../domain/operations.ts';
import type { DatabaseSync } from '../system/node-services/database.ts';
import { seedAccessIdentities } from './access/identities.ts';
import { authenticate, authenticateSession, createSession, revokeSession } from './access/sessions.ts';
import {
  adminApplyNetworkAdjustment,
  adminNetworkChangeHistory,
  adminPreviewNetworkAdjustment,
} from './admin/adjustment.ts';
import { adminCenter, adminCenterPayload } from './admin/center.ts';
import { adminCenterCsv } from './admin/center-csv.ts';
import {
  adminPreviewDividendScheme,
  adminUpdateDividendScheme,
  adminUpdateMemberControl,
  adminUpdateRiskAlert,
} from './admin/controls.ts';
import { simulateDifferentialTransaction } from './commission/calculator.ts';
import { compensationCenter, dividendCenter } from './commission/centers.ts';
import { previewDividendScheme } from './commission/scheme-preview.ts';
import { dividendSchemeRecords, updateDividendScheme } from './commission/schemes.ts';
import type { TeamContext } from './context.ts';
import { openMonth, seedDemo } from './demo/seed.ts';
import { provisionIndependentTeam } from './provisioning.ts';
import { riskAlerts, updateRiskAlert } from './records/alerts.ts';
import { acknowledgeAnnouncement, announcementRecords, publishAnnouncement } from './records/announcements.ts';
import { createMemberFollowup, memberFollowups, updateMemberFollowup } from './records/followups.ts';
import { goalRecords, updateGoalTarget } from './records/goals.ts';
import { createMetricAction } from './records/metric-actions.ts';
import { createFundObservation, fundObservations, updateFundObservation } from './records/observations.ts';
import { actionTasks, updateActionTask } from './records/tasks.ts';
import { ensureSchema } from './schema/ensure-schema.ts';
import { canAccessScope, networkRoot, scopedMembers } from './scope.ts';
import { operatingScorecard } from './scorecard/scorecard.ts';
import { bootstrap } from './workspace/bootstrap.ts';
import {
  accountMember,
  mobileAcknowledgeAnnouncement,
  mobileUpdateActionTask,
  mobileUpdateGoal,
  mobileUpdateRiskAlert,
  mobileWorkspace,
} from './workspace/member-workspace.ts';

/**
 * The keys become the method names of the network, and its type is derived from this object. An
 * operation imported above but not listed here is out of reach for callers of the network.
 */
const operations = {
  // Access
  createSession,
  authenticateSession,
  revokeSession,
  authenticate,
  canAccessScope,
  networkRoot,
  scopedMembers,
  provisionIndependentTeam,
  // Commission
  openMonth,
  dividendSchemeRecords,
  updateDividendScheme,
  previewDividendScheme,
  dividendCenter,
  compensationCenter,
  simulateDifferentialTransaction,
  // The leader's workspace
  bootstrap,
  operatingScorecard,
  goalRecords,
  updateGoalTarget,
  actionTasks,
  createMetricAction,
  updateActionTask,
  announcementRecords,
  publishAnnouncement,
  acknowledgeAnnouncement,
  riskAlerts,
  updateRiskAlert,
  memberFollowups,
  createMemberFollowup,
  updateMemberFollowup,
  fundObservations,
  createFundObservation,
  updateFundObservation,
  // The member's workspace
  accountMember,
  mobileWorkspace,
  mobileUpdateRiskAlert,
  mobileUpdateActionTask,
  mobileUpdateGoal,
  mobileAcknowledgeAnnouncement,
  // Administration
  adminCenter,
  adminCenterPayload,
  adminCenterCsv,
  adminNetworkChangeHistory,
  adminPreviewNetworkAdjustment,
  adminApplyNetworkAdjustment,
  adminUpdateRiskAlert,
  adminPreviewDividendScheme,
  adminUpdateDividendScheme,
  adminUpdateMemberControl,
};

/** Every operation on the teams of the exchange's members, bound to one database. */
export type TeamNetwork = TeamContext & Bound<typeof operations>;

export interface TeamNetworkOptions {
  /** Off, the store stays empty until a team is provisioned. */
  seedDemo?: boolean;
  /** The root leader's key. */
  accessKey?: string;
  /** Whether the three demo branch leaders can sign in. */
  demoIdentities?: boolean;
  /**
   * Text is converted to a number. Missing, zero or non-numeric input means 8 hours, and anything
   * below 1 is raised to 1, so 0.5 gives 1.
   */
  sessionTtlHours?: number | string;
  /**
   * Missing, zero or non-numeric input means 5, and lower numbers are raised to 3: 2 gives 3,
   * while 10 stays 10.
   */
  loginMaxFailures?: number | string;
}

export function createTeamNetwork(db: DatabaseSync, options: TeamNetworkOptions = {}): TeamNetwork {
  // Only an explicit "seedDemo: false" makes a team independent; leaving the option out seeds the
  // demo. Both maps start empty, so a second network on the same database knows nothing of the
  // first one's login attempts.
  const team: TeamContext = {
    db,
    independent: options.seedDemo === false,
    sessionTtlMs: Math.max(1, Number(options.sessionTtlHours) || 8) * HOUR_MS,
    loginMaxFailures: Math.max(3, Number(options.loginMaxFailures) || 5),
    loginAttempts: new Map(),
    adminCenterCache: new Map(),
  };
  // Must come before the seeding, which needs the tables.
  ensureSchema(team);
  // An independent store gets no identities here either, so the access key and the demo identities
  // option have no effect on it.
  if (!team.independent) {
    seedDemo(team);
    seedAccessIdentities(team, options.accessKey, options.demoIdentities);
  }
  // The result is a new object. It shares the database and the maps with the bound context, but
  // assigning a field on it does not change the context the operations work with. An operation
  // named like a context field would replace that field here.
  return { ...team, ...bindOperations(team, operations) };
}
