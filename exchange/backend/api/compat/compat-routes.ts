/*
 * Merges the endpoint tables of the compatibility layer into one path-to-handler map and mounts
 * each entry as a POST. A request passes the account check first, then has its parameters bundled
 * into one call object, and what the handler returns becomes the reply.
 */
import type { Router } from '../../system/router.ts';
import { admitMember, type MemberAccess } from '../member-account.ts';
import { bodyOf, first } from '../request-fields.ts';
import { auctionRoutes } from './auctions.ts';
import { customerRoutes } from './customers.ts';
import { failure } from './envelope.ts';
import { fundRoutes } from './funds.ts';
import { marketRoutes } from './market.ts';
import { messageRoutes } from './messages.ts';
import { orderRoutes } from './orders.ts';
import { pickupRoutes } from './pickups.ts';
import { positionRoutes } from './positions.ts';
import { recordRoutes } from './records.ts';
import { returnRoutes } from './returns.ts';
import { sweepRoutes } from './sweeps.ts';
import { venueRoutes } from './venues.ts';
import { watchlistRoutes } from './watchlist.ts';

/**
 * A path that occurs in two tables silently goes to the later one, so paths have to stay unique
 * across them.
 */
export const compatRoutes = {
  ...orderRoutes,
  ...sweepRoutes,
  ...positionRoutes,
  ...recordRoutes,
  ...fundRoutes,
  ...customerRoutes,
  ...messageRoutes,
  ...auctionRoutes,
  ...venueRoutes,
  ...marketRoutes,
  ...watchlistRoutes,
  ...pickupRoutes,
  ...returnRoutes,
};

/** The trading client's surface. A failure is answered in the legacy envelope, with HTTP 200. */
export function registerCompatibilityRoutes(router: Router, access: MemberAccess): void {
  for (const [path, handler] of Object.entries(compatRoutes)) {
    router.post(path, (request, reply) => {
      try {
        const fundAccount = admitMember(access, reply);
        if (fundAccount === undefined) return undefined;
        const body = bodyOf(request);
        const field = (...names: string[]) => first(...names.map((name) => body[name]));
        // The header is listed before the body fields, so it wins when a request carries both.
        const idempotencyKey = first(
          request.headers['x-idempotency-key'],
          field('idempotency_key', 'client_request_id', 'request_id'),
        );
        // Handlers have to finish synchronously. The promise of an async one would be returned
        // without being awaited, and its rejection would slip past the catch below.
        return handler({ service: access.service, fundAccount, body, field, idempotencyKey });
      } catch (error) {
        request.log.warn('compatibility endpoint rejected request', { error, path });
        return failure(error);
      }
    });
  }
}
