import { MEMBER } from '../../requests.ts';
import type { Random } from '../random.ts';
import { ACCOUNTS, type Approval, type Books, CODES, type NumberedList } from './books.ts';
import type { Model } from './model.ts';

export interface Outcome {
  books: Books;
  refusal?: string | undefined;
}

interface Command {
  path: string;
  body?: object;
  /** Steps of a pickup or an approval take no key: their record's status keeps them from running twice. */
  takesKey: boolean;
  outcome(model: Model): Outcome;
  /** The states in which a command of several transactions may be left by a fault. */
  stages?(model: Model): Books[];
}

interface Scene {
  random: Random;
  model: Model;
  numberOf(list: NumberedList, place: number): string;
}

/** Draws nothing when there is no record to act on. */
type Draw = (scene: Scene) => Command | undefined;

type Request = Pick<Command, 'path' | 'body'>;
type Change = (model: Model) => void;

const SIDES = ['BUY', 'SELL'] as const;
/** The legacy pages number a listing's side and a taker's side in opposite ways. */
const LISTING_SIDE = { BUY: 1, SELL: 2 };
const TAKING_SIDE = { BUY: 2, SELL: 1 };

const yuan = (fen: number) => (fen / 100).toFixed(2);

const command = (takesKey: boolean) => (request: Request, change: Change) => ({
  ...request,
  takesKey,
  outcome: (model: Model) => model.predict(change),
});
const keyed = command(true);
const unkeyed = command(false);

/** The member uses their own endpoint. Every other account is served by the administrators' desk. */
const asAccount = (account: string, own: [string, object], desk: [string, object]): Request =>
  account === MEMBER
    ? { path: own[0], body: own[1] }
    : { path: `/api/admin/${desk[0]}`, body: { fundAccount: account, ...desk[1] } };

/** Mostly a record that suits the command; now and then any, to meet the refusals. */
function pickRecord<Item>(random: Random, records: Item[], suits: (record: Item) => boolean) {
  const entries = [...records.entries()];
  const candidates = random.chance(0.1) ? entries : entries.filter(([, record]) => suits(record));
  return random.pick(candidates) ?? ([undefined, undefined] as const);
}

const drawHolding = (random: Random) => ({ account: random.pick(ACCOUNTS), code: random.pick(CODES) });

/** Small quantities pay the minimum fee, and large ones are more than an account has. */
const drawQuantity = (random: Random) => random.between(1, random.pick([3, 40, 40, 400]));

const listing: Draw = ({ random, model }) => {
  const holding = drawHolding(random);
  const side = random.pick(SIDES);
  const close = model.books.prices[holding.code]?.close ?? 0;
  const price = close + random.between(-7, 7) * 31;
  const amount = drawQuantity(random);
  const otcProp = LISTING_SIDE[side];
  const request = asAccount(
    holding.account,
    ['/619003.htm', { otc_code: holding.code, entrust_amount: amount, entrust_price: yuan(price), otc_prop: otcProp }],
    ['entrusts', { stockCode: holding.code, amount, price: yuan(price), otcProp }],
  );
  return keyed(request, (next) => next.list(holding, side, price, amount));
};

const fill: Draw = ({ random, model, numberOf }) => {
  const [place, order] = pickRecord(random, model.books.orders, ({ remaining }) => remaining > 0);
  if (!order) return undefined;
  const others = ACCOUNTS.filter((account) => account !== order.account);
  const taker = (random.chance(0.95) && random.pick(others)) || order.account;
  const amount = Math.max(1, random.pick([1, order.remaining, random.between(1, order.remaining + 1)]));
  const entrustNo = numberOf('orders', place);
  const entrustBs = TAKING_SIDE[order.side === 'BUY' ? 'SELL' : 'BUY'];
  const request = asAccount(
    taker,
    ['/310971.htm', { stock_code: order.code, entrust_no: entrustNo, entrust_amount: amount, entrust_bs: entrustBs }],
    ['delist', { stockCode: order.code, entrustNo, amount, entrustBs }],
  );
  return keyed(request, (next) => next.fill(taker, place, amount));
};

const sweep: Draw = ({ random }) => {
  const [code, side, amount] = [random.pick(CODES), random.pick(SIDES), random.between(1, random.pick([10, 80]))];
  const body = { stock_code: code, entrust_bs: TAKING_SIDE[side], entrust_amount: amount };
  return keyed({ path: '/310973.htm', body }, (next) => next.sweep({ account: MEMBER, code }, side, amount));
};

const cancel: Draw = ({ random, model, numberOf }) => {
  const [place, order] = pickRecord(random, model.books.orders, ({ remaining }) => remaining > 0);
  if (!order) return undefined;
  const number = numberOf('orders', place);
  const request = asAccount(order.account, ['/619004.htm', { entrust_no: number }], [`entrusts/${number}/cancel`, {}]);
  return keyed(request, (next) => next.cancel(place));
};

const cancelAll: Draw = () => keyed({ path: '/api/mobile/entrusts/cancel-all' }, (next) => next.cancelAll(MEMBER));

const transfer: Draw = ({ random }) => {
  const account = random.pick(ACCOUNTS);
  const [direction, fen] = [random.pick(['IN', 'OUT']), random.between(1, 3_300_000)];
  const request = asAccount(
    account,
    ['/333000.htm', { transfer_direction: direction, occur_balance: yuan(fen) }],
    ['fund-transfers', { direction, amount: yuan(fen) }],
  );
  return keyed(request, (next) => next.transfer(account, direction === 'IN' ? fen : -fen));
};

