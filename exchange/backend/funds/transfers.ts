/*
 * Moves cash into and out of accounts and lists or exports the transfers made. A request is first
 * read and checked, then booked inside a command, where the cash movement, its ledger entries and
 * the transfer row belong together, and last announced with the finished view. Listing goes the
 * other way: SQL narrows the rows, and the generator then applies the keyword and the business
 * date before a page is cut. Both paths shape their rows through transferView.
 */
import { account, moveCash, optionalAccount } from '../accounts/accounts.ts';
import { Filter } from '../db/filter.ts';
import { insertRow, queryOne, scanList } from '../db/query.ts';
import type { FundTransferRow, TransferDirection } from '../db/schema/funds.ts';
import type { ExchangeContext, Input } from '../domain/context.ts';
import { type CsvColumn, csvTable } from '../domain/csv.ts';
import { nowIso } from '../domain/dates.ts';
import { invariant } from '../domain/errors.ts';
import { isOneOf, keywordMatcher, textField, textOf, trimmed, upperCased } from '../domain/input.ts';
import { money, toMinorUnits } from '../domain/money.ts';
import { type PageInput, readPage, slicePage } from '../domain/paging.ts';
import { makeId } from '../domain/record-numbers.ts';
import { withLedger } from '../ledger/asset-ledger.ts';
import { runCommand } from '../ledger/commands.ts';
import { enqueueIntegrationEvent } from '../ledger/outbox.ts';
import { type BusinessTimeReader, businessTimeReader } from '../trading/market-clock.ts';
import { type DateRangeInput, isInRange, narrowToRange, readDateRange } from './date-range.ts';

type TransferInput = Input<'fundAccount' | 'direction' | 'amount' | 'terminal' | 'remark' | 'idempotencyKey'>;
type TransferFilters = DateRangeInput & Input<'fundAccount' | 'direction' | 'status' | 'query'>;

interface NamedTransferRow extends FundTransferRow {
  user_name: string;
}

interface FundTransferView extends NamedTransferRow {
  transfer_direction_name: string;
  status_name: string;
  business_date: string;
  occur_time: string;
}

/**
 * In minor units: 3,000,000 is the 30,000 yuan that the error message names.
 */
const MAX_DEPOSIT = 3_000_000;
const MAX_LIST_LENGTH = 1000;
const SUCCEEDED = 2;

const DIRECTIONS: readonly TransferDirection[] = ['DEPOSIT', 'WITHDRAWAL'];

/**
 * Everything that differs between the two directions. The words are what a transfer request may
 * say, in upper case, and the sign turns the positive amount into a change of cash.
 */
const TRANSFER_KINDS = {
  DEPOSIT: {
    name: '充值',
    words: ['1', 'DEPOSIT', 'RECHARGE', 'IN'],
    sign: 1,
    eventType: 'FUND_DEPOSIT',
    topic: 'fund.deposit.completed',
  },
  WITHDRAWAL: {
    name: '提现',
    words: ['2', 'WITHDRAWAL', 'WITHDRAW', 'OUT'],
    sign: -1,
    eventType: 'FUND_WITHDRAWAL',
    topic: 'fund.withdrawal.completed',
  },
};

const STATUS_NAMES: Record<number, string> = {
  0: '未报',
  1: '已报',
  2: '成功',
  3: '失败',
  4: '待撤',
  5: '撤销',
  7: '待冲正',
  8: '已冲正',
};

const CSV_COLUMNS: CsvColumn<FundTransferView>[] = [
  ['划转单号', (transfer) => transfer.transfer_no],
  ['发生时间', (transfer) => transfer.occur_time],
  ['资金账号', (transfer) => transfer.fund_account],
  ['账户名称', (transfer) => transfer.user_name],
  ['方向', (transfer) => transfer.transfer_direction_name],
  ['金额', (transfer) => money(transfer.occur_balance)],
  ['状态', (transfer) => transfer.status_name],
  ['银行', (transfer) => transfer.bank_name],
  ['银行账号', (transfer) => transfer.bank_account_masked],
  ['通道', (transfer) => transfer.channel_name],
  ['备注', (transfer) => transfer.remark],
];

const SELECT_TRANSFERS = `
  SELECT transfer.*, accounts.user_name FROM fund_transfers transfer JOIN accounts USING (fund_account)`;

function transferView(timeOf: BusinessTimeReader, row: NamedTransferRow): FundTransferView {
  // The business date and the display time are both derived from created_at. A status without a
  // name, such as 6, is shown by its number.
  const { date, display } = timeOf(row.created_at);
  return {
    ...row,
    transfer_direction_name: TRANSFER_KINDS[row.transfer_direction].name,
    status_name: STATUS_NAMES[row.inbktrans_status] ?? `状态 ${row.inbktrans_status}`,
    business_date: date,
    occur_time: display,
  };
}

export function fundTransfer(exchange: ExchangeContext, transferNo: unknown): FundTransferView {
  const number = textOf(transferNo);
  const row = queryOne<NamedTransferRow>(exchange.db, `${SELECT_TRANSFERS} WHERE transfer_no = ?`, number);
  invariant(row, 'FUND_TRANSFER_NOT_FOUND', `资金划转 ${number} 不存在`, 404);
  return transferView(businessTimeReader(exchange), row);
}

