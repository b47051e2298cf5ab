/*
 * Picks at most three products for a wish and explains each pick with a fee, a score and its
 * evidence. Candidates come from liveProducts, fits drops the unsuitable ones, and projectedFee
 * orders the rest. Both the catalog route and wishOf produce the same Wish shape, so a typed query
 * and a stored contract can be ranked alike.
 */
import type { Hono } from 'hono';
import type { CatalogProduct } from '#quelm/lib/catalog.ts';
import type { SelectionContract } from '#quelm/lib/intent.ts';
import { applicationById } from './access.ts';
import { answer, readChoice } from './answers.ts';
import { liveProducts, proofPassportOf } from './proofs.ts';
import type { CardStore, ProductRow } from './store.ts';
import { SCENARIOS } from './vocabulary.ts';

const POSITIONS = ['首选', '备选', '也可考虑'];
const USUAL_SPEND_MINOR = 100_000;
const RANKING_BOUNDARY = '排序只使用公开费率与已核验能力，不含推广权重。';

interface Wish {
  scenario: string;
  region?: string | null;
  wallet?: string | null;
  budgetMinor?: number;
}

export function wishOf({ scenario, region, requestedWallet, budget }: SelectionContract): Wish {
  // A budget in a currency other than USD is dropped and not converted, so it neither filters
  // products nor sets the spend. A budget of 12.5 USD becomes 1250.
  const budgetMinor = budget?.currency === 'USD' ? Math.round(budget.amount * 100) : undefined;
  return { scenario, region, wallet: requestedWallet, budgetMinor };
}

/**
 * A missing or empty region or wallet does not filter. Without a budget the default of 0 is
 * compared with the monthly limit, so the usual spend that rank assumes for fees does not exclude
 * a product with a low limit.
 */
function fits(product: ProductRow, { scenario, region, wallet, budgetMinor = 0 }: Wish): boolean {
  return (
    product.scenarios.includes(scenario) &&
    (!region || product.supportedRegions.includes(region)) &&
    (!wallet || product.wallets.includes(wallet)) &&
    budgetMinor <= product.monthlySpendLimitMinor
  );
}

/**
 * The cost of the first month. Spending 100000 at 150 + 50 basis points costs 2000, and an issue
 * fee of 500 and a monthly fee of 100 make 2600. The ATM fee is left out.
 */
function projectedFee(product: ProductRow, spendMinor: number): number {
  const charged = (spendMinor * (product.fxMarkupBps + product.transactionFeeBps)) / 10_000;
  return product.issueFeeMinor + product.monthlyFeeMinor + Math.round(charged);
}

/** The three cheapest live products that fit. */
export function rank(store: CardStore, wish: Wish): (CatalogProduct & { score: number })[] {
  const spend = wish.budgetMinor || USUAL_SPEND_MINOR;
  return liveProducts(store)
    .filter((product) => fits(product, wish))
    .sort((first, second) => projectedFee(first, spend) - projectedFee(second, spend))
    .slice(0, POSITIONS.length)
    .map((product, place) => {
      const { applicationId, handoffUrl, ...facts } = product;
      const projectedFeeMinor = projectedFee(product, spend);
      // The score falls 5 points for each percent of the spend that goes to fees: 2600 on 100000
      // is 2.6%, so 87. From 8% upwards it stays at 60, and such products are still ordered by
      // their fee.
      const score = Math.max(60, Math.round(100 - (projectedFeeMinor / spend) * 500));
      return {
        ...facts,
        provider: applicationById(store, applicationId).brand,
        position: POSITIONS[place] ?? '',
        score,
        match: `${score}%`,
        handoffHost: new URL(handoffUrl).hostname,
        proofPassport: proofPassportOf(store, product),
        projectedFeeMinor,
      };
    });
}

export function rankingRoutes(api: Hono, store: CardStore): void {
  api.get('/card-catalog', (c) => {
    const { region, wallet, budgetMinor } = c.req.query();
    const scenario = readChoice(c.req.query('scenario'), '场景', SCENARIOS);
    // Number gives NaN for missing or unreadable text, and both NaN and 0 turn into undefined
    // here, so the usual spend applies.
    const products = rank(store, { scenario, region, wallet, budgetMinor: Number(budgetMinor) || undefined });
    return answer(c, { scenario, products }, { rankingBoundary: RANKING_BOUNDARY });
  });
}
