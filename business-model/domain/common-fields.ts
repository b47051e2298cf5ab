// Fields that many records and request bodies have alike.

/** The two ids that nearly every body begins with. */
export interface Scope {
  tenantId: string;
  projectId: string;
}

/** ISO-8601 UTC times. */
export interface PeriodBounds {
  periodStart: string;
  periodEnd: string;
}

export interface Evidence {
  evidenceRefs: string[];
}

export type ReviewStage = 'FINANCE' | 'COMPLIANCE';

export type ReviewDecision = 'APPROVED' | 'REJECTED';

export interface Review {
  stage: ReviewStage;
  decision: ReviewDecision;
  comment: string;
}
