/*
 * Shows the evidence for one execution batch in a dialog: its plan fingerprints, its ledger state
 * and its fills. Opening puts up a neutral checking state first, then asks the server and replaces
 * that state with the answer or an error. The batch number kept in the store ties the two halves
 * together: an answer is drawn only while its batch is still the selected one, and dismissing the
 * dialog clears the number.
 */
import { html, type Markup, type MarkupValue } from '#runtime/markup.ts';
import { byId, closeDialog, draw, openDialog, setShown, setTexts } from '../../../shared/elements.ts';
import { onDismiss } from '../../../shared/events.ts';
import { number } from '../../../shared/format.ts';
import { facts, pill, type Status, setPill, twoLines } from '../../../shared/pieces.ts';
import { type Columns, drawTable } from '../../../shared/table.ts';
import { messageOf } from '../../../shared/toast.ts';
import { type Answer, api, codeOf } from '../../frame/api.ts';
import type { AdminContext } from '../../frame/context.ts';
import { dateTime, money } from '../../frame/format.ts';
import { toastError } from '../../frame/toast.ts';
import { type Batch, fillPath, PLAN_STATUSES, takerSide, turnoverCell } from './batches.ts';

type Evidence = Answer<'GET /api/admin/execution-batches/:executionNo'>;
type Fill = Evidence['fills'][number];

const DIALOG = 'execution-batch-dialog';

/**
 * The look becomes a class name on the fingerprint card, and the result is the text in it.
 */
const FINGERPRINT_RESULTS: Record<Batch['plan_status'], [look: string, result: string]> = {
  LEGACY: ['checking', '旧批次无存储值'],
  VERIFIED: ['valid', '双向核验一致'],
  INVALID: ['invalid', '双向核验不一致'],
};

/**
 * An unavailable ledger is reported before its hash is looked at, so the hash verdict is given
 * only for entries that exist. The error code stands in the pill when there is one.
 */
function ledgerPill({ ledger }: Fill): Markup {
  if (!ledger.available) return pill(ledger.error_code || '凭证缺失', 'denied');
  return ledger.hash_valid ? pill(`${ledger.entry_count} 条分录有效`, 'success') : pill('分录哈希异常', 'denied');
}

const FILL_COLUMNS: Columns<Fill> = {
  '成交 / 盘口委托': (fill) =>
    twoLines(fill.business_no, `${fill.matched_entrust_no || '无关联委托'} · ${dateTime(fill.executed_at)}`),
  对手方: (fill) => fill.counterparty_account || '无法识别',
  价格: (fill) => money(fill.price),
  数量: (fill) => number(fill.amount),
  '成交额 / 结算额': turnoverCell,
  主动方账本: ledgerPill,
};

/**
 * Also hides the block: a batch without issue codes joins to an empty text, and the heading alone
 * is not worth showing.
 */
function showIssue(heading: string, text: string): void {
  draw('execution-batch-issues', html`<div>${twoLines(heading, text)}</div>`);
  setShown('execution-batch-issues', text !== '');
}

function showFingerprints([look, result]: [string, string], stored: string, computed: string): void {
  byId('execution-batch-fingerprint').className = `fingerprint-card ${look}`;
  setTexts({
    'execution-batch-hash-result': result,
    'execution-batch-stored-hash': stored,
    'execution-batch-computed-hash': computed,
  });
}

/**
 * Overwrites what the previous batch left behind, table and issues included. Otherwise its
 * evidence would stand under the new batch's number until the answer came.
 */
function showChecking(executionNo: string): void {
  setTexts({
    'execution-batch-title': executionNo,
    'execution-batch-generated': '服务端实时重建证据',
    'execution-batch-fill-count': '',
    'execution-batch-canonical-plan': '{}',
  });
  setPill('execution-batch-plan-status', '正在重算计划指纹', 'pending');
  setPill('execution-batch-ledger-status', '正在核对资产凭证', 'pending');
  draw('execution-batch-overview', '');
  setShown('execution-batch-issues', false);
  showFingerprints(['checking', '核验中'], '读取中', '重算中');
  drawTable('execution-batch-fills', { columns: FILL_COLUMNS, rows: [], empty: '正在读取逐笔路径' });
}

function overview(batch: Batch): MarkupValue {
  // The boundary price comes from the plan's metadata, so a batch without a plan gets a text
  // instead of an amount.
  return facts([
    ['主动账户', batch.taker_account],
    ['拍品', `${batch.stock_name} · ${batch.stock_code}`],
    ['交易方向', takerSide(batch)[0]],
    ['成交路径', fillPath(batch)],
    ['成交 / 结算', `${money(batch.balance)} / ${money(batch.settlement_amount)}`],
    ['价格边界', batch.plan_available ? money(batch.boundary_price) : '旧批次无元数据'],
  ]);
}

function showEvidence({ batch, evidence, fills, generated_at }: Evidence): void {
  const ledger: Status = batch.ledger_complete ? ['主动方账本完整', 'success'] : ['主动方账本异常', 'denied'];
  setTexts({
    'execution-batch-generated': `${dateTime(generated_at)} 服务端重建`,
    'execution-batch-fill-count': `${fills.length} 笔`,
    'execution-batch-canonical-plan': JSON.stringify(evidence.canonical_plan ?? {}, null, 2),
  });
  // A status that the table does not know is shown by its raw code in a neutral tone.
  setPill('execution-batch-plan-status', ...(PLAN_STATUSES[batch.plan_status] ?? [batch.plan_status, 'done']));
  setPill('execution-batch-ledger-status', ...ledger);
  draw('execution-batch-overview', overview(batch));
  showIssue('核验提示', batch.issue_codes.join(' · '));
  // Here an unknown status falls back to INVALID, so it can never look verified.
  showFingerprints(
    FINGERPRINT_RESULTS[batch.plan_status] ?? FINGERPRINT_RESULTS.INVALID,
    evidence.stored_plan_hash || '无计划元数据',
    evidence.computed_plan_hash || '无法重算',
  );
  drawTable('execution-batch-fills', { columns: FILL_COLUMNS, rows: fills, empty: '批次没有逐笔成交' });
}

/**
 * Trims the number first and refuses a blank one before the store or the dialog is touched.
 */
export async function openExecutionBatchDetail(admin: AdminContext, batchNumber: string): Promise<void> {
  const executionNo = batchNumber.trim();
  if (!executionNo) return toastError('原子执行批次号无效');

  admin.store.selectedExecutionBatch = executionNo;
  // Guards against late answers. If batch A is opened and then B before A has answered, the store
  // holds B, so A's answer is dropped. Closing the dialog sets the number to undefined, which
  // drops a pending answer in the same way.
  const isStillShown = () => admin.store.selectedExecutionBatch === executionNo;
  showChecking(executionNo);
  openDialog(DIALOG);
  try {
    const evidence = await api(admin, 'GET /api/admin/execution-batches/:executionNo', { params: [executionNo] });
    if (isStillShown()) showEvidence(evidence);
  } catch (error) {
    // A failure of a batch that is no longer shown must not mark the current one as failed.
    if (!isStillShown()) return;
    setPill('execution-batch-plan-status', '证据读取失败', 'denied');
    showIssue(codeOf(error), messageOf(error));
  }
}

export function bindBatchDialog(admin: AdminContext): void {
  onDismiss(DIALOG, ['execution-batch-dialog-close', 'execution-batch-dialog-done'], () => {
    // Cleared along with the close, so that an answer still under way finds no match and draws
    // nothing.
    admin.store.selectedExecutionBatch = undefined;
    closeDialog(DIALOG);
  });
}
