/*
 * Turns an interpreted intent into the catalogue's query, and the catalogue's answer into cards
 * ready for display. `toProductCards` keeps the order of the products it receives and does no
 * ranking of its own. It formats amounts in minor units and rates in basis points, and adds a
 * reason and a few strengths through the two private helpers. Nothing here sends a request or
 * keeps state.
 */
import { formatRate, formatUsd, initialOf } from './format.ts';
import { type InterpretedIntent, presetOf } from './intent.ts';
import type { FeeSheet } from './products.ts';

/** A product may be chosen only with one public proof of each kind. */
export const REQUIRED_PROOFS = 3;

export interface ProofPassportEntry {
  evidenceId: string;
  label: string;
  title: string;
  statement: string;
  sourceHost: string;
  publicUrl: string;
  reviewedAt: string;
}

export interface CatalogProduct extends FeeSheet {
  id: string;
  productCode: string;
  name: string;
  provider: string;
  position: string;
  match: string | number;
  primaryAdvantage: string;
  limitation: string;
  network: string;
  cardType: string;
  settlementCurrency: string;
  fundingAssets: string[];
  wallets: string[];
  supportedRegions: string[];
  handoffHost: string | null;
  proofPassport: ProofPassportEntry[];
  /**
   * In minor units: 1250 is shown as "$12.5".
   */
  projectedFeeMinor: number;
}

export interface LiveCatalog {
  scenario: string;
  products: CatalogProduct[];
}

/**
 * Derived from the builder's result, so a field added to the cards below appears here by itself.
 */
export type ProductCard = ReturnType<typeof toProductCards>[number];

const productAccentColors = ['#5067e8', '#171b24', '#1f9b83'];

/** The catalogue's query parameters, in the order they are sent. */
export function catalogQuery(scenario: string, intent?: InterpretedIntent): Record<string, string> {
  // The scenario is sent in every case; an empty or missing region, wallet or priority leaves its
  // parameter out.
  const query: Record<string, string> = { scenario };
  if (intent?.region) query.region = intent.region;
  if (intent?.requestedWallet) query.wallet = intent.requestedWallet;
  if (intent?.primaryPriority) query.priority = intent.primaryPriority;
  // A budget in another currency is left out, not converted. Rounding is needed because 19.99 *
  // 100 falls just under 1999 in floating point, and the parameter is to be a whole number.
  if (intent?.budget?.currency === 'USD') query.budgetMinor = String(Math.round(intent.budget.amount * 100));
  return query;
}

function reasonFor(scenario: string, intent: InterpretedIntent | undefined, rankingBoundary: string): string {
  if (!intent) return `根据${presetOf(scenario).label}所需的公开费率、地区覆盖与钱包支持计算，不包含推广权重。`;
  const wallet = intent.requestedWallet ? `与${intent.requestedWallet}` : '';
  // Names only the first priority, and nothing in its place when the list is empty. The reason is
  // the same on every card, since it depends on the intent and not on the product.
  return `已应用${intent.regionLabel || '不限地区'}、${intent.priorityLabels[0] ?? ''}${wallet}。${rankingBoundary}`;
}

function strengthsOf({ network, fundingAssets, wallets, supportedRegions }: CatalogProduct): string[] {
  const firstTwo = (list: string[]) => list.slice(0, 2).join('/');
  // The regions stand in only when the product lists no wallet. An empty list joins to an empty
  // string, which the filter drops, so there may be fewer than three strengths.
  return [network, firstTwo(fundingAssets), wallets[0] ?? firstTwo(supportedRegions)].filter(Boolean);
}

export function toProductCards(
  catalog: LiveCatalog,
  scenario: string,
  intent: InterpretedIntent | undefined,
  rankingBoundary: string,
) {
  // The accent follows the place in the list, so with three colours the fourth card repeats the
  // first. `cost`, `saving` and `success` hold the values for `metricLabels` in that order:
  // projected fee, monthly limit, settlement currency.
  return catalog.products.map((product, place) => ({
    id: product.id,
    name: product.name,
    productCode: product.productCode,
    position: product.position,
    match: product.match,
    cardType: product.cardType,
    handoffHost: product.handoffHost,
    proofPassport: product.proofPassport,
    providerName: product.provider,
    monogram: initialOf(product.name),
    accent: productAccentColors[place % productAccentColors.length],
    headline: product.primaryAdvantage,
    reason: reasonFor(scenario, intent, rankingBoundary),
    cost: formatUsd(product.projectedFeeMinor),
    saving: formatUsd(product.monthlySpendLimitMinor),
    success: product.settlementCurrency,
    metricLabels: ['预计附加费', '月消费限额', '结算币种'] as const,
    proof: `${product.proofPassport.length}/3公开来源已核验`,
    strength: strengthsOf(product),
    boundary: product.limitation,
    fees: {
      issue: formatUsd(product.issueFeeMinor),
      monthly: formatUsd(product.monthlyFeeMinor),
      fx: formatRate(product.fxMarkupBps),
      transaction: formatRate(product.transactionFeeBps),
      atm: formatUsd(product.atmFeeMinor),
    },
  }));
}
