/*
 * Exports a member's trading records as a CSV download. The route normalises the filter, admits
 * the member, reads the timeline for the chosen dates, narrows it with filterRecords and writes
 * the matches up to a limit. Response headers carry the counts, whether rows were cut off, and
 * hashes of the file and of the filter together with the account.
 */
import { cutText } from '#runtime/text.ts';
import {
  filterRecords,
  PROOF_LABELS,
  proofClass,
  RECORD_ORDER_STATUSES,
  RECORD_PROOFS,
  RECORD_SIDES,
  RECORD_TABS,
} from '../../shared/record-filter.ts';
import { type CsvColumn, csvTable, quotedCsvCell } from '../domain/csv.ts';
import { isDashedDate, nowIso } from '../domain/dates.ts';
import { DomainError } from '../domain/errors.ts';
import { sha256Hex } from '../domain/hashing.ts';
import { type Fields, isOneOf, textOf, trimmed } from '../domain/input.ts';
import { money } from '../domain/money.ts';
import type { ExchangeService } from '../exchange-service.ts';
import type { TimelineItem } from '../records/trading-records.ts';
import type { Router } from '../system/router.ts';
import { admitMember, type MemberAccess } from './member-account.ts';
import { bodyOf } from './request-fields.ts';

type ExportFilter = ReturnType<typeof readExportFilter>;

/**
 * Up to 10,000 records are requested before filtering, and up to 5000 matches are written. The
 * total in the headers therefore counts matches among the records read, not beyond them.
 */
const MOST_RECORDS_READ = 10_000;
const MOST_ROWS_WRITTEN = 5000;
const MAX_QUERY_LENGTH = 120;

const TYPE_LABELS = { ENTRUST: '委托', TRADE: '成交', EXECUTION_BATCH: '原子批次' };
const SIDE_LABELS = { BUY: '买入', SELL: '卖出' };

/**
 * A batch row refers to itself, a trade to the execution it came from, and an order has no batch,
 * so its cell stays empty.
 */
function batchOf(item: TimelineItem): string {
  if (item.type === 'EXECUTION_BATCH') return item.reference_no;
  return item.type === 'TRADE' ? item.execution_no : '';
}

/**
 * The order of the pairs is the order of the columns. Not every kind of record has a fee or a
 * settlement amount, so those cells stay empty instead of showing zero.
 */
const COLUMNS: CsvColumn<TimelineItem>[] = [
  ['业务日期', (item) => item.business_date],
  ['发生时间', (item) => item.occurred_at],
  ['记录类型', (item) => TYPE_LABELS[item.type]],
  ['业务编号', (item) => item.reference_no],
  ['关联批次', batchOf],
  ['拍品代码', (item) => item.stock_code],
  ['拍品名称', (item) => item.stock_name],
  ['方向', (item) => SIDE_LABELS[item.side]],
  ['状态', (item) => item.status_name],
  ['价格', (item) => money(item.price)],
  ['数量', (item) => item.quantity],
  ['成交数量', (item) => item.filled_quantity],
  ['金额', (item) => money(item.amount)],
  ['手续费', (item) => ('fee' in item ? money(item.fee) : '')],
  ['结算金额', (item) => ('settlement_amount' in item ? money(item.settlement_amount) : '')],
  ['凭证状态', (item) => PROOF_LABELS[proofClass(item)]],
];

const invalidFilter = () => new DomainError('INVALID_TRADING_RECORD_EXPORT_FILTER', '交易记录导出筛选条件无效');

/**
 * A missing or empty value means ALL, so each list of choices has to contain ALL. Other text is
 * upper-cased first, which lets "filled" match FILLED.
 */
function readChoice<Choice>(choices: readonly Choice[], value: unknown): Choice {
  const choice = textOf(value || 'ALL').toUpperCase();
  if (!isOneOf(choices, choice)) throw invalidFilter();
  return choice;
}

/**
 * A blank date is returned as the empty text and means that this end of the period is open.
 */
function readDate(value: unknown): string {
  const date = trimmed(value);
  if (date && !isDashedDate(date)) throw invalidFilter();
  return date;
}

/** The order of the keys is part of the filter's hash. */
function readExportFilter(body: Fields) {
  const start_date = readDate(body.start_date);
  const end_date = readDate(body.end_date);
  // Dashed dates sort correctly as text. An empty start sorts before any date and passes, but an
  // empty end has to be exempted, or "2026-03-02" > "" would refuse an open period.
  if (end_date && start_date > end_date) throw invalidFilter();
  // A query that is too long is cut, not refused, and the hash covers the cut form.
  return {
    start_date,
    end_date,
    tab: readChoice(RECORD_TABS, body.tab),
    side: readChoice(RECORD_SIDES, body.side),
    proof: readChoice(RECORD_PROOFS, body.proof),
    status: readChoice(RECORD_ORDER_STATUSES, body.status),
    query: cutText(trimmed(body.query), MAX_QUERY_LENGTH),
  };
}

/**
 * An end date of 2026-03-31 alone gives 交易记录_最早_2026-03-31.csv. Header values cannot carry these
 * characters directly, so filename* holds them percent-encoded, and the plain filename is the
 * fallback for clients that do not read it.
 */
function contentDisposition({ start_date, end_date }: ExportFilter): string {
  const period = start_date || end_date ? `${start_date || '最早'}_${end_date || '最新'}` : '全部账期';
  const fileName = encodeURIComponent(`交易记录_${period}.csv`);
  return `attachment; filename="trading-records.csv"; filename*=UTF-8''${fileName}`;
}

function exportRecords(service: ExchangeService, fundAccount: string, filter: ExportFilter) {
  const { timeline } = service.tradingRecordsForAccount({
    fundAccount,
    startDate: filter.start_date,
    endDate: filter.end_date,
    limit: MOST_RECORDS_READ,
  });
  const matches = filterRecords(timeline, filter);
  const rows = matches.slice(0, MOST_ROWS_WRITTEN);
  const csv = csvTable(COLUMNS, rows, { cell: quotedCsvCell });
  // The file's hash is taken over the very text that is sent, so csv must not change after this
  // point. With 5001 matches the headers say 5000 written, 5001 in total and truncated.
  const evidence = {
    'Content-Disposition': contentDisposition(filter),
    'X-Record-Count': rows.length,
    'X-Record-Total': matches.length,
    'X-Record-Truncated': matches.length > rows.length,
    'X-Export-SHA256': sha256Hex(csv),
    'X-Export-Filter-SHA256': sha256Hex(JSON.stringify({ fund_account: fundAccount, ...filter })),
    'X-Exported-At': nowIso(),
  };
  return { csv, evidence };
}

/** The file comes with its hash, which the client checks before it lets the member save it. */
export function registerRecordsExport(router: Router, access: MemberAccess): void {
  router.post('/api/mobile/trading-records/export', (request, reply) => {
    // Read before the member is admitted, so a bad filter is refused without touching any account.
    const filter = readExportFilter(bodyOf(request));
    const fundAccount = admitMember(access, reply);
    if (fundAccount === undefined) return;
    const { csv, evidence } = exportRecords(access.service, fundAccount, filter);
    // Scripts from another origin can read these headers only if they are listed as exposed. The
    // list is taken from the keys of evidence, so a header added there is exposed as well.
    reply
      .headers(evidence)
      .header('Access-Control-Expose-Headers', Object.keys(evidence).join(', '))
      .header('Cache-Control', 'no-store')
      .type('text/csv; charset=utf-8')
      .send(csv);
  });
}
