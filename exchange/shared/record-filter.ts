/** The filters of the records view. The client and the export apply the same ones, so a file holds what was shown. */

export const RECORD_TABS = ['ALL', 'ENTRUSTS', 'TRADES', 'BATCHES'] as const;
export const RECORD_SIDES = ['ALL', 'BUY', 'SELL'] as const;
export const RECORD_PROOFS = ['ALL', 'READY', 'PENDING', 'ATTENTION'] as const;
export const RECORD_ORDER_STATUSES = ['ALL', 'ACTIVE', 'FILLED', 'CANCELLED'] as const;

export interface RecordFilter {
  tab: (typeof RECORD_TABS)[number];
  side: (typeof RECORD_SIDES)[number];
  proof: (typeof RECORD_PROOFS)[number];
  /** Counts in the orders tab only. */
  status: (typeof RECORD_ORDER_STATUSES)[number];
  query: string;
}

type ProofClass = Exclude<RecordFilter['proof'], 'ALL'>;

/** What the filters read of a timeline item. */
interface FilterableRecord {
  type: string;
  side: string;
  status: string;
  status_name: string;
  active: boolean;
  receipt_available: boolean;
  stock_name: string;
  stock_code: string;
  reference_no: string;
  execution_no?: string | null;
}

export const PROOF_LABELS: Record<ProofClass, string> = { READY: '可核验', PENDING: '待补录', ATTENTION: '需关注' };

/**
 * ALL has no entry here, so a lookup is valid only after the tab has been found to be something
 * else.
 */
const TYPE_OF_TAB = { ENTRUSTS: 'ENTRUST', TRADES: 'TRADE', BATCHES: 'EXECUTION_BATCH' };

const ORDER_STATUS_TESTS: Record<RecordFilter['status'], (record: FilterableRecord) => boolean> = {
  ALL: () => true,
  ACTIVE: ({ active }) => active,
  // Status codes are compared as text, so a numeric 8 would match nothing. An order that is not
  // active and has none of the codes 8, 5 or 6 appears under ALL only.
  FILLED: ({ status }) => status === '8',
  CANCELLED: ({ status }) => status === '5' || status === '6',
};

export function proofClass({ type, status, receipt_available }: FilterableRecord): ProofClass {
  // The receipt is tested first, so an INVALID batch without one counts as PENDING, not ATTENTION.
  if (!receipt_available) return 'PENDING';
  return type === 'EXECUTION_BATCH' && (status === 'INVALID' || status === 'LEGACY') ? 'ATTENTION' : 'READY';
}

/**
 * Joining turns a null or undefined execution_no into an empty string, so the word "null" never
 * becomes searchable. A keyword with a space in it can match across two neighbouring fields.
 */
const searchText = (record: FilterableRecord) =>
  [record.stock_name, record.stock_code, record.reference_no, record.execution_no, record.status_name]
    .join(' ')
    .toLowerCase();

/**
 * Returns a new array in timeline order and leaves the input alone. The text test stands last, so
 * the search string is built only for records that passed the others.
 */
export function filterRecords<Item extends FilterableRecord>(timeline: readonly Item[], filter: RecordFilter): Item[] {
  const { tab, side, proof, status } = filter;
  // A blank query becomes the empty string, which is part of any text, so it excludes nothing.
  const keyword = filter.query.trim().toLowerCase();
  return timeline.filter(
    (record) =>
      (tab === 'ALL' || record.type === TYPE_OF_TAB[tab]) &&
      (side === 'ALL' || record.side === side) &&
      (proof === 'ALL' || proofClass(record) === proof) &&
      (tab !== 'ENTRUSTS' || ORDER_STATUS_TESTS[status](record)) &&
      searchText(record).includes(keyword),
  );
}
