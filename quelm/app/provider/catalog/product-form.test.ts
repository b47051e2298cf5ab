/*
 * Pins the readiness percentage, the conversion to a contract and the prefill from a brief. One
 * complete form is the baseline: cases spread a single change over it, so a different result can
 * be put down to that change.
 */
import { expect, test } from 'vitest';
import type { OpportunityBrief } from '../../../lib/opportunities.ts';
import { emptyProductForm, formToContract, type ProductForm, prefill, readinessOf } from './product-form.ts';

const complete: ProductForm = {
  name: 'Atlas',
  network: 'Visa',
  cardType: 'virtual',
  settlementCurrency: 'USD',
  regions: ' jp ,, Singapore',
  fundingAssets: ['USDT'],
  wallets: [],
  scenarios: ['travel'],
  primaryAdvantage: '全部交易免手续费的旅行卡',
  limitation: '只有虚拟卡，不支持酒店押金',
  issueFee: '0',
  monthlyFee: '12.345',
  fxMarkup: '1.005',
  transactionFee: '.125',
  atmFee: ' 2 ',
  monthlyLimit: '1e2',
  handoffUrl: ' HTTPS://atlas.example/apply ',
};

// 12.345 becomes 1235 and .125 becomes 13, while 1.005 becomes 100 because 1.005 * 100 falls just
// below 100.5 in floating point. The handoff address keeps its outer spaces.
test('a complete form is ready, and is sent in hundredths with its texts as typed', () => {
  expect([readinessOf(emptyProductForm, false), readinessOf(complete, true)]).toEqual([0, 100]);
  expect(formToContract(complete)).toMatchObject({
    supportedRegions: ['JP', 'SINGAPORE'],
    monthlyFeeMinor: 1235,
    fxMarkupBps: 100,
    transactionFeeBps: 13,
    monthlySpendLimitMinor: 10_000,
    handoffUrl: complete.handoffUrl,
  });
});

test.each<Partial<ProductForm>>([
  { regions: 'Singapore' },
  { issueFee: '' },
  { issueFee: '-1' },
  { issueFee: '0x10' },
  { issueFee: '-0.001' },
  { issueFee: '1e999' },
  { fxMarkup: '1e307' },
  { monthlyLimit: 'Infinity' },
  { monthlyLimit: '1e999' },
  { monthlyLimit: '1e307' },
  { monthlyLimit: '99.999' },
  { handoffUrl: 'http://atlas.example' },
  { handoffUrl: 'https://atlas.example:8443/' },
  { handoffUrl: 'https://atlas.example/apply?from=x' },
])('%o fails one check', (change) => {
  // Twelve of thirteen checks pass, and 1200 / 13 rounds to 92. The row 99.999 must fail although
  // its hundredths would round to 10000, and -0.001 must fail although it would round to zero.
  expect(readinessOf({ ...complete, ...change }, true)).toBe(92);
});

test.each([
  ['region', 'th', { regions: 'TH' }],
  ['region', 'unspecified', {}],
  ['scenario', 'shopping', { scenarios: ['shopping'] }],
  ['scenario', 'gaming', {}],
  ['wallet', 'Google Pay', { wallets: ['Google Pay'] }],
  ['priority', 'fees', {}],
])('a %s signal "%s" for a product that was never online changes %o', (signalType, signalKey, change) => {
  // Submitted is neither published nor paused, so prefill keeps the form and lays just the signal
  // over it.
  const brief = { signalType, signalKey, targetProduct: { status: 'submitted' } } as OpportunityBrief;
  expect(prefill(complete, brief)).toEqual({ ...complete, ...change });
});
