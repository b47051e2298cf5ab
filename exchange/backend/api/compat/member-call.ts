import type { Fields } from '../../domain/input.ts';
import type { ExchangeService } from '../../exchange-service.ts';

/** What an endpoint of the compatibility layer works with, once the account check has passed. */
export interface MemberCall {
  service: ExchangeService;
  fundAccount: string;
  body: Fields;
  /** The first of the named body fields that is present. */
  field(...names: string[]): unknown;
  idempotencyKey: unknown;
}

/** Path to handler. Every endpoint is a POST and answers what its handler returns. */
export type CompatRoutes = Record<string, (call: MemberCall) => object>;

export const STOCK_CODE = ['stock_code', 'otc_code', 'stockCode'];
