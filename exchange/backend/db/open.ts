import { DatabaseSync } from '../system/node-services/database.ts';
import { fileStore, folderOf } from '../system/node-services/file-store.ts';
import { migrate } from './migrations.ts';
import { ACCOUNTS_SCHEMA } from './schema/accounts.ts';
import { AUCTIONS_SCHEMA } from './schema/auctions.ts';
import { BACK_OFFICE_SCHEMA } from './schema/back-office.ts';
import { FUNDS_SCHEMA } from './schema/funds.ts';
import { IDEMPOTENCY_SCHEMA } from './schema/idempotency.ts';
import { INSTRUMENTS_SCHEMA } from './schema/instruments.ts';
import { LEDGER_SCHEMA } from './schema/ledger.ts';
import { MARKET_SCHEMA } from './schema/market.ts';
import { MESSAGES_SCHEMA } from './schema/messages.ts';
import { OUTBOX_SCHEMA } from './schema/outbox.ts';
import { PICKUP_SCHEMA } from './schema/pickup.ts';
import { TRADING_SCHEMA } from './schema/trading.ts';
import { VENUES_SCHEMA } from './schema/venues.ts';

export const MEMORY_DATABASE = ':memory:';

/** Runs at every start. It makes only what is missing and never alters a table. */
const SCHEMA = [
  // A phone's apps may have no folder for temporary files.
  'PRAGMA temp_store = MEMORY;',
  'PRAGMA foreign_keys = ON;',
  'PRAGMA journal_mode = WAL;',
  ACCOUNTS_SCHEMA,
  MESSAGES_SCHEMA,
  INSTRUMENTS_SCHEMA,
  FUNDS_SCHEMA,
  AUCTIONS_SCHEMA,
  VENUES_SCHEMA,
  PICKUP_SCHEMA,
  TRADING_SCHEMA,
  IDEMPOTENCY_SCHEMA,
  MARKET_SCHEMA,
  LEDGER_SCHEMA,
  OUTBOX_SCHEMA,
  BACK_OFFICE_SCHEMA,
].join('\n');

/** Opens the database, new or made by any earlier version, and brings it to the current layout. */
export function openDatabase(path: string): DatabaseSync {
  if (path !== MEMORY_DATABASE) fileStore.makeFolder(folderOf(path));
  const db = new DatabaseSync(path);
  db.exec(SCHEMA);
  migrate(db);
  return db;
}
