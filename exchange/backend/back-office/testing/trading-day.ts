import { BUYER, createTestExchange, SELLER, STOCK } from '../../testing/exchange-fixture.ts';

/**
 * A day in full swing: the buyer has taken 4 of the seller's 10 at 105.00 (1.26 in fees each),
 * and bids for 2 more at 95.00, which holds 191.00.
 */
export function createTradingDay() {
  const fixture = createTestExchange();
  const { service } = fixture;
  const [buyer, seller] = [BUYER, SELLER].map((fundAccount) => ({ fundAccount, stockCode: STOCK }));
  const offer = service.placeEntrust({ ...seller, otcProp: 'SELL', amount: 10, price: '105' });
  const trade = service.delist({ ...buyer, entrustBs: 'BUY', entrustNo: offer.entrust_no, amount: 4 });
  const bid = service.placeEntrust({ ...buyer, otcProp: 'BUY', amount: 2, price: '95' });
  return { ...fixture, orderNos: [offer.entrust_no, bid.entrust_no], businessNo: trade.business_no };
}
