/*
 * Pins the exact address and JSON body that operations of `api` hand to `fetch`, and the rule that
 * the interface cannot swap the active user. Each table row holds a call, the address after the
 * app's prefix and the body, if one is sent. The stub answers with an empty JSON object, so only
 * the outgoing side is checked.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { api } from './api.ts';
import { session } from './session.ts';

afterEach(() => vi.unstubAllGlobals());

/**
 * The blank in `partyId` has to come out as "+", and the empty `periodStart` has to vanish from
 * the query.
 */
const period = { partyId: 'a b', periodStart: '', periodEnd: '2026-01-01T00:00:00.000Z' };

// `$&` is special in string replacement, so this order id shows that path filling keeps it literal
// and encodes it as `%24%26`.
test.each<[() => Promise<unknown>, string, string?]>([
  [() => api.accessMembers('a&b=c', ''), 'access/members?tenantId=a%26b%3Dc'],
  [() => api.earningLedger('t', 'p', '', 'b'), 'earning-ledger?tenantId=t&projectId=p&beneficiaryPartyId=b'],
  [() => api.rankSnapshots('t', 'p', ''), 'rank-snapshots?tenantId=t&projectId=p&settlementRunId='],
  [
    () => api.modelQualitySnapshots('t', 'p', period),
    'model-quality-snapshots?tenantId=t&projectId=p&partyId=a+b&periodEnd=2026-01-01T00%3A00%3A00.000Z',
  ],
  [() => api.payOrder('a/$&', 't', 'p'), 'commerce/orders/a%2F%24%26/pay', '{"tenantId":"t","projectId":"p"}'],
  [
    () => api.refundMerchantTransaction('t', 'p', 'x', 5, 'r', ['e']),
    'merchant/transactions/x/refunds',
    '{"tenantId":"t","projectId":"p","amountMinor":5,"reason":"r","evidenceRefs":["e"]}',
  ],
  [
    () => api.approveChannelDeal('t', 'p', 'v', 'd', 'ok'),
    'channel/deals/d/approve',
    '{"tenantId":"t","projectId":"p","planVersionId":"v","comment":"ok"}',
  ],
])('request %#', async (operation, address, body) => {
  const fetch = vi.fn(async (_address: string, _init: RequestInit) => Response.json({}));
  vi.stubGlobal('fetch', fetch);
  session.activeUserId = 'u';
  await operation();
  expect(fetch.mock.calls.map(([sent, init]) => [sent, init.body])).toEqual([
    [`/api/apps/business-model/${address}`, body],
  ]);
});

test('the interface cannot switch to another user', () => {
  session.activeUserId = 'u';
  api.setActiveUserId('u');
  expect(() => api.setActiveUserId('other')).toThrow('不能在界面切换为其他用户');
  expect(api.activeUserId()).toBe('u');
});
