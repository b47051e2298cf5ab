/** The exchange's rules over plain records. It shares no code with the backend, which it is there to check. */

import { type Approval, type Balance, type Books, type Holding, holdingKey, type Order, type Side } from './books.ts';

/**
 * In hundredths of a yuan, so 30,000 yuan; a deposit of exactly this much still passes.
 */
const LARGEST_DEPOSIT = 3_000_000;

/**
 * A status without an entry is final, and an approved pickup can no longer be revoked.
 */
const PICKUP_STEPS: Record<string, string[]> = {
  PENDING: ['APPROVED', 'REJECTED', 'REVOKED'],
  APPROVED: ['COMPLETED', 'REJECTED'],
};

/** Its message is the code with which the backend must refuse. */
class Refusal extends Error {}

/**
 * Throws in the middle of a change, so whatever the method altered before stays altered. Only the
 * copy made in predict makes that harmless.
 */
function need(condition: unknown, code: string): asserts condition {
  if (!condition) throw new Refusal(code);
}

/**
 * A plain Error and not a Refusal, so predict rethrows it: a wrong place or account breaks the run
 * instead of passing for an expected refusal.
 */
function known<Item>(item: Item | undefined): Item {
  if (item === undefined) throw new Error('The model has no such record');
  return item;
}

/** 0.3 per cent, and at least one yuan. */
const feeOn = (notional: number) => Math.max(100, Math.floor((notional * 3 + 500) / 1000));

/**
 * Keeps the sum of free and frozen, and checks nothing: callers must first make sure that enough
 * is free.
 */
function freeze(balance: Balance, amount: number): void {
  balance.free -= amount;
  balance.frozen += amount;
}

const release = (balance: Balance, amount: number) => freeze(balance, -amount);

/**
 * The methods change the given books in place and may throw halfway. Run them through predict when
 * the old books must survive.
 */
export class Model {
  /** `today` is YYYYMMDD. */
  constructor(
    readonly books: Books,
    readonly today: string,
  ) {}

  get isClosed(): boolean {
    return this.books.closedDates.includes(this.today);
  }

  /** The books after the change, or the unchanged books and the refusal. This model stays as it is. */
  predict(change: (model: Model) => void): { books: Books; refusal?: string } {
    // The copy must be deep, because balances and orders are altered in place.
    const next = new Model(structuredClone(this.books), this.today);
    try {
      change(next);
      return { books: next.books };
    } catch (error) {
      if (!(error instanceof Refusal)) throw error;
      return { books: this.books, refusal: error.message };
    }
  }

  list(holding: Holding, side: Side, price: number, quantity: number): void {
    this.needTradable(holding.code, price);
    // Five at 10000 freeze 50000 and a fee of 150, so 50150. A sell order reserves no cash, only
    // its goods.
    const reserve = side === 'BUY' ? price * quantity + feeOn(price * quantity) : 0;
    if (side === 'BUY') {
      need(this.cash(holding.account).free >= reserve, 'INSUFFICIENT_FUNDS');
      freeze(this.cash(holding.account), reserve);
    } else {
      need(this.goods(holding).free >= quantity, 'INSUFFICIENT_POSITION');
      freeze(this.goods(holding), quantity);
    }
    // Orders are appended and never removed, so an index that fill or cancel takes stays valid.
    this.books.orders.push({ ...holding, side, price, remaining: quantity, reserve });
  }

  fill(taker: string, place: number, quantity: number): void {
    this.take(taker, known(this.books.orders[place]), quantity);
  }

  sweep({ account, code }: Holding, side: Side, quantity: number): void {
    // A buyer takes the cheapest offers first, a seller the dearest bids. The sort is stable, so
    // equal prices keep the order of listing.
    const direction = side === 'BUY' ? 1 : -1;
    const book = this.liveOrders({ code })
      .filter((order) => order.side !== side && order.account !== account)
      .sort((left, right) => direction * (left.price - right.price));
    let wanted = quantity;
    // All or nothing: the taker's own orders are left out of the sum, and too small a book refuses
    // before the first trade.
    need(book.reduce((listed, order) => listed + order.remaining, 0) >= wanted, 'INSUFFICIENT_BOOK_AMOUNT');
    for (const order of book) {
      const taken = Math.min(wanted, order.remaining);
      // Wanting 5 from orders of 3 and 4 takes 3, then 2. Later orders must be skipped, since even
      // a trade of nothing would cost the minimum fee.
      if (taken > 0) this.take(account, order, taken);
      wanted -= taken;
    }
  }

