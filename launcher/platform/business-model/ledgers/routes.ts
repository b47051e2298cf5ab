/*
 * Declares the HTTP surface for orders, volume, settlement runs and wallets, and the seed that
 * fills them. The field readers describe each body, and the handlers pass the project's records on
 * to the order, settlement and wallet functions, which hold the business checks.
 */
import { listOf, optional, positive, record, text, whole } from '../frame/readers.ts';
import { listing, OPERATE, read, type Topic, write } from '../frame/routes.ts';
import { advanceOrder, confirmOrder, createOrder, refundOrder } from './orders.ts';
import { seedLedgers } from './seed.ts';
import { postRun } from './settlements.ts';
import { earnings, orders, reversals, settlementRuns, volumeEntries, walletEntries } from './tables.ts';
import { walletBalances } from './wallets.ts';

/**
 * Each of these names becomes the volumeType of its own ledger entry when the order is confirmed.
 */
const unitVolumes = record({ RV: whole, PV: whole, BV: whole });

/**
 * The position is optional here because only the binary network model demands one, and createOrder
 * enforces that.
 */
const newOrder = {
  orderNo: text,
  buyerPartyId: text,
  volumeOwnerPartyId: text,
  volumeOwnerPositionId: optional(text),
  currency: text,
  lines: listOf(record({ sku: text, quantity: positive, unitPriceMinor: whole, unitVolumes })),
};

/**
 * The caller supplies the idempotency key, and must reuse it when retrying the same refund.
 */
const refund = { reason: text, idempotencyKey: text, lines: listOf(record({ orderLineId: text, quantity: positive })) };

/**
 * Pay, deliver and confirm form a fixed chain: created, paid, delivered, effective. Only confirm
 * and refund go beyond a change of status.
 */
export const ledgers: Topic = {
  routes: [
    listing('/commerce/orders', orders),
    write('/commerce/orders', OPERATE, newOrder, ({ records }, body) => createOrder(records, body)),
    write('/commerce/orders/:id/pay', OPERATE, {}, ({ records, id }) => advanceOrder(records, id, 'created', 'paid')),
    write('/commerce/orders/:id/deliver', OPERATE, {}, ({ records, id }) =>
      advanceOrder(records, id, 'paid', 'delivered'),
    ),
    write('/commerce/orders/:id/confirm', OPERATE, {}, ({ records, id }) => confirmOrder(records, id)),
    write('/commerce/orders/:id/refund', OPERATE, refund, ({ records, id }, body) => refundOrder(records, id, body)),
    listing('/volume-ledger', volumeEntries, 'orderId'),
    listing('/reversals', reversals, 'orderId'),

    listing('/settlement-runs', settlementRuns, 'planVersionId'),
    write('/settlement-runs/:id/approve', 'wallet.settlement.post', {}, ({ records, id }) => postRun(records, id)),
    listing('/earning-ledger', earnings, 'settlementRunId', 'beneficiaryPartyId'),
    read('/wallet-balances', ({ records }) => walletBalances(records)),
    listing('/wallet-ledger', walletEntries, 'partyId'),
  ],
  seed: seedLedgers,
};
