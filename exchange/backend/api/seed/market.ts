/*
 * Builds the demo market from fixed tables: accounts, instruments, opening positions, then orders
 * and trades. The functions have to run in that order, because positions name accounts and
 * instruments, and the sellers offer pieces from their positions. The place of an instrument in
 * its table decides the size of its orders and whether it has trades.
 */
import { fromMinorUnits } from '../../domain/money.ts';
import type { ExchangeService } from '../../exchange-service.ts';

export const MEMBER = 'DEMO1001';
/**
 * These name the two ends of INSTRUMENTS and have to be kept in step with it when the list is
 * reordered.
 */
export const FIRST_INSTRUMENT = 'wuhu1';
export const LAST_INSTRUMENT = 'KVTC';

const ACCOUNTS = [
  { fundAccount: MEMBER, userName: '本地测试账户', balance: '1000000.00' },
  { fundAccount: 'DEMOSELL1', userName: '演示卖方一', balance: '10000.00' },
  { fundAccount: 'DEMOSELL2', userName: '演示卖方二', balance: '10000.00' },
  { fundAccount: 'DEMOBUY2', userName: '演示买方二', balance: '500000.00' },
];

/** Prices are whole yuan, so that two per cent either way is a whole number of fen. */
const INSTRUMENTS = [
  { stockCode: FIRST_INSTRUMENT, name: '华山五图', yuan: 100 },
  { stockCode: 'DDD', name: '长城', yuan: 88 },
  { stockCode: 'GGZXS', name: '鬼谷子下山', yuan: 128 },
  { stockCode: 'QMSHT', name: '清明上河图', yuan: 168 },
  { stockCode: 'FTSC', name: '富春山居图', yuan: 198 },
  { stockCode: 'LTX', name: '兰亭序', yuan: 258 },
  { stockCode: 'JDCQ', name: '景德镇青花瓷', yuan: 118 },
  { stockCode: 'SXYP', name: '生肖纪念邮票', yuan: 52 },
  { stockCode: 'SGCC', name: '三国主题收藏册', yuan: 78 },
  { stockCode: 'DHSB', name: '敦煌丝绸版画', yuan: 136 },
  { stockCode: 'YHCQ', name: '永乐青花瓷器', yuan: 218 },
  { stockCode: LAST_INSTRUMENT, name: '衡拍纪念册', yuan: 66 },
];

/**
 * Pieces of every instrument, not a total. DEMOBUY2 is missing because it only bids. DEMOSELL1
 * offers at most 70 pieces of an instrument, well within its 800.
 */
const HOLDINGS = { [MEMBER]: 200, DEMOSELL1: 800, DEMOSELL2: 800 };
const TRADED_INSTRUMENTS = 6;

/**
 * One yuan is 100 fen, so yuan times per cent is already the price in fen: 88 at 102 per cent is
 * 8976 fen, or 89.76 yuan. Nothing is divided, so nothing is rounded.
 */
const percentOf = (yuan: number, percent: number) => fromMinorUnits(yuan * percent);

export function seedAccounts(service: ExchangeService): void {
  for (const account of ACCOUNTS) service.createAccount(account);
}

export function seedInstruments(service: ExchangeService): void {
  for (const { stockCode, name, yuan } of INSTRUMENTS) {
    service.createInstrument({ stockCode, name, lastPrice: percentOf(yuan, 100) });
  }
}

export function seedPositions(service: ExchangeService): void {
  for (const [fundAccount, amount] of Object.entries(HOLDINGS)) {
    for (const { stockCode, yuan } of INSTRUMENTS) {
      service.setPosition({ fundAccount, stockCode, amount, costPrice: percentOf(yuan, 100) });
    }
  }
}

/** Three offers and a bid for every instrument; in the first few, the member has bought from two of the offers. */
export function seedOrdersAndFills(service: ExchangeService): void {
  for (const [index, { stockCode, yuan }] of INSTRUMENTS.entries()) {
    // Sellers pass otcProp 2 and the bidder passes 1. The result has the field names that delist
    // takes, so it can be spread into the purchases below.
    const list = (fundAccount: string, otcProp: 1 | 2, amount: number, percent: number) => {
      const price = percentOf(yuan, percent);
      const order = service.placeEntrust({ fundAccount, stockCode, otcProp, amount, price, skipMarketControl: true });
      return { entrustNo: order.entrust_no, levelPrice: price };
    };
    // The sizes vary with the index: at index 5 the three offers are 50, 50 and 25 pieces and the
    // bid is 25. The bid at 98 per cent stays below the lowest offer at 100.
    const bestOffer = list('DEMOSELL1', 2, 40 + 10 * (index % 4), 100);
    list('DEMOSELL2', 2, 30 + 10 * (index % 3), 100);
    const higherOffer = list('DEMOSELL2', 2, 25 + 5 * (index % 5), 102);
    list('DEMOBUY2', 1, 20 + 5 * (index % 4), 98);
    // The instruments from index 6 on keep their four orders untouched.
    if (index >= TRADED_INSTRUMENTS) continue;

    const purchase = { fundAccount: MEMBER, stockCode, entrustBs: 2, skipMarketControl: true, skipNotification: true };
    // The purchases name the offers to buy from and take 3 and 2 pieces, fewer than any offer
    // holds, so a part of each offer remains.
    service.delist({ ...purchase, ...bestOffer, amount: 3 });
    service.delist({ ...purchase, ...higherOffer, amount: 2 });
  }
}
