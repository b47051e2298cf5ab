/*
 * Maps a platform user to an exchange account of their own and opens that account the first time
 * the user is seen. The factory checks the configuration and creates the binding table once. The
 * function it returns looks up the binding and, if there is none, writes an account, a customer
 * profile and the binding, all within one transaction.
 */
import { insertRow, queryOne } from '../db/query.ts';
import type { AccountRow, CustomerProfileRow } from '../db/schema/accounts.ts';
import { inTransaction } from '../db/transaction.ts';
import { nowIso } from '../domain/dates.ts';
import type { ExchangeService } from '../exchange-service.ts';
import { randomUUID } from '../system/node-services/crypto.ts';
import type { DatabaseSync } from '../system/node-services/database.ts';
import type { PlatformBinding, PlatformIdentityConfig } from './config.ts';

/**
 * The primary key allows one binding per user, and UNIQUE keeps two users from sharing an account.
 */
const BINDINGS_SCHEMA = `
  CREATE TABLE IF NOT EXISTS platform_account_bindings (
    user_id TEXT PRIMARY KEY NOT NULL,
    fund_account TEXT NOT NULL UNIQUE REFERENCES accounts (fund_account),
    created_at TEXT NOT NULL
  )`;

interface PlatformAccountBindingRow {
  user_id: string;
  fund_account: string;
  created_at: string;
}

const ACCOUNT_NAME = 'Independent test account';

type Provisioner = (userId: string) => PlatformBinding;

/**
 * The value is tested but not trimmed, so IDs that differ only in outer spaces count as different
 * users.
 */
export const isPlatformUserId = (value: unknown): value is string =>
  typeof value === 'string' && value.trim() !== '' && value.length <= 200;

/** Gives a platform user their own empty account, once. Only a staging environment that asks for it gets one. */
export function createPlatformProvisioner(
  service: ExchangeService,
  identity: PlatformIdentityConfig,
): Provisioner | undefined {
  // Checked before the table is created, so a deployment that does not provision gets no binding
  // table either.
  if (identity.environment !== 'staging' || identity.autoProvision !== true) return undefined;
  const { db } = service;
  db.exec(BINDINGS_SCHEMA);

  return (userId) => {
    if (!isPlatformUserId(userId)) throw new Error('Invalid platform user ID');
    return inTransaction(db, () => {
      const sql = 'SELECT * FROM platform_account_bindings WHERE user_id = ?';
      const bound = queryOne<PlatformAccountBindingRow>(db, sql, userId)?.fund_account ?? openAccount(db, userId);
      return { fundAccount: service.account(bound).fund_account, admin: false, team: false };
    });
  };
}

function openAccount(db: DatabaseSync, userId: string): string {
  // A UUID without its dashes has 32 hex digits, so the account number is QA and 32 upper-case
  // characters.
  const fundAccount = `QA${randomUUID().replaceAll('-', '').toUpperCase()}`;
  const shared = { fund_account: fundAccount, created_at: nowIso() };
  insertRow<AccountRow>(db, 'accounts', { ...shared, user_name: ACCOUNT_NAME, cash_available: 0, cash_frozen: 0 });
  insertRow<CustomerProfileRow>(db, 'customer_profiles', {
    ...shared,
    user_id: fundAccount,
    person_name: ACCOUNT_NAME,
    updated_at: shared.created_at,
  });
  // The binding references the accounts row, which therefore has to be inserted first. Here
  // user_id is the platform's ID, whereas the profile above uses the fund account.
  insertRow<PlatformAccountBindingRow>(db, 'platform_account_bindings', { ...shared, user_id: userId });
  return fundAccount;
}
