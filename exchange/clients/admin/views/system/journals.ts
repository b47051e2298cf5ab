/** The two read-only journals: refused trades, and changes of assets. */

import { setText } from '../../../shared/elements.ts';
import { number } from '../../../shared/format.ts';
import { LEDGER_ASSET_NAMES, labelOf } from '../../../shared/labels.ts';
import { longText, pill, shortHash, tonedChange, twoLines } from '../../../shared/pieces.ts';
import { type Columns, drawTable } from '../../../shared/table.ts';
import { dateTime, money } from '../../frame/format.ts';
import { AUDIT_ACTION_NAMES } from '../../frame/labels.ts';
import type { Store } from '../../frame/store.ts';

type LedgerEntry = Store['ledgerEntries'][number];

/**
 * Typed by the two fields it needs, so both journals can share it although their rows differ.
 */
const timeAndNumber = (row: { created_at: string; id: number }) => twoLines(dateTime(row.created_at), `#${row.id}`);

/**
 * The asset type decides the unit: types that begin with `CASH_` are formatted as money, the rest
 * as a plain quantity. The change and the balance after it both pass through here, so they agree
 * in format.
 */
const amountOf = ({ asset_type }: LedgerEntry, value: number) =>
  asset_type.startsWith('CASH_') ? money(value) : number(value);

/**
 * A refused trade may lack an account, a stock code or a reference, so each of these falls back to
 * a dash.
 */
const REJECTION_COLUMNS: Columns<Store['riskEvents'][number]> = {
  '时间 / 序号': timeAndNumber,
  业务: (row) => labelOf(AUDIT_ACTION_NAMES, row.operation),
  账户: (row) => row.fund_account || '—',
  '拍品 / 委托': (row) => twoLines(row.stock_code || '—', row.reference_no || '—'),
  拒绝码: (row) => pill(row.error_code, 'rejected'),
  拒绝原因: (row) => longText(row.error_message),
};

/**
 * An entry without a reference shows its batch number instead, and one without a stock code is
 * labelled as cash.
 */
const LEDGER_COLUMNS: Columns<LedgerEntry> = {
  '时间 / 序号': timeAndNumber,
  '业务 / 批次': (row) => twoLines(labelOf(AUDIT_ACTION_NAMES, row.event_type), row.reference_no || row.batch_no),
  '账户 / 拍品': (row) => twoLines(row.fund_account, row.stock_code || '现金'),
  资产: (row) => labelOf(LEDGER_ASSET_NAMES, row.asset_type),
  // A plus is put before zero and positive changes; a negative one gets no prefix here. A delta of
  // 5 is prefixed with +, and -5 is left to its formatter.
  变动: (row) => tonedChange(row.delta, (row.delta < 0 ? '' : '+') + amountOf(row, row.delta)),
  变动后余额: (row) => amountOf(row, row.balance_after),
  哈希: (row) => shortHash(row.entry_hash, 12),
};

/**
 * Here the count is the number of rows held in the store, unlike the ledger's count below.
 */
export function renderRiskRejections({ riskEvents }: Store): void {
  setText('risk-rejection-count', `${riskEvents.length} 条最近记录`);
  drawTable('risk-rejection-table', { columns: REJECTION_COLUMNS, rows: riskEvents, empty: '尚无交易风控拒绝记录' });
}

/** The count is the whole ledger's; the rows are only its newest. */
export function renderLedger({ ledgerAudit, ledgerEntries }: Store): void {
  setText('ledger-count', `${number(ledgerAudit?.entryCount)} 条流水`);
  drawTable('ledger-table', { columns: LEDGER_COLUMNS, rows: ledgerEntries, empty: '尚无资产变动流水' });
}
