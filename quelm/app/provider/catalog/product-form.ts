/*
 * Holds the rules between the typed product form, the stored product and the contract that is
 * sent. A brief enters through prefill, which starts from the product to revise or from the form
 * in hand; edits then stay text until readinessOf reaches 100 and formToContract converts them.
 * The functions keep no state. formToContract does no checking of its own, so it relies on
 * readiness having been tested first.
 */
import { mobileWallets } from '../../../lib/applications.ts';
import { readDecimal, toHundredths } from '../../../lib/format.ts';
import type { OpportunityBrief } from '../../../lib/opportunities.ts';
import { type ProductContract, type ProviderProduct, productScenarios } from '../../../lib/products.ts';

const LOWEST_MONTHLY_LIMIT = 100;
const REGION_CODE = /^[A-Z]{2}$/i;
/**
 * Takes a dotted host ending in letters and an optional path. A port, a user name, a query or a
 * fragment makes it fail.
 */
const HANDOFF_ADDRESS = /^https:\/\/[a-z\d.-]+\.[a-z]{2,}(\/[^?#]*)?$/i;

/** Amounts and rates are held as the text that was typed. */
export const emptyProductForm = {
  name: '',
  network: '',
  cardType: '',
  settlementCurrency: '',
  regions: '',
  fundingAssets: [] as string[],
  wallets: [] as string[],
  scenarios: [] as string[],
  primaryAdvantage: '',
  limitation: '',
  issueFee: '',
  monthlyFee: '',
  fxMarkup: '',
  transactionFee: '',
  atmFee: '',
  monthlyLimit: '',
  handoffUrl: '',
};

export type ProductForm = typeof emptyProductForm;

/**
 * Blank parts are dropped: ' jp ,, Singapore' gives jp and Singapore.
 */
const regionsIn = (text: string) =>
  text
    .split(',')
    .map((part) => part.trim())
    .filter(Boolean);

const fromHundredths = (stored: number) => String(stored / 100);

/** The facts that the form and the contract hold alike. */
function sharedFacts(source: ProductForm | ProviderProduct) {
  const { name, network, cardType, settlementCurrency, fundingAssets, wallets, scenarios } = source;
  return {
    name,
    network,
    cardType,
    settlementCurrency,
    fundingAssets,
    wallets,
    scenarios,
    primaryAdvantage: source.primaryAdvantage,
    limitation: source.limitation,
    handoffUrl: source.handoffUrl ?? '',
  };
}

function productToForm(product: ProviderProduct): ProductForm {
  return {
    ...sharedFacts(product),
    regions: product.supportedRegions.join(', '),
    issueFee: fromHundredths(product.issueFeeMinor),
    monthlyFee: fromHundredths(product.monthlyFeeMinor),
    fxMarkup: fromHundredths(product.fxMarkupBps),
    transactionFee: fromHundredths(product.transactionFeeBps),
    atmFee: fromHundredths(product.atmFeeMinor),
    monthlyLimit: fromHundredths(product.monthlySpendLimitMinor),
  };
}

export function formToContract(form: ProductForm): ProductContract {
  return {
    ...sharedFacts(form),
    supportedRegions: regionsIn(form.regions).map((region) => region.toUpperCase()),
    issueFeeMinor: toHundredths(form.issueFee),
    monthlyFeeMinor: toHundredths(form.monthlyFee),
    fxMarkupBps: toHundredths(form.fxMarkup),
    transactionFeeBps: toHundredths(form.transactionFee),
    atmFeeMinor: toHundredths(form.atmFee),
    monthlySpendLimitMinor: toHundredths(form.monthlyLimit),
  };
}

/** A number whose hundredths overflow would be sent as null. */
const isSendable = (text: string, lowest: number) => readDecimal(text) >= lowest && Number.isFinite(toHundredths(text));

/**
 * Each entry weighs the same, and the five fees count as one. Wallets have no entry, so an empty
 * list does not lower readiness. One two-letter region is enough: 'jp, Singapore' passes.
 */
function productReadinessChecks(form: ProductForm, factsConfirmed: boolean): boolean[] {
  const fees = [form.issueFee, form.monthlyFee, form.fxMarkup, form.transactionFee, form.atmFee];
  return [
    form.name.trim().length >= 2,
    form.primaryAdvantage.trim().length >= 10,
    form.limitation.trim().length >= 10,
    regionsIn(form.regions).some((region) => REGION_CODE.test(region)),
    form.fundingAssets.length > 0,
    form.scenarios.length > 0,
    isSendable(form.monthlyLimit, LOWEST_MONTHLY_LIMIT),
    form.network !== '',
    form.cardType !== '',
    form.settlementCurrency !== '',
    fees.every((fee) => fee !== '' && isSendable(fee, 0)),
    HANDOFF_ADDRESS.test(form.handoffUrl.trim()),
    factsConfirmed,
  ];
}

/** In percent. Only a contract at 100 can be saved. */
export function readinessOf(form: ProductForm, factsConfirmed: boolean): number {
  const checks = productReadinessChecks(form, factsConfirmed);
  // With thirteen checks, one failure gives 92, so rounding cannot reach 100 while a check fails.
  return Math.round((checks.filter(Boolean).length * 100) / checks.length);
}

/** The product that a brief's draft would replace: only one that has been online can be revised. */
export function revisionTargetOf(brief: OpportunityBrief | undefined): ProviderProduct | undefined {
  const target = brief?.targetProduct;
  return target?.status === 'published' || target?.status === 'paused' ? target : undefined;
}

/**
 * A signal sets at most one field. Object.hasOwn keeps inherited names such as toString from
 * counting as scenarios. An unlisted scenario or wallet, an unspecified region or a priority
 * signal adds nothing.
 */
function signalFacts({ signalType, signalKey }: OpportunityBrief): Partial<ProductForm> {
  if (signalType === 'scenario' && Object.hasOwn(productScenarios, signalKey)) return { scenarios: [signalKey] };
  if (signalType === 'region' && signalKey !== 'unspecified') return { regions: signalKey.toUpperCase() };
  if (signalType === 'wallet' && mobileWallets.includes(signalKey)) return { wallets: [signalKey] };
  return {};
}

export function prefill(form: ProductForm, brief: OpportunityBrief): ProductForm {
  const target = revisionTargetOf(brief);
  // The signal is spread last, so it replaces the field instead of adding to it: a target with
  // regions JP and SG and the region signal th starts with TH. Without a target, the other fields
  // keep what was typed.
  return { ...(target ? productToForm(target) : form), ...signalFacts(brief) };
}
