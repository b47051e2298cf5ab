/*
 * Registers consumers and lets them see, export and delete what is held about them. The signed-in
 * user is matched with a consumer row by user id, and that row carries the profile, tasks and
 * receipts together. Reading the row for a request also drops its expired tasks, so the counts and
 * the export cover what is left. Deletion works on the same row, either emptying one of its lists
 * or removing it whole.
 */
import type { Hono } from 'hono';
import type { ConsumerProfileState, DataInventory } from '#quelm/lib/consumer-profile.ts';
import { bodyOf } from '../body.ts';
import type { PlatformUser } from '../context.ts';
import { refusal } from '../refusal.ts';
import { requireUser } from './access.ts';
import { answer, conflict, invalid, readChoice } from './answers.ts';
import type { CardStore, ConsumerRow } from './store.ts';

/**
 * Sent with the profile state and expected back unchanged on registration. Changing a version here
 * makes a page that still holds the old one get a 409.
 */
const REGISTRATION = { termsVersion: 'pamu-consumer-2026-08', privacyVersion: 'pamu-privacy-2026-08' };
const CONFIRMATIONS = {
  clear_tasks: 'CLEAR_TASKS',
  clear_receipts: 'CLEAR_RECEIPTS',
  delete_account: 'DELETE_MY_PAMU',
};

/**
 * Signed out, the id is undefined and matches no row.
 */
const consumerOf = (store: CardStore) =>
  store.consumers.find(({ userId }) => userId === store.platform.currentUser()?.id);

/** Someone who is not even signed in is sent to register too: the start page begins with the sign-in. */
export function requireConsumer(store: CardStore): ConsumerRow {
  const consumer = consumerOf(store);
  if (!consumer) throw refusal(403, { code: 'REGISTRATION_REQUIRED', message: '请先建立PAMU最小账户' });
  // Removes expired tasks from the stored row and not just from the result. Tasks that are
  // inactive but not yet expired stay.
  consumer.tasks = consumer.tasks.filter(({ expiresAt }) => !store.hasPassed(expiresAt));
  return consumer;
}

/**
 * Tests expiry itself because it also runs over consumers who have made no request lately, whose
 * expired tasks are still in their rows. It changes nothing.
 */
export const tasksInForce = (store: CardStore, { tasks }: ConsumerRow) =>
  tasks.filter(({ status, expiresAt }) => status === 'active' && !store.hasPassed(expiresAt));

export function addConsumer(store: CardStore, { id, displayName, email }: PlatformUser): ConsumerRow {
  const consumer = { userId: id, profile: { displayName, email, registeredAt: store.time() }, tasks: [], receipts: [] };
  store.consumers.push(consumer);
  return consumer;
}

function profileState(store: CardStore): ConsumerProfileState {
  const { displayName, email } = requireUser(store);
  // The identity comes from the current sign-in, the profile from what was saved at registration.
  // A null profile means not yet registered.
  return { identity: { displayName, email }, profile: consumerOf(store)?.profile ?? null, registration: REGISTRATION };
}

function inventoryOf({ tasks, receipts }: ConsumerRow): DataInventory {
  const neverStored = { rawInputs: 0, passwords: 0, kycFiles: 0, cardNumbers: 0, walletBalances: 0 };
  return { account: true, tasks: tasks.length, receipts: receipts.length, ...neverStored };
}

export function profileRoutes(api: Hono, store: CardStore): void {
  api.get('/consumer-profile', (c) => answer(c, profileState(store)));

  api.post('/consumer-profile', async (c) => {
    const user = requireUser(store);
    const { acceptTerms, acceptPrivacy, termsVersion, privacyVersion } = await bodyOf(c);
    // Only the boolean true counts as consent; a string such as "true" is refused.
    if (acceptTerms !== true || acceptPrivacy !== true) throw invalid('需要同意服务边界与最小隐私规则');
    if (termsVersion !== REGISTRATION.termsVersion || privacyVersion !== REGISTRATION.privacyVersion) {
      throw conflict('条款已经更新，请重新阅读后确认');
    }
    // Registering again keeps the existing row, with its first registration time, tasks and
    // receipts, and answers as if it were new.
    if (!consumerOf(store)) addConsumer(store, user);
    return answer(c, profileState(store));
  });

  api.get('/consumer-data', (c) => answer(c, inventoryOf(requireConsumer(store))));

  api.get('/consumer-data/export', (c) => {
    const { profile, tasks, receipts } = requireConsumer(store);
    // Sent without the data envelope that the other answers have, so the body is the exported
    // document itself.
    return c.json({ exportedAt: store.time(), profile, consents: REGISTRATION, tasks, receipts });
  });

  api.post('/consumer-data', async (c) => {
    const consumer = requireConsumer(store);
    const body = await bodyOf(c);
    const action = readChoice(body.action, '删除范围', ['clear_tasks', 'clear_receipts', 'delete_account']);
    // Each action has its own phrase, so a confirmation typed for clearing tasks cannot delete the
    // account.
    if (body.confirmation !== CONFIRMATIONS[action]) throw invalid('删除确认不匹配');
    if (action === 'clear_tasks') consumer.tasks = [];
    if (action === 'clear_receipts') consumer.receipts = [];
    // Tasks and receipts go with the row. The list is replaced by a new array, so code must read
    // it from the store each time and not hold on to it.
    if (action === 'delete_account') store.consumers = store.consumers.filter((kept) => kept !== consumer);
    return answer(c, { action });
  });
}
