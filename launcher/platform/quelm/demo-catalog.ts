/*
 * Supplies fixed sample data: three card products wrapped with their brand and market, and four
 * groups of people who saved the same sentence. The two tables are joined by product name alone,
 * so a group's `chose`, such as 'Nimbus Flex', has to equal the `name` of a product here. The
 * Bangkok group has no `chose`, and none of the three products supports TH.
 */
import type { Contract } from './products.ts';

/**
 * `market` is text to be read, while `product.supportedRegions` holds codes, and the two need not
 * agree: Atlas Pay names Japan and Singapore, but its product also lists HK.
 */
interface DemoProvider {
  brand: string;
  market: string;
  product: Contract;
}

/**
 * Fields ending in `Minor` count hundredths of the settlement currency, and those ending in `Bps`
 * hundredths of a percent. Harbor's issue fee of 1990 is thus 19.90 EUR, and Atlas's markup of 25
 * is the 0.25% quoted in its `primaryAdvantage`.
 */
export const DEMO_PROVIDERS: DemoProvider[] = [
  {
    brand: 'Atlas Pay',
    market: '日本、新加坡',
    product: {
      name: 'Atlas Travel',
      network: 'Visa',
      cardType: 'hybrid',
      settlementCurrency: 'USD',
      supportedRegions: ['JP', 'SG', 'HK'],
      fundingAssets: ['USDT', 'USDC'],
      wallets: ['Apple Pay', 'Google Pay'],
      scenarios: ['travel'],
      primaryAdvantage: '日本酒店与线下消费，汇率加价只有0.25%',
      limitation: '不适合酒店押金预授权，退款通常需要7天。',
      issueFeeMinor: 0,
      monthlyFeeMinor: 0,
      fxMarkupBps: 25,
      transactionFeeBps: 30,
      atmFeeMinor: 200,
      monthlySpendLimitMinor: 1_000_000,
      handoffUrl: 'https://atlas.example/apply',
    },
  },
  {
    brand: 'Nimbus',
    market: '美国、欧洲',
    product: {
      name: 'Nimbus Flex',
      network: 'Mastercard',
      cardType: 'virtual',
      settlementCurrency: 'USD',
      supportedRegions: ['US', 'EU', 'JP'],
      fundingAssets: ['USDC', 'USD'],
      wallets: ['Apple Pay'],
      scenarios: ['subscription', 'travel'],
      primaryAdvantage: '每个订阅一张虚拟卡，可以随时停止续费',
      limitation: '只有虚拟卡，不能在ATM取现，月限额较低。',
      issueFeeMinor: 200,
      monthlyFeeMinor: 100,
      fxMarkupBps: 100,
      transactionFeeBps: 0,
      atmFeeMinor: 0,
      monthlySpendLimitMinor: 500_000,
      handoffUrl: 'https://nimbus.example/start',
    },
  },
  {
    brand: 'Harbor',
    market: '欧洲、英国',
    product: {
      name: 'Harbor Shield',
      network: 'Visa',
      cardType: 'physical',
      settlementCurrency: 'EUR',
      supportedRegions: ['EU', 'GB', 'US'],
      fundingAssets: ['USDT', 'BTC', 'ETH'],
      wallets: ['Google Pay'],
      scenarios: ['shopping', 'travel'],
      primaryAdvantage: '跨境购物提供争议处理与未收货保障',
      limitation: '实体卡寄送约需10天，开卡费不予退还。',
      issueFeeMinor: 1990,
      monthlyFeeMinor: 0,
      fxMarkupBps: 150,
      transactionFeeBps: 0,
      atmFeeMinor: 250,
      monthlySpendLimitMinor: 2_000_000,
      handoffUrl: 'https://harbor.example/card',
    },
  },
];

/** Groups of consumers who saved the same sentence. The last is too small for providers to see. */
export const DEMO_DEMAND = [
  { people: 8, sentence: '去东京旅行，用Apple Pay，少手续费', chose: 'Atlas Travel', handedOff: 6 },
  { people: 6, sentence: '续订AI工具，担心重复扣款', chose: 'Nimbus Flex', handedOff: 2 },
  { people: 7, sentence: '去曼谷旅行，用Google Pay，少手续费' },
  { people: 3, sentence: '在欧洲购物，在意售后', chose: 'Harbor Shield', handedOff: 1 },
];
