/*
 * Describes the demand report for a provider and picks its strongest signals into one short list.
 * The table of segment kinds drives both: its keys type the report's segments, and its order and
 * labels shape the list.
 */
import type { SignalType } from './opportunities.ts';

const SHORTLIST_LENGTH = 8;

/** A figure that the service withholds, as null, while too few people stand behind it. */
export type Protected = number | null;

export interface DemandSignal {
  key: string;
  label: string;
  count: number;
  /** In percent. */
  share: number;
}

interface ProductFunnel {
  productId: string;
  productCode: string;
  name: string;
  preparedUsers: number;
  /**
   * Null means withheld, not zero, so it must not be added up or shown as 0.
   */
  handedOffUsers: Protected;
  handoffRate: Protected;
}

export interface DemandReport {
  provider: { brand: string };
  privacy: { rule: string; suppressed: boolean };
  market: {
    activeDemandUsers: Protected;
    unlockedSegments: number;
    segments: Record<(typeof demandSegmentKinds)[number]['key'], DemandSignal[]>;
  };
  coverage: {
    productCount: number;
    publishedCount: number;
    matchedScenarioCount: Protected;
    opportunities: { key: string; label: string; count: number; covered: boolean }[];
  };
  funnel: { preparedUsers: Protected; handedOffUsers: Protected; handoffRate: Protected; products: ProductFunnel[] };
  generatedAt: string;
}

/**
 * `as const` keeps the keys as literals, from which the type of `segments` is built; a kind added
 * here must also come with the report.
 */
export const demandSegmentKinds = [
  { key: 'scenarios', label: 'SCENARIO', title: '用户要去哪里花', type: 'scenario', typeLabel: '场景' },
  { key: 'regions', label: 'REGION', title: '需求发生在哪里', type: 'region', typeLabel: '地区' },
  { key: 'wallets', label: 'WALLET', title: '用户想怎么支付', type: 'wallet', typeLabel: '钱包' },
  { key: 'priorities', label: 'PRIORITY', title: '用户最在意什么', type: 'priority', typeLabel: '偏好' },
] as const;

export interface ShortlistedSignal extends DemandSignal {
  type: SignalType;
  typeLabel: string;
}

/** The strongest signals of all kinds; equal counts keep the order of the kinds. */
export function signalShortlist(report: DemandReport): ShortlistedSignal[] {
  // Segments must hold an array for every kind, though it may be empty. Scenario counts 9 and 4
  // with a region count of 9 give scenario 9, region 9, scenario 4. `flatMap` builds a new array,
  // so sorting leaves the report as it was.
  return demandSegmentKinds
    .flatMap(({ key, type, typeLabel }) =>
      report.market.segments[key].map((signal) => ({ ...signal, type, typeLabel })),
    )
    .sort((first, second) => second.count - first.count)
    .slice(0, SHORTLIST_LENGTH);
}
