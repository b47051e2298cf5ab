/*
 * Writes, reads, checks and previews the daily statement of each account. The close stores a row
 * per account with its key, its figures as JSON text and a hash over both. Stored rows are
 * answered through one view, which parses the text, hashes it again and compares, so validity is
 * worked out at each read and not kept in a column. Back-office readers go by statement or
 * settlement number, while account readers resolve the account first and see only its rows. A
 * preview uses the same builder and hash but writes nothing.
 */
import { allAccounts, resolvedAccount } from '../../accounts/accounts.ts';
import { Filter } from '../../db/filter.ts';
import type { RowCheck } from '../../db/proven-rows.ts';
import { insertRow, queryList, queryOne } from '../../db/query.ts';
import type { AccountRow } from '../../db/schema/accounts.ts';
import type { SettlementStatementRow } from '../../db/schema/settlement.ts';
import type { ExchangeContext, Input } from '../../domain/context.ts';
import type { TimeParts } from '../../domain/dates.ts';
import { invariant } from '../../domain/errors.ts';
import { stableHash } from '../../domain/hashing.ts';
import { textOf, trimmed } from '../../domain/input.ts';
import { parseStoredJson, stableJson } from '../../domain/json.ts';
import { type PageInput, readPage } from '../../domain/paging.ts';
import { makeId } from '../../domain/record-numbers.ts';
import { businessNowParts } from '../../trading/market-clock.ts';
import { businessDaySettlement } from './settlements.ts';
import { buildSettlementAccountPayload, type StatementPayload } from './statement-payload.ts';

export interface StatementView extends SettlementStatementRow {
  /** Null when the stored text cannot be read. */
  payload: StatementPayload | null;
  /**
   * Worked out again from the row's key and payload at each read; empty when there is no payload
   * to hash.
   */
  expected_hash: string;
  hash_valid: boolean;
}

/** The statement that an account would get if the day closed now. It is not stored, so there is nothing to verify. */
export interface PreviewStatement extends Omit<SettlementStatementRow, 'payload_json'> {
  payload: StatementPayload;
  expected_hash: string;
  hash_valid: null;
}

type StatementKey = Pick<SettlementStatementRow, 'settlement_no' | 'business_date' | 'fund_account'>;

/** Stands for the settlement number of a day that is still open. */
export const PREVIEW = 'PREVIEW';

const NOT_FOUND = 'SETTLEMENT_STATEMENT_NOT_FOUND';
const SELECT_STATEMENTS = 'SELECT * FROM settlement_statements';

/**
 * The key is hashed along with the figures, so a payload copied to another account, day or
 * settlement no longer matches. The statement number and the creation time are not covered. A
 * change to these field names or to the payload's shape changes the hash, and statements already
 * stored would then fail their check.
 */
const statementHash = (key: StatementKey, payload: StatementPayload): string =>
  stableHash({
    settlementNo: key.settlement_no,
    businessDate: key.business_date,
    fundAccount: key.fund_account,
    payload,
  });

export function statementView(row: SettlementStatementRow): StatementView {
  const payload = parseStoredJson<StatementPayload | null>(row.payload_json, null);
  // Unreadable text counts as a failed check and does not throw, so one damaged row cannot stop a
  // whole list.
  if (!payload) return { ...row, payload: null, expected_hash: '', hash_valid: false };
  const expectedHash = statementHash(row, payload);
  return { ...row, payload, expected_hash: expectedHash, hash_valid: expectedHash === row.payload_hash };
}

/** Whether a statement is as the close wrote it. */
export const STATEMENT_HASHES: RowCheck<SettlementStatementRow> = {
  table: 'settlement_statements',
  key: 'statement_no',
  // Uses the same view as the readers, so this check and the hash_valid they answer cannot
  // disagree.
  passes: (row) => statementView(row).hash_valid,
};

const findStatement = ({ db }: ExchangeContext, statementNo: string) =>
  queryOne<SettlementStatementRow>(db, `${SELECT_STATEMENTS} WHERE statement_no = ?`, statementNo);

export function settlementStatement(exchange: ExchangeContext, value: unknown): StatementView {
  const statementNo = textOf(value);
  const row = findStatement(exchange, statementNo);
  invariant(row, NOT_FOUND, `日结单 ${statementNo} 不存在`, 404);
  return statementView(row);
}