function readTransfer(input: TransferInput) {
  // The input is put in upper case before the lookup, so "in" and "recharge" both give DEPOSIT. A
  // word in neither list leaves the direction undefined and is refused.
  const direction = DIRECTIONS.find((kind) => TRANSFER_KINDS[kind].words.includes(upperCased(input.direction)));
  invariant(direction, 'INVALID_TRANSFER_DIRECTION', '资金划转方向必须为充值或提现');
  const amount = toMinorUnits(input.amount, 'occur_balance');
  invariant(amount > 0, 'INVALID_TRANSFER_AMOUNT', '资金划转金额必须大于 0');
  invariant(
    direction !== 'DEPOSIT' || amount <= MAX_DEPOSIT,
    'DEPOSIT_LIMIT_EXCEEDED',
    '单笔充值最大值不超过 30000 元',
  );
  return {
    fundAccount: trimmed(input.fundAccount),
    direction,
    occurBalance: amount,
    terminal: textOf(input.terminal || '102'),
    remark: textField(input.remark),
  };
}

function bookTransfer(exchange: ExchangeContext, request: ReturnType<typeof readTransfer>): FundTransferView {
  const { fundAccount, direction, occurBalance } = request;
  const { sign, eventType } = TRANSFER_KINDS[direction];
  const change = sign * occurBalance;
  // A withdrawal of 5000 from 3000 available gives 3000 - 5000 = -2000 and is refused, while one
  // of exactly 3000 leaves 0 and passes.
  const covered = account(exchange, fundAccount).cash_available + change >= 0;
  invariant(covered, 'INSUFFICIENT_WITHDRAWABLE_FUNDS', '提现金额不能大于可取金额');

  const transferNo = makeId('FT');
  const now = nowIso();
  // The cash has to move inside the callback, because withLedger takes its snapshot of the account
  // before it and compares afterwards. The transfer number serves as the ledger's reference, which
  // ties the entries to this row.
  withLedger(exchange, { eventType, referenceNo: transferNo, accounts: [fundAccount] }, () => {
    moveCash(exchange, fundAccount, { available: change });
    insertRow<FundTransferRow>(exchange.db, 'fund_transfers', {
      transfer_no: transferNo,
      fund_account: fundAccount,
      transfer_direction: direction,
      occur_balance: occurBalance,
      inbktrans_status: SUCCEEDED,
      terminal: request.terminal,
      remark: request.remark,
      created_at: now,
      completed_at: now,
    });
  });
  // Read back through the join, since the view needs the account's user name, which the inserted
  // columns do not hold.
  return fundTransfer(exchange, transferNo);
}

/** A deposit or a withdrawal. It completes at once: no bank is asked. */
export function transferFunds(exchange: ExchangeContext, input: TransferInput): FundTransferView {
  const request = readTransfer(input);
  return runCommand(
    exchange,
    { scope: `FUND_TRANSFER:${request.fundAccount}`, key: input.idempotencyKey, request },
    () => {
      const transfer = bookTransfer(exchange, request);
      enqueueIntegrationEvent(exchange, {
        topic: TRANSFER_KINDS[request.direction].topic,
        aggregateType: 'FUND_TRANSFER',
        aggregateId: transfer.transfer_no,
        payload: transfer,
      });
      // Skipped when the exchange has no event bus; the integration event above is queued either
      // way.
      exchange.eventBus?.publish('fund.transfer.completed', transfer);
      return transfer;
    },
  );
}

function kindFilter(filters: TransferFilters): Filter {
  const direction = upperCased(filters.direction);
  const status = trimmed(filters.status);
  const knownDirection = !direction || isOneOf(DIRECTIONS, direction);
  invariant(knownDirection, 'INVALID_TRANSFER_DIRECTION', '资金划转方向必须为 DEPOSIT 或 WITHDRAWAL');
  // The status is still text here, so "0" counts as given and filters on 0, while a blank one adds
  // no condition. Object.hasOwn accepts only the listed numbers, not inherited names such as
  // toString.
  invariant(!status || Object.hasOwn(STATUS_NAMES, status), 'INVALID_TRANSFER_STATUS', '无效的资金划转状态');
  return new Filter().equals('transfer_direction', direction).when(status, 'inbktrans_status = ?', Number(status));
}

/**
 * As a generator it does nothing until the first row is asked for, so a bad filter also throws
 * only then.
 */
function* matchingTransfers(exchange: ExchangeContext, filters: TransferFilters): Generator<FundTransferView> {
  const filter = kindFilter(filters);
  const range = readDateRange(filters);
  // The result is dropped, so this counts on equals changing the filter itself.
  filter.equals('transfer.fund_account', optionalAccount(exchange, filters.fundAccount));
  const matches = keywordMatcher(filters.query);
  const query = {
    select: SELECT_TRANSFERS,
    filter: narrowToRange(filter, 'transfer.created_at', range),
    orderBy: 'transfer.created_at DESC, transfer_no DESC',
  };

  const timeOf = businessTimeReader(exchange);
  for (const row of scanList<NamedTransferRow>(exchange.db, query)) {
    // The keyword is tested on the raw row, which spares rows that do not match the conversion of
    // their time.
    if (!matches([row.transfer_no, row.fund_account, row.user_name, row.bank_name, row.channel_name, row.remark])) {
      continue;
    }
    const transfer = transferView(timeOf, row);
    // The SQL condition works on created_at, but the range is meant in business dates, so the
    // derived date has the final say.
    if (isInRange(transfer.business_date, range)) yield transfer;
  }
}

export function listFundTransfers(
  exchange: ExchangeContext,
  input: TransferFilters & PageInput = {},
): FundTransferView[] {
  return slicePage(matchingTransfers(exchange, input), readPage(input, 200, MAX_LIST_LENGTH));
}

/**
 * The limit and offset come after the spread and so override any in the filters: the export starts
 * at the newest match and holds at most 1000 rows.
 */
export const fundTransfersCsv = (exchange: ExchangeContext, filters: TransferFilters = {}): string =>
  csvTable(CSV_COLUMNS, listFundTransfers(exchange, { ...filters, limit: MAX_LIST_LENGTH, offset: 0 }));