const goodsReturn: Draw = ({ random, model, numberOf }) => {
  const [place, trade] = pickRecord(random, model.books.trades, ({ returned }) => !returned);
  if (!trade) return undefined;
  const buyId = numberOf('trades', place);
  const request = asAccount(trade.buyer, ['/331107.htm', { buy_id: buyId }], ['returns', { buyId }]);
  return keyed(request, (next) => next.returnPurchase(place));
};

const pickup: Draw = ({ random, model }) => {
  const [code, amount] = [random.pick(CODES), drawQuantity(random)];
  const body = {
    otc_code: code,
    occur_amount: amount,
    picking_type: 'SELF',
    picking_date: model.today,
    picking_address: '一号仓库',
    picking_name: '张三',
    phone_code: '13800000000',
    id_card: '110101199001011234',
  };
  return keyed({ path: '/619501.htm', body }, (next) => next.applyForPickup({ account: MEMBER, code }, amount));
};

const pickupStep: Draw = ({ random, model, numberOf }) => {
  const [place, picked] = pickRecord(random, model.books.pickups, ({ status }) => /PENDING|APPROVED/.test(status));
  // The first is the demo's own, which waits for its courier.
  if (!place) return undefined;
  const onwards = picked.status === 'PENDING' ? 'APPROVED' : 'COMPLETED';
  const status = random.pick([onwards, onwards, onwards, 'REJECTED', 'REVOKED']);
  const number = numberOf('pickups', place);
  const request =
    status === 'REVOKED'
      ? { path: '/api/mobile/pickups/cancel', body: { pickup_no: number } }
      : { path: `/api/admin/pickups/${number}/status`, body: { status } };
  return unkeyed(request, (next) => next.movePickup(place, status));
};

const approvalRequest: Draw = ({ random, model }) => {
  const { account: fundAccount, code: stockCode } = drawHolding(random);
  const [path, action, body] = random.pick<[string, string, Approval['payload']]>([
    ['accounts', 'ACCOUNT_UPSERT', { fundAccount, balance: String(random.between(0, 200_000)) }],
    ['positions', 'POSITION_SET', { fundAccount, stockCode, amount: random.between(0, 500) }],
    ['settlements/close', 'BUSINESS_DAY_CLOSE', { businessDate: model.today }],
  ]);
  return keyed({ path: `/api/admin/${path}`, body }, (next) => next.requestApproval(action, body));
};

const approvalDecision: Draw = ({ random, model, numberOf }) => {
  const [place] = pickRecord(random, model.books.approvals, ({ status }) => status === 'PENDING');
  if (place === undefined) return undefined;
  const [verb, status] = random.chance(0.85) ? (['approve', 'APPROVED'] as const) : (['reject', 'REJECTED'] as const);
  const path = `/api/admin/approvals/${numberOf('approvals', place)}/${verb}`;
  return unkeyed({ path }, (next) => next.decide(place, status));
};

/** Taking the request, running its action and noting the result are three transactions. */
const approvalExecution: Draw = ({ random, model, numberOf }) => {
  const [place] = pickRecord(random, model.books.approvals, ({ status }) => status === 'APPROVED');
  if (place === undefined) return undefined;
  const marked = (books: Books, status: string) => ({
    ...books,
    approvals: books.approvals.map((approval, index) => (index === place ? { ...approval, status } : approval)),
  });
  const isExecutable = (now: Model) => now.approval(place).status === 'APPROVED';
  const performed = (now: Model) => now.predict((next) => next.perform(place));
  return {
    path: `/api/admin/approvals/${numberOf('approvals', place)}/execute`,
    takesKey: false,
    outcome(now) {
      if (!isExecutable(now)) return { books: now.books, refusal: 'APPROVAL_NOT_EXECUTABLE' };
      const { books, refusal } = performed(now);
      return { books: marked(books, refusal ? 'FAILED' : 'EXECUTED'), refusal };
    },
    stages: (now) =>
      isExecutable(now)
        ? [marked(now.books, 'EXECUTING'), marked(now.books, 'FAILED'), marked(performed(now).books, 'EXECUTING')]
        : [],
  };
};

const KINDS: Record<string, [weight: number, draw: Draw]> = {
  listing: [24, listing],
  fill: [20, fill],
  sweep: [8, sweep],
  cancel: [6, cancel],
  cancelAll: [1, cancelAll],
  transfer: [8, transfer],
  goodsReturn: [5, goodsReturn],
  pickup: [4, pickup],
  pickupStep: [8, pickupStep],
  approvalRequest: [4, approvalRequest],
  approvalDecision: [6, approvalDecision],
  approvalExecution: [6, approvalExecution],
};

const LOTS = Object.entries(KINDS).flatMap(([kind, [weight, draw]]) =>
  Array.from({ length: weight }, () => ({ kind, draw })),
);

export interface DrawnCommand extends Command {
  kind: string;
}

export function drawCommand(scene: Scene): DrawnCommand {
  const lot = scene.random.pick(LOTS);
  const drawn = lot?.draw(scene);
  return lot && drawn ? { ...drawn, kind: lot.kind } : drawCommand(scene);
}