export function verifySettlementStatement(exchange: ExchangeContext, statementNo: unknown) {
  const statement = settlementStatement(exchange, statementNo);
  const { statement_no, settlement_no, fund_account, hash_valid, payload_hash, expected_hash } = statement;
  return { statement_no, settlement_no, fund_account, hash_valid, stored_hash: payload_hash, expected_hash };
}

export function listSettlementStatements(
  exchange: ExchangeContext,
  { settlementNo, fundAccount }: Input<'settlementNo' | 'fundAccount'>,
): StatementView[] {
  // Looking up the settlement first makes an unknown number fail with 404, where a bare filter
  // would answer an empty list that looks like a settlement without statements.
  return queryList<SettlementStatementRow>(exchange.db, {
    select: SELECT_STATEMENTS,
    filter: new Filter()
      .equals('settlement_no', businessDaySettlement(exchange, settlementNo).settlement_no)
      .equals('fund_account', trimmed(fundAccount)),
    orderBy: 'fund_account',
  }).map(statementView);
}

export function listSettlementStatementsForAccount(
  exchange: ExchangeContext,
  input: Input<'fundAccount'> & PageInput,
): StatementView[] {
  return queryList<SettlementStatementRow>(exchange.db, {
    select: SELECT_STATEMENTS,
    filter: new Filter().equals('fund_account', resolvedAccount(exchange, input.fundAccount).fund_account),
    orderBy: 'business_date DESC, created_at DESC, statement_no DESC',
    page: readPage(input, 30, 365),
  }).map(statementView);
}

/** Another account's statement is answered like one that does not exist. */
export function settlementStatementForAccount(
  exchange: ExchangeContext,
  input: Input<'statementNo' | 'fundAccount'>,
): StatementView {
  const member = resolvedAccount(exchange, input.fundAccount);
  const statementNo = trimmed(input.statementNo);
  invariant(statementNo, NOT_FOUND, '客户日结单不存在', 404);
  const row = findStatement(exchange, statementNo);
  // A missing row gives undefined here, which never equals the member's account, so one check
  // covers both a missing statement and a foreign one, with the same code and message.
  invariant(row?.fund_account === member.fund_account, NOT_FOUND, '客户日结单不存在或不属于当前账户', 404);
  return statementView(row);
}

/**
 * Builds the figures exactly as the close does, from the account as passed in and the trades of
 * the current date. The hash covers PREVIEW in place of a settlement number, so it differs from
 * the hash the close will store even when no figure changes.
 */
export function previewStatement(exchange: ExchangeContext, member: AccountRow, now: TimeParts): PreviewStatement {
  const key = { settlement_no: PREVIEW, business_date: now.date, fund_account: member.fund_account };
  const payload = buildSettlementAccountPayload(exchange, member, now.date);
  const hash = statementHash(key, payload);
  return {
    statement_no: `${PREVIEW}-${now.date}-${member.fund_account}`,
    ...key,
    payload,
    payload_hash: hash,
    expected_hash: hash,
    hash_valid: null,
    created_at: now.iso,
  };
}

export const settlementPreviewForAccount = (
  exchange: ExchangeContext,
  { fundAccount }: Input<'fundAccount'>,
): PreviewStatement => previewStatement(exchange, resolvedAccount(exchange, fundAccount), businessNowParts(exchange));

/** Writes every account's statement, inside the transaction of the close. */
export function createSettlementStatements(
  exchange: ExchangeContext,
  { settlementNo, businessDate, createdAt }: { settlementNo: string; businessDate: string; createdAt: string },
): StatementView[] {
  // Cash and positions are taken as they stand at this moment, while trades are picked by business
  // date. Whatever the close changes in balances or positions has to be written before this runs,
  // or the statements will not show it.
  return allAccounts(exchange).map((member) => {
    const key = { settlement_no: settlementNo, business_date: businessDate, fund_account: member.fund_account };
    const payload = buildSettlementAccountPayload(exchange, member, businessDate);
    const statementNo = makeId('STM');
    // Text and hash are made from the same payload object and key, which is what lets a later read
    // arrive at the same hash.
    insertRow<SettlementStatementRow>(exchange.db, 'settlement_statements', {
      statement_no: statementNo,
      ...key,
      payload_json: stableJson(payload),
      payload_hash: statementHash(key, payload),
      created_at: createdAt,
    });
    // Reads the new row back in place of returning the object in memory, so the answer is checked
    // against what the database really holds.
    return settlementStatement(exchange, statementNo);
  });
}
