import { type Fields, isBlank } from '../domain/input.ts';
import type { ExchangeService } from '../exchange-service.ts';
import type { Reply, RouteRequest } from '../system/http.ts';
import { bodyOf } from './request-fields.ts';

/** Every legacy name under which a request can name an account. */
const ACCOUNT_FIELDS = [
  'fund_account',
  'account',
  'otc_account',
  'stock_account',
  'search_account',
  'userCode',
  'user_code',
  'userId',
  'user_id',
  'trade_account',
  'tradeAccount',
];

interface RequestIdentity {
  userId: string;
  fundAccount: string;
  admin?: boolean;
  team?: boolean;
}

export interface MemberAccess {
  service: ExchangeService;
  defaultUserId?: string;
}

/** Who the platform has vouched for, per request; empty while platform identity is off. */
export const requestIdentities = new WeakMap<RouteRequest, RequestIdentity>();

/** A refusal that both the legacy envelope's readers and the contract's readers understand. */
export function sendRefusal(reply: Reply, status: number, code: string): void {
  reply.code(status).send({ ok: false, is_success: 'false', error_no: code, error_code: code, error_info: code });
}

export function namesAnotherAccount(service: ExchangeService, fields: Fields, fundAccount: string): boolean {
  return ACCOUNT_FIELDS.map((name) => fields[name]).some(
    (value) => !isBlank(value) && value !== fundAccount && service.resolveFundAccount(value) !== fundAccount,
  );
}

/**
 * The account that a member request acts for. The request's own fields never choose it: when they name another
 * account, the refusal is sent and nothing is returned.
 */
export function admitMember(
  { service, defaultUserId = '' }: MemberAccess,
  reply: Reply,
  fields: Fields = bodyOf(reply.request),
): string | undefined {
  const fundAccount = requestIdentities.get(reply.request)?.fundAccount ?? defaultUserId;
  if (!namesAnotherAccount(service, fields, fundAccount)) return fundAccount;
  sendRefusal(reply, 403, 'ACCOUNT_ACCESS_DENIED');
  return undefined;
}
