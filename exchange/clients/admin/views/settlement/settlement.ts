/*
 * Runs the settlement centre, which shows either a trial calculation of the current business day
 * or a closed batch. The selected settlement number in the store drives it: choosing a batch
 * changes that number and loads the centre, and the finished read redraws the batch list, the
 * summary and the statements. Selecting a statement redraws from what is already loaded, while
 * verifying one asks the backend and then reloads the centre.
 */
import { controlValue, setDisabled, setTexts, whileDisabled } from '../../../shared/elements.ts';
import { delegateClicks, on, onClick } from '../../../shared/events.ts';
import { type Choice, refillSelect } from '../../../shared/select.ts';
import { api } from '../../frame/api.ts';
import { runCheck } from '../../frame/commands.ts';
import type { AdminContext, AdminView } from '../../frame/context.ts';
import { downloadFile } from '../../frame/exports.ts';
import { scrollToCard } from '../../frame/navigation.ts';
import { readRecord } from '../../frame/newest.ts';
import { SETTLEMENT_PREVIEW } from '../../frame/store.ts';
import { attempt, toast } from '../../frame/toast.ts';
import { renderStatements } from './statements.ts';
import { renderSummary } from './summary.ts';

function renderSettlementCenter({ store }: AdminContext): void {
  const center = store.settlementCenter;
  if (!center) return;
  // A mode other than `CLOSED` is treated as a trial, which disables the export and changes the
  // button and mode labels.
  const isPreview = center.mode !== 'CLOSED';
  const batches = store.settlements.map(
    ({ settlement_no, business_date }): Choice => [settlement_no, `${business_date} · ${settlement_no}`],
  );

  // The trial comes first in the list, ahead of the stored batches, and the store's selection is
  // passed along so that refilling the options keeps the choice.
  refillSelect('settlement-batch', [[SETTLEMENT_PREVIEW, '当前业务日试算'], ...batches], store.selectedSettlementNo);
  setDisabled('settlement-export-button', isPreview);
  setTexts({
    'settlement-refresh-button': isPreview ? '重新试算' : '重新核验',
    'settlement-mode-label': isPreview ? '收市前动态试算' : '正式不可变批次',
  });
  renderSummary(center);
  renderStatements(store);
}

/** `done` and `ok` are the outcome of the check that this read follows. It stays in sight. */
function loadSettlementCenter(admin: AdminContext, done?: string, ok = true): Promise<boolean> {
  // The number is copied before the request, so the query and the message name the same batch even
  // if the selection changes while the read is under way.
  const settlementNo = admin.store.selectedSettlementNo;
  return whileDisabled('settlement-refresh-button', () =>
    attempt(() => {
      const read = api(admin, 'GET /api/admin/settlement-center', { query: { settlementNo } });
      return readRecord(admin, 'settlementCenter', read, () => {
        renderSettlementCenter(admin);
        const news = settlementNo === SETTLEMENT_PREVIEW ? '当前业务日结算试算已刷新' : '正式结算批次已重新核验';
        // After a check, its outcome comes first in the message. A failed check keeps the toast
        // marked as a failure although the reload itself succeeded.
        toast(done ? `${done}，${news}` : news, !ok);
      });
    }, done),
  );
}

/**
 * The selected statement belongs to the previous batch, so it is cleared; renderStatements then
 * falls back to the first statement of the new one.
 */
export function selectSettlement(admin: AdminContext, settlementNo: string): void {
  admin.store.selectedSettlementNo = settlementNo;
  admin.store.selectedStatementNo = undefined;
  loadSettlementCenter(admin);
}

/**
 * The card is drawn for the new statement before scrolling to it. No request is made, since the
 * loaded centre holds the statement's data.
 */
function showStatement(admin: AdminContext, statementNo: string): void {
  admin.store.selectedStatementNo = statementNo;
  renderSettlementCenter(admin);
  scrollToCard('settlement-statement-detail');
}

function verifySettlementStatement(admin: AdminContext, statementNo: string): void {
  const verify = async () => {
    const { hash_valid: ok } = await api(admin, 'GET /api/admin/statements/:statementNo/verify', {
      params: [statementNo],
    });
    return { ok, text: `日结单 ${statementNo} ${ok ? '内容哈希有效' : '验签失败'}` };
  };
  // The outcome is handed to the reload instead of being shown on its own, so that one toast can
  // tell both.
  runCheck(admin, verify, (done, ok) => loadSettlementCenter(admin, done, ok));
}

/**
 * Takes the number as an argument and not from the selection, which lets the list of closed
 * batches export a batch that is not open.
 */
export function downloadSettlementStatements(admin: AdminContext, settlementNo: string): void {
  downloadFile(admin, {
    route: 'GET /api/admin/settlements/:settlementNo/statements.csv',
    params: [settlementNo],
    fileName: `${settlementNo}-客户日结单.csv`,
    success: '客户日结单 CSV 已导出',
  });
}

export const settlementView: AdminView = {
  id: 'settlement',
  render: renderSettlementCenter,
  bind(admin) {
    on('settlement-batch', 'change', () => selectSettlement(admin, controlValue('settlement-batch')));
    onClick('settlement-refresh-button', () => loadSettlementCenter(admin));
    onClick('settlement-export-button', () => {
      const settlementNo = admin.store.selectedSettlementNo;
      // The selection in the store changes before the centre is loaded, so the button's state may
      // still describe the previous batch. The number is therefore checked again at the click.
      if (settlementNo !== SETTLEMENT_PREVIEW) downloadSettlementStatements(admin, settlementNo);
    });
    // Typing redraws the statements only, leaving the batch select and the summary as they are.
    on('settlement-statement-search', 'input', () => renderStatements(admin.store));
    delegateClicks('settlement-statement-table', {
      'data-statement-detail': (statementNo) => showStatement(admin, statementNo),
      'data-verify-statement': (statementNo) => verifySettlementStatement(admin, statementNo),
    });
  },
};
