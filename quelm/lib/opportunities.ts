/*
 * Describes the workspace in which a provider works through briefs drawn from demand signals. The
 * workspace brings the viewer's role, the products and the briefs together, and each brief may
 * point to a product it targets and to one that implements it. BriefStatus is the state a brief is
 * in, BriefAction what can be asked of it.
 */
import type { OrganizationRole } from './applications.ts';
import type { ProviderProduct } from './products.ts';

export type SignalType = 'scenario' | 'region' | 'wallet' | 'priority';
export type BriefStatus = 'draft' | 'in_review' | 'ready' | 'implementing' | 'implemented' | 'archived';
export type BriefAction =
  'submit' | 'approve' | 'start_implementation' | 'cancel_implementation' | 'reopen' | 'archive';

/** The service's proposal for a move in a provider's catalogue, made from one anonymous demand signal. */
export interface OpportunityBrief {
  id: string;
  opportunityCode: string;
  status: BriefStatus;
  signalType: SignalType;
  signalKey: string;
  signalLabel: string;
  signalCount: number;
  signalShare: number;
  proposal: { title: string; objective: string; actions: string[]; productEffect: string; proofNeeded: string[] };
  targetProduct: ProviderProduct | null;
  implementationProductId: string | null;
  implementationProduct: Pick<ProviderProduct, 'productCode'> | null;
  createdByEmail: string;
  evidence: { capturedAt: string };
}

export interface OpportunityWorkspace {
  actorRole: OrganizationRole;
  products: ProviderProduct[];
  briefs: OpportunityBrief[];
  boundary: string;
}

/**
 * The share is printed as a percentage without scaling: a count of 12 with a share of 30 gives
 * "12人 · 30%".
 */
export const signalSizeOf = (brief: OpportunityBrief) => `${brief.signalCount}人 · ${brief.signalShare}%`;
