/*
 * Holds the service's data in memory as plain lists of rows, along with the helpers that number
 * rows and tell the time. The row types add what the service needs internally, such as owners and
 * hashes, to the types shared with the pages. Lookups hand out the stored objects themselves, so
 * assigning to a row changes the store. New rows are pushed at the end, and readers that want the
 * newest first reverse a copy, so a list must keep its order.
 */
import type { OrganizationRole, ProviderApplication } from '#quelm/lib/applications.ts';
import type { CatalogDecisionRecord } from '#quelm/lib/catalog-review.ts';
import type { ConsumerTask } from '#quelm/lib/consumer-intent.ts';
import type { ConsumerProfile } from '#quelm/lib/consumer-profile.ts';
import type { WebhookCredential } from '#quelm/lib/developer.ts';
import type { ProductEvidence } from '#quelm/lib/evidence.ts';
import type { PublishedMapping } from '#quelm/lib/mappings.ts';
import type { OperatorIdentity, PlatformRole } from '#quelm/lib/operators.ts';
import type { OpportunityBrief } from '#quelm/lib/opportunities.ts';
import type { OrganizationAuditEntry, ProductionRequest } from '#quelm/lib/organization.ts';
import type { ProviderStageDecisionRecord } from '#quelm/lib/platform-overview.ts';
import type { OperatorAuditEntry } from '#quelm/lib/platform-team.ts';
import type { ProviderProduct } from '#quelm/lib/products.ts';
import type { SelectionReceipt } from '#quelm/lib/receipts.ts';
import type { ReceivedEvent, SandboxConnection, ShadowLedgerEntry } from '#quelm/lib/webhooks.ts';
import type { PlatformContext } from '../context.ts';

export interface OperatorRow extends OperatorIdentity {
  id: string;
  userId: string;
  status: 'active' | 'inactive';
  lastSeenAt?: string;
  createdAt: string;
}

export interface ApplicationRow extends ProviderApplication {
  /** Acts as the owner until the application's organisation has members. */
  createdByUserId: string;
  createdAt: string;
}

export interface MemberRow {
  id: string;
  applicationId: string;
  userId: string;
  displayName: string;
  email: string;
  role: OrganizationRole;
  createdAt: string;
}

/**
 * Serves both operator and organization invitations, which differ in their roles. The row has a
 * place for the token's hash but not for the token itself.
 */
export interface InvitationRow<Role> {
  id: string;
  email: string;
  role: Role;
  status: 'pending' | 'accepted' | 'revoked';
  expiresAt: string;
  tokenHash: string;
}

/** A record that belongs to one provider application. */
export type Owned<Row> = Row & { applicationId: string };

/**
 * The hash is what an incoming secret can be compared with, after the same hashing.
 */
type ConnectionRow = Owned<SandboxConnection> & { tokenHash: string };
type CredentialRow = Owned<WebhookCredential> & { keyHash: string };

/** One application's records of a list, newest first. */
export const ownedBy = <Row extends Owned<object>>(rows: Row[], applicationId: string) =>
  rows.filter((row) => row.applicationId === applicationId).reverse();

/**
 * handoffUrl is the full address. The ranking takes it out of its answers and shows the host name
 * alone.
 */
export interface ProductRow extends ProviderProduct {
  applicationId: string;
  handoffUrl: string;
}

export interface EvidenceRow extends ProductEvidence {
  applicationId: string;
  /**
   * Absent until there has been a review; proofPassportOf puts empty text in its place.
   */
  reviewedAt?: string;
}

/**
 * Refers to the target product by id in place of an embedded copy, so a reader finds the product's
 * present state. Null means that the brief has no target.
 */
export interface BriefRow extends Omit<OpportunityBrief, 'targetProduct' | 'implementationProduct'> {
  applicationId: string;
  targetProductId: string | null;
}

/**
 * The embedded product summary has no id, so the handoff uses productId to find the live product
 * again.
 */
export interface ReceiptRow extends SelectionReceipt {
  productId: string;
}

export interface ConsumerRow {
  userId: string;
  profile: ConsumerProfile;
  tasks: ConsumerTask[];
  receipts: ReceiptRow[];
}

/** Everything that the stand-in card service remembers, oldest first in each list. */
export class CardStore {
  consumers: ConsumerRow[] = [];
  products: ProductRow[] = [];
  evidence: EvidenceRow[] = [];
  catalogDecisions: CatalogDecisionRecord[] = [];
  briefs: BriefRow[] = [];
  operators: OperatorRow[] = [];
  applications: ApplicationRow[] = [];
  members: MemberRow[] = [];
  operatorInvitations: InvitationRow<PlatformRole>[] = [];
  operatorAudit: OperatorAuditEntry[] = [];
  stageDecisions: ProviderStageDecisionRecord[] = [];
  memberInvitations: Owned<InvitationRow<OrganizationRole>>[] = [];
  productionRequests: Owned<ProductionRequest>[] = [];
  organizationAudit: Owned<OrganizationAuditEntry>[] = [];
  mappings: Owned<PublishedMapping>[] = [];
  connections: ConnectionRow[] = [];
  credentials: CredentialRow[] = [];
  webhookEvents: Owned<ReceivedEvent>[] = [];
  shadowLedger: Owned<ShadowLedgerEntry>[] = [];

  /**
   * The last number given out for each prefix. Numbers are not derived from the length of a list,
   * so deleting a receipt does not free its id for reuse.
   */
  private readonly serials = new Map<string, number>();

  /**
   * The platform supplies the clock and the settings. Both time methods read that clock, so expiry
   * times are written and judged by the same one.
   */
  constructor(readonly platform: PlatformContext) {}

  /** "PRD-0001", "PRD-0002" and so on, counted by prefix. */
  nextId(prefix: string): string {
    const serial = (this.serials.get(prefix) ?? 0) + 1;
    this.serials.set(prefix, serial);
    // Padding sets a minimum width and does not cut: number 7 gives 0007, and number 10000 keeps
    // its five digits. Sorting ids as text therefore fails from there on.
    return `${prefix}-${String(serial).padStart(4, '0')}`;
  }

  /** Now, or so many milliseconds from now, as ISO text. */
  time(later = 0): string {
    return new Date(this.platform.now() + later).toISOString();
  }

  hasPassed(time: string): boolean {
    // The exact moment of expiry already counts as passed. Text that is not a time parses to NaN,
    // and the comparison is then false.
    return Date.parse(time) <= this.platform.now();
  }
}
