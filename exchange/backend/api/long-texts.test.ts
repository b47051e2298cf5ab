/*
 * Checks that a text too long for its column is not cut through the middle of a character. Each
 * `Store` sends the long text down a different path into one table, and the test then reads that
 * whole table back. The text repeats a character of two UTF-16 units, so a cut by units alone can
 * leave a lone surrogate. Every run has an exchange of its own, which is why the stores can use
 * fixed identifiers.
 */
import { expect, test } from 'vitest';
import { queryAll } from '../db/query.ts';
import { DAY_MS, fromNow } from '../domain/dates.ts';
import { BUYER, createTestExchange, SELLER, STOCK } from '../testing/exchange-fixture.ts';
import { AdminAuth } from './admin-auth.ts';

type Store = (fixture: ReturnType<typeof createTestExchange>, text: string) => unknown;

const saveActivity: Store = ({ service }, text) =>
  service.upsertAuctionActivity({
    activityId: 'A',
    stockCode: STOCK,
    sharePrice: '50',
    shareNum: 1,
    startAt: fromNow(0),
    endAt: fromNow(DAY_MS),
    sortName: text,
    patchInfo: text,
    buyKnow: text,
    stockSource: text,
  });

/**
 * The order refers to an activity, so one is saved first, with empty texts: only the order carries
 * the long one.
 */
const reserve: Store = (fixture, paidAccount) => {
  saveActivity(fixture, '');
  fixture.service.createPreAuction({ activityId: 'A', fundAccount: BUYER, tradeNum: 1, paidAccount });
};

/**
 * The target equals the last price of 100, so the alert fires as soon as it is set, and its
 * message carries the instrument's long name.
 */
const triggerAlert: Store = ({ service }, name) => {
  service.createInstrument({ stockCode: STOCK, name, lastPrice: '100' });
  service.setPriceAlert({ fundAccount: BUYER, stockCode: STOCK, direction: 'ABOVE', targetPrice: '100' });
};

const publish: Store = ({ service }, text) =>
  service.publishMessage({
    type: 'NEWS_ANNOUNCE',
    subject: '公告',
    text: '正文',
    referenceNo: text,
    publishedBy: text,
  });

/**
 * The shipment refers to a pickup by number, so one is applied for and approved first.
 */
const ship: Store = ({ service }, text) => {
  const { pickup_no: pickupNo } = service.createPickupApplication({
    fundAccount: SELLER,
    stockCode: STOCK,
    amount: 1,
    pickingType: 'DISPATCH',
    pickingDate: '20260818',
    pickingAddress: '孤山路 1 号',
    pickingName: '张三',
    phoneCode: '13800000000',
  });
  service.transitionPickupApplication({ pickupNo, status: 'APPROVED' });
  service.createLogisticsShipment({ pickupNo, carrierCode: text, actor: text });
};

const recordRisk: Store = ({ service }, text) =>
  service.recordRiskEvent({
    operation: '',
    fundAccount: text,
    stockCode: text,
    referenceNo: text,
    error: new Error(text),
    request: { text },
  });

const addAdmin: Store = ({ db }, displayName) =>
  new AdminAuth(db, { adminKey: 'a', operatorKey: 'b', reviewerKey: 'c', auditorKey: 'd' }).upsertUser({
    username: 'anna',
    role: 'AUDITOR',
    apiKey: 'twelve-chars',
    displayName,
  });

/**
 * Goes through the whole life of an approval because the text enters twice: as the reviewer's note
 * and, after the failed execution, as the error's message.
 */
const reviewAndFail: Store = ({ service }, text) => {
  const { request_no: requestNo } = service.requestAdminApproval({ action: 'DEMO_RESET' });
  service.decideAdminApproval({ requestNo, reviewedBy: 'rita', approved: true, note: text });
  service.beginAdminApprovalExecution({ requestNo, executedBy: 'rita' });
  service.completeAdminApprovalExecution({ requestNo, success: false, error: new Error(text) });
};

const audit: Store = ({ service }, text) =>
  service.recordAdminAudit({ outcome: 'REJECTED', target: text, requestPath: text, errorMessage: text });

// Two paths write to `user_messages`; the index in the title tells them apart.
test.each<[string, Store]>([
  ['auction_activities', saveActivity],
  ['pre_auction_orders', reserve],
  ['user_messages', triggerAlert],
  ['user_messages', publish],
  ['logistics_shipments', ship],
  ['risk_events', recordRisk],
  ['admin_users', addAdmin],
  ['admin_approval_requests', reviewAndFail],
  ['admin_audit_events', audit],
])('%s holds no half of a character (%#)', (table, store) => {
  // Whatever a limit is, one of the two texts has a character across it.
  for (const lead of ['', '玉']) {
    const fixture = createTestExchange();
    // The text must be longer than the limit, or nothing is cut. A cut at 500 units, say, falls
    // between two characters of the bare text, but inside one when the leading `玉` shifts them all
    // by one unit.
    store(fixture, lead + '𠮷'.repeat(store === saveActivity ? 10_001 : 1500));
    const rows = JSON.stringify(queryAll(fixture.db, `SELECT * FROM ${table}`));
    // A lone half shows either as the replacement character U+FFFD or as the escape that
    // `JSON.stringify` writes for it. `kept` makes sure that the text reached the table at all.
    expect({ kept: rows.includes('𠮷'), broken: /\ufffd|\\ud842/.test(rows) }).toEqual({ kept: true, broken: false });
  }
});