  cancel(place: number): void {
    const order = known(this.books.orders[place]);
    need(order.remaining > 0, 'ENTRUST_INACTIVE');
    this.withdraw(order);
  }

  cancelAll(account: string): void {
    // The list is a fresh array, so emptying orders during the loop is harmless; with no live
    // order nothing happens and nothing is refused.
    for (const order of this.liveOrders({ account })) this.withdraw(order);
  }

  /**
   * A negative change is a withdrawal. It can use only free cash, never what orders have frozen.
   */
  transfer(account: string, change: number): void {
    need(change <= LARGEST_DEPOSIT, 'DEPOSIT_LIMIT_EXCEEDED');
    need(this.cash(account).free + change >= 0, 'INSUFFICIENT_WITHDRAWABLE_FUNDS');
    this.cash(account).free += change;
    this.books.transfers.push({ account, change });
  }

  /** The exchange pays the refund and keeps the goods; the seller is not touched. */
  returnPurchase(place: number): void {
    const trade = known(this.books.trades[place]);
    // A second return succeeds without effect, so it is neither refunded twice nor refused.
    if (trade.returned) return;
    const goods = this.goods({ account: trade.buyer, code: trade.code });
    need(goods.free >= trade.quantity, 'INSUFFICIENT_RETURN_POSITION');
    const notional = trade.price * trade.quantity;
    goods.free -= trade.quantity;
    // The fee of the purchase is not given back and another is taken: a notional of 50000 cost
    // 50150 and returns 49850.
    this.cash(trade.buyer).free += notional - feeOn(notional);
    trade.returned = 1;
  }

  applyForPickup(holding: Holding, quantity: number): void {
    need(this.goods(holding).free >= quantity, 'INSUFFICIENT_PICKUP_POSITION');
    freeze(this.goods(holding), quantity);
    this.books.pickups.push({ ...holding, quantity, status: 'PENDING' });
  }

  movePickup(place: number, status: string): void {
    const pickup = known(this.books.pickups[place]);
    // Must precede the check of steps, which would refuse a repeated status.
    if (pickup.status === status) return;
    need(PICKUP_STEPS[pickup.status]?.includes(status), 'INVALID_PICKUP_TRANSITION');
    // Completed goods leave the books for good, approved ones stay frozen, and a rejection or
    // revocation frees them.
    if (status === 'COMPLETED') this.goods(pickup).frozen -= pickup.quantity;
    else if (status !== 'APPROVED') release(this.goods(pickup), pickup.quantity);
    pickup.status = status;
  }

  requestApproval(action: string, payload: Approval['payload']): void {
    this.books.approvals.push({ action, payload, status: 'PENDING' });
  }

  decide(place: number, status: 'APPROVED' | 'REJECTED'): void {
    need(this.approval(place).status === 'PENDING', 'APPROVAL_ALREADY_DECIDED');
    this.approval(place).status = status;
  }

  /** Runs an approved request's action, and leaves the request's own status alone. */
  perform(place: number): void {
    // The status is not looked at here, so the caller has to call decide first.
    const { action, payload } = this.approval(place);
    const { fundAccount: account = '', stockCode: code = '' } = payload;
    // The payload gives yuan, the books hold hundredths. Both setters replace the free amount and
    // do not add to it.
    if (action === 'ACCOUNT_UPSERT') this.setCash(account, Number(payload.balance) * 100);
    else if (action === 'POSITION_SET') this.setGoods({ account, code }, Number(payload.amount));
    else this.closeDay(payload.businessDate);
  }

  approval(place: number): Approval {
    return known(this.books.approvals[place]);
  }

  private setCash(account: string, amount: number): void {
    need(this.liveOrders({ account, side: 'BUY' }).length === 0, 'ACTIVE_BUY_ENTRUST_EXISTS');
    this.cash(account).free = amount;
  }

