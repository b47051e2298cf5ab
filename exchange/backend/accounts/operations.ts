/*
 * Collects the account, profile, address, region, instrument, position and message functions in
 * one object, under the names by which callers reach them. It adds no logic of its own.
 */
import { account, createAccount, ensureAccountCanTrade, resolveFundAccount } from './accounts.ts';
import {
  addDeliveryAddress,
  deleteDeliveryAddress,
  listDeliveryAddresses,
  updateDeliveryAddress,
} from './addresses.ts';
import { listUserMessages, markAllMessagesRead, markMessageRead, messageDetail, unreadMessageCount } from './inbox.ts';
import { commission, createInstrument, instrument, listInstruments } from './instruments.ts';
import { insertMessage, listAdminMessages, publishMessage } from './messages.ts';
import { ensurePosition, setPosition } from './positions.ts';
import { closeCustomerProfile, customerProfile, listCustomerProfiles, upsertCustomerProfile } from './profiles.ts';
import { regionCatalog } from './regions.ts';

/**
 * Shorthand entries take their key from the function, so renaming a function renames the operation
 * too. `regionCatalog` differs in being offered as `regions`, and it needs no exchange context,
 * unlike the instrument and message functions.
 */
export const accountOperations = {
  account,
  resolveFundAccount,
  createAccount,
  ensureAccountCanTrade,
  customerProfile,
  listCustomerProfiles,
  upsertCustomerProfile,
  closeCustomerProfile,
  listDeliveryAddresses,
  addDeliveryAddress,
  updateDeliveryAddress,
  deleteDeliveryAddress,
  regions: regionCatalog,
  instrument,
  listInstruments,
  createInstrument,
  commission,
  ensurePosition,
  setPosition,
  insertMessage,
  publishMessage,
  listAdminMessages,
  listUserMessages,
  messageDetail,
  markMessageRead,
  markAllMessagesRead,
  unreadMessageCount,
};
