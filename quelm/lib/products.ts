/*
 * Describes a card product in layers, from its fees through its public facts to the provider's own
 * record with status and revision, and adds display labels for scenarios and card types.
 */
import type { Labels } from './labels.ts';

export type ProductStatus = 'draft' | 'submitted' | 'published' | 'paused';

/**
 * Amounts are whole numbers of minor units and rates are basis points, so a markup of 150 means
 * 1.5%.
 */
export interface FeeSheet {
  issueFeeMinor: number;
  monthlyFeeMinor: number;
  fxMarkupBps: number;
  transactionFeeBps: number;
  atmFeeMinor: number;
  monthlySpendLimitMinor: number;
}

/** The public facts of a card product. */
export interface ProductContract extends FeeSheet {
  name: string;
  network: string;
  cardType: string;
  settlementCurrency: string;
  supportedRegions: string[];
  fundingAssets: string[];
  wallets: string[];
  scenarios: string[];
  primaryAdvantage: string;
  limitation: string;
  handoffUrl: string | null;
}

export interface ProviderProduct extends ProductContract {
  id: string;
  productCode: string;
  status: ProductStatus;
  /** Set on a revision: the product that it replaces once it is published. */
  supersedesProductId: string | null;
  revisionNumber: number;
  revisionReason: string | null;
}

/**
 * Typed as an open table, so a scenario without an entry still compiles; labelOf supplies the
 * fallback for such a code.
 */
export const productScenarios: Labels = { travel: '旅行', subscription: '订阅', shopping: '跨境购物' };

/**
 * Revision 2 of a product coded "ABC" reads "ABC · V2".
 */
export const versionOf = (product: ProviderProduct) => `${product.productCode} · V${product.revisionNumber}`;

export const cardTypeLabels: Labels = { virtual: '虚拟卡', physical: '实体卡', hybrid: '虚拟 + 实体' };
