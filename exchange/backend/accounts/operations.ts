import { account, createAccount, ensureAccountCanTrade, resolveFundAccount } from './accounts.ts';
import { listUserMessages, markAllMessagesRead, markMessageRead, messageDetail, unreadMessageCount } from './inbox.ts';
import { commission, createInstrument, instrument } from './instruments.ts';
import { insertMessage, listAdminMessages, publishMessage } from './messages.ts';
import { ensurePosition, setPosition } from './positions.ts';

export const accountOperations = {
  account,
  resolveFundAccount,
  createAccount,
  ensureAccountCanTrade,
  instrument,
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
