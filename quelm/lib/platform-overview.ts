/*
 * Describes what the platform console receives in one answer: the operator, the network's figures,
 * the pilot's readiness, an entry for each provider and the record of stage decisions.
 * PlatformOverview is the root that holds the other shapes. A decision record names its provider
 * by applicationId only, so showing the two together means matching it against the application of
 * a provider entry.
 */
import type { ApplicationStage, ProviderApplication } from './applications.ts';
import type { OperatorIdentity } from './operators.ts';
import type { SandboxConnection } from './webhooks.ts';

export interface PilotCheck {
  key: string;
  label: string;
  passed: boolean;
  /** The address where the check is dealt with. */
  action: string;
}

export interface PilotMetrics {
  registeredUsers: number;
  activeTasks: number;
  selectionReceipts: number;
  handedOffReceipts: number;
  proofReadyProducts: number;
  productionReadyProviders: number;
}

export interface PilotReadiness {
  status: 'connected_ready' | 'listing_ready' | 'action_required';
  readyForConnectedPilot: boolean;
  readyForListingPilot: boolean;
  dataBoundary: string;
  listingChecks: PilotCheck[];
  /**
   * Both the object and each figure in it may be missing, so a reader needs a fallback for every
   * number it shows.
   */
  metrics?: Partial<PilotMetrics>;
  nextAction?: { label: string; action: string } | null;
}

export interface ProviderControlEntry {
  application: ProviderApplication;
  healthStatus: 'critical' | 'ready' | 'action_required';
  organization: { name: string } | null;
  memberCount: number;
  launchScore: number;
  connection: SandboxConnection | null;
  /**
   * Carries just the two figures of a published mapping, not its field and event maps; null stands
   * for no mapping.
   */
  mapping: { version: number; mappingCoverage: number } | null;
  activeKeys: number;
  failedEvents: number;
  recentEventCount: number;
  checklist: { key: string; label: string; passed: boolean }[];
  /**
   * May be absent as well as null, so test for both before treating it as a stage.
   */
  nextStatus?: ApplicationStage | null;
  canAdvance: boolean;
  nextBlockers: string[];
}

export interface ProviderStageDecisionRecord {
  id: string;
  applicationId: string;
  fromStatus: ApplicationStage;
  toStatus: ApplicationStage;
  note: string;
  operatorEmail: string;
  createdAt: string;
}

export interface NetworkMetrics {
  total: number;
  reviewing: number;
  connected: number;
  productionReady: number;
  needsAttention: number;
}

export interface PlatformOverview {
  operator: OperatorIdentity;
  metrics?: Partial<NetworkMetrics>;
  dataBoundary: { excludes: string[] };
  pilot: PilotReadiness;
  providers: ProviderControlEntry[];
  reviews: ProviderStageDecisionRecord[];
}