  private setGoods(holding: Holding, quantity: number): void {
    // Live sell orders are ruled out first, so goods still frozen after that are put down to a
    // pickup.
    need(this.liveOrders({ ...holding, side: 'SELL' }).length === 0, 'ACTIVE_SELL_ENTRUST_EXISTS');
    need(this.goods(holding).frozen === 0, 'ACTIVE_PICKUP_EXISTS');
    this.goods(holding).free = quantity;
  }

  private closeDay(date: string | undefined): void {
    need(date === this.today, 'SETTLEMENT_DATE_MISMATCH');
    need(!this.isClosed, 'BUSINESS_DAY_ALREADY_CLOSED');
    // Orders are withdrawn while the day is still open in the books; the last price then becomes
    // the centre of the next price range.
    for (const order of this.liveOrders({})) this.withdraw(order);
    for (const prices of Object.values(this.books.prices)) prices.close = prices.last;
    this.books.closedDates.push(date);
  }

  private needTradable(code: string, price: number): void {
    const { close } = known(this.books.prices[code]);
    need(!this.isClosed, 'BUSINESS_DAY_CLOSED');
    // Three per cent either way, limits included, in whole numbers: from a close of 10000 a price
    // of 10300 passes and 10301 does not.
    need(Math.abs(price - close) * 100 <= close * 3, 'PRICE_OUT_OF_RANGE');
  }

  /** What the buyer pays the seller gets, less a fee from each. */
  private take(taker: string, order: Order, quantity: number): void {
    const { code, price } = order;
    this.needTradable(code, price);
    need(order.remaining > 0, 'ENTRUST_INACTIVE');
    need(order.account !== taker, 'SELF_TRADE');
    need(quantity <= order.remaining, 'OVERFILL');
    const [buyer, seller] = order.side === 'BUY' ? [order.account, taker] : [taker, order.account];
    const notional = price * quantity;
    const fee = feeOn(notional);

    // Each partial fill pays its own minimum fee, so the reserve can run short. Ten at 1000
    // reserve 10100; nine single fills draw 1100 each, and the tenth finds 200 and takes 900 from
    // free cash.
    const drawn = Math.min(order.reserve, notional + fee);
    order.reserve -= drawn;
    release(this.cash(buyer), drawn);
    // Frozen goods and cash must be released before the two checks below, which look only at what
    // is free.
    if (order.side === 'SELL') release(this.goods(order), quantity);
    const sold = this.goods({ account: seller, code });
    need(this.cash(buyer).free >= notional + fee, 'INSUFFICIENT_FUNDS');
    need(sold.free >= quantity, 'INSUFFICIENT_POSITION');

    this.cash(buyer).free -= notional + fee;
    this.cash(seller).free += notional - fee;
    sold.free -= quantity;
    this.goods({ account: buyer, code }).free += quantity;
    order.remaining -= quantity;
    // Rounding can leave a rest in the reserve: two at 50150 reserve 100601, but two single fills
    // use 100600. Withdrawing frees the last 1.
    if (order.remaining === 0) this.withdraw(order);
    // Only the last price moves; the range stays tied to the close until the day ends.
    known(this.books.prices[code]).last = price;
    this.books.trades.push({ buyer, seller, code, price, quantity, returned: 0 });
  }

  /**
   * Frees what the order still holds and zeroes it, which makes it inactive without moving the
   * others.
   */
  private withdraw(order: Order): void {
    if (order.side === 'BUY') release(this.cash(order.account), order.reserve);
    else release(this.goods(order), order.remaining);
    order.remaining = 0;
    order.reserve = 0;
  }

  /**
   * Matches every field given, so an empty pattern finds all live orders.
   */
  private liveOrders(like: Partial<Order>): Order[] {
    const isLike = (order: Order) => Object.entries(like).every(([name, value]) => Reflect.get(order, name) === value);
    return this.books.orders.filter((order) => order.remaining > 0 && isLike(order));
  }

  private cash(account: string): Balance {
    return known(this.books.cash[account]);
  }

  /**
   * Gives the stored record itself, so changes to it land in the books.
   */
  private goods(holding: Holding): Balance {
    return known(this.books.goods[holdingKey(holding)]);
  }
}
