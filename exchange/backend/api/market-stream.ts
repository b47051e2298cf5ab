import { pick } from '../../shared/lists.ts';
import { nowIso } from '../domain/dates.ts';
import { type Fields, isFields, textOf } from '../domain/input.ts';
import type { ExchangeEvent, ExchangeEventBus } from '../system/event-bus.ts';
import type { OutputChannel } from '../system/http.ts';
import type { Router } from '../system/router.ts';
import { admitMember, type MemberAccess } from './member-account.ts';
import { first } from './request-fields.ts';

const PUBLIC_MARKET_EVENTS = new Set([
  'instrument.updated',
  'entrust.created',
  'entrust.cancelled',
  'trade.executed',
  'business_day.closed',
]);

const ACCOUNT_EVENTS = new Set([
  'account.trading_status_changed',
  'fund.transfer.completed',
  'price_alert.triggered',
  'trade.returned',
  'pickup.submitted',
  'pickup.revoked',
  'pickup.approved',
  'pickup.completed',
  'pickup.rejected',
]);

const HEARTBEAT_MS = 15_000;

const STREAM_HEADERS = {
  'content-type': 'text/event-stream; charset=utf-8',
  'cache-control': 'no-cache, no-transform',
  connection: 'keep-alive',
  'x-accel-buffering': 'no',
};

/** A notice that something may have changed. It never carries the data: the client reloads what it shows. */
export interface MarketStreamMessage {
  sequence: number;
  type: string;
  scope: 'ACCOUNT' | 'MARKET';
  stock_code: string;
  account_affected: boolean;
  timestamp: string;
}

const eventAccounts = (data: Fields) =>
  [data.fund_account, data.buyer_account, data.seller_account, data.account].map(textOf).filter(Boolean);

const eventStockCode = ({ stock_code, otc_code, position }: Fields) =>
  textOf(first(stock_code, otc_code, isFields(position) ? position.stock_code : ''));

/** The event as one account's stream may see it, or nothing when it is none of that account's business. */
function marketStreamMessage(
  { type, data, timestamp }: ExchangeEvent,
  fundAccount: string,
  sequence: number,
): MarketStreamMessage | undefined {
  const fields = isFields(data) ? data : {};
  const affected = eventAccounts(fields).includes(fundAccount);
  if (!PUBLIC_MARKET_EVENTS.has(type) && !(affected && ACCOUNT_EVENTS.has(type))) return undefined;
  return {
    sequence,
    type,
    scope: affected ? 'ACCOUNT' : 'MARKET',
    stock_code: eventStockCode(fields),
    account_affected: affected,
    timestamp: timestamp || nowIso(),
  };
}

const frameOf = (message: MarketStreamMessage) =>
  `id: ${message.sequence}\nretry: 3000\ndata: ${JSON.stringify(message)}\n\n`;

/** The open streams of one route. They share one counter, so no two ever see the same sequence number. */
class MarketStream {
  private sequence = 0;
  private readonly closers = new Set<() => void>();

  constructor(private readonly eventBus: ExchangeEventBus) {}

  get size(): number {
    return this.closers.size;
  }

  close(): void {
    for (const close of this.closers) close();
  }

  open(channel: OutputChannel, fundAccount: string): void {
    // A channel that cannot report its close would keep its timer and subscription for ever.
    if (!channel.once) throw new Error('当前运行环境不支持实时行情推送');
    const isWritable = () => !channel.writableEnded && !channel.destroyed;
    const write = (text: string) => {
      if (isWritable()) channel.write(text);
    };
    const deliver = (event: ExchangeEvent) => {
      const message = marketStreamMessage(event, fundAccount, ++this.sequence);
      if (message) write(frameOf(message));
    };
    const close = () => {
      if (!this.closers.delete(close)) return;
      clearInterval(heartbeat);
      this.eventBus.off('event', deliver);
      if (isWritable()) channel.end();
    };

    channel.writeHead(200, STREAM_HEADERS);
    channel.once('close', close);
    this.eventBus.on('event', deliver);
    const heartbeat = setInterval(() => write(`: heartbeat ${nowIso()}\n\n`), HEARTBEAT_MS);
    this.closers.add(close);
    write(frameOf(this.openingMessage()));
  }

  private openingMessage(): MarketStreamMessage {
    return {
      sequence: ++this.sequence,
      type: 'stream.ready',
      scope: 'ACCOUNT',
      stock_code: '',
      account_affected: true,
      timestamp: nowIso(),
    };
  }
}

/** Server-sent events. Inside the app no request has a streaming channel, so the route fails and the client polls. */
export function registerMarketStream(
  router: Router,
  access: MemberAccess & { eventBus: ExchangeEventBus },
): { readonly size: number; close(): void } {
  const stream = new MarketStream(access.eventBus);
  router.get('/api/mobile/market-stream', ({ query }, reply) => {
    const fundAccount = admitMember(access, reply, pick(query, 'fund_account', 'account'));
    if (fundAccount === undefined) return;
    stream.open(reply.raw, access.service.account(fundAccount).fund_account);
    reply.hijack();
  });
  return stream;
}
