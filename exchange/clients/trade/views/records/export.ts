/** The server writes the file; it is saved only once its hash has been computed again on the device. */
import { html } from '#runtime/markup.ts';
import { appFetch } from '../../../shared/account.ts';
import { saveFile } from '../../../shared/download.ts';
import { asNumber } from '../../../shared/numbers.ts';
import { closeSheet, openSheet, setConfirmButton } from '../../frame/sheet.ts';
import { refuse, toast } from '../../frame/toast.ts';
import { rows, warning } from '../../kit/blocks.ts';
import { hashLine, verdict } from '../../kit/ledger.ts';
import { recordDateRange, recordDateSummary } from '../../kit/period.ts';
import { type RecordExportReceipt, state } from '../../state.ts';
import { isSha256, keepExportReceipt, ownExportReceipt, updateRecordExportReceipt } from './export-receipt.ts';
import { PROOF_NAMES, SIDE_NAMES, TYPE_NAMES } from './filter-names.ts';
import { filteredTradingTimeline, recordFilter } from './timeline.ts';

/**
 * Used when the sheet opens and again after a download, so the button returns to exactly the same
 * text.
 */
const CONFIRM_LABEL = '下载 CSV';

/**
 * The confirmation sheet and the receipt share this wording, so both describe the filters alike.
 */
const sideAndProof = () => `${SIDE_NAMES[state.recordDirectionFilter]} · ${PROOF_NAMES[state.recordProofFilter]}`;

/**
 * Sends the filter conditions, not the rows on the page. recordFilter is spread last, so a key it
 * shared with the account or the dates would win.
 */
function recordExportPayload() {
  const { start, end } = recordDateRange();
  return { fund_account: state.account, start_date: start, end_date: end, ...recordFilter() };
}

/**
 * Returns the whole response because the caller needs its headers for the receipt and its body for
 * the file.
 */
async function requestExport(): Promise<Response> {
  const response = await appFetch('/api/mobile/trading-records/export', {
    method: 'POST',
    headers: { 'content-type': 'application/json' },
    body: JSON.stringify(recordExportPayload()),
  });
  if (response.ok) return response;
  // An error body that is not JSON gives null here, and the general message is thrown instead of a
  // parse error.
  const failure = await response.json().catch(() => null);
  throw new Error(failure?.message || '交易记录导出失败');
}

async function sha256Blob(blob: Blob): Promise<string> {
  // Browsers offer crypto.subtle only in secure contexts. Without it the hash cannot be computed,
  // so the export stops before anything is saved.
  if (!crypto.subtle?.digest) throw new Error('当前浏览器不支持导出文件完整性校验');
  const digest = await crypto.subtle.digest('SHA-256', await blob.arrayBuffer());
  // Each byte becomes two lowercase digits, so 10 turns into 0a. Without the padding the text
  // could be shorter than 64 characters and would not match the header.
  return Array.from(new Uint8Array(digest), (byte) => byte.toString(16).padStart(2, '0')).join('');
}

/** What the answer says of its file. Nothing of it has been checked yet. */
function claimedReceipt(headers: Headers, file: Blob): RecordExportReceipt {
  // An absent header gives null, which isSha256 rejects. It also rejects capital letters, so an
  // accepted hash has the same form as the output of sha256Blob.
  const sha256 = headers.get('X-Export-SHA256');
  const filterSha256 = headers.get('X-Export-Filter-SHA256');
  if (!isSha256(sha256) || !isSha256(filterSha256)) throw new Error('导出响应缺少可信哈希');
  // Takes the extended file name up to the next semicolon and decodes it below: a%20b.csv becomes
  // "a b.csv". A malformed escape makes decodeURIComponent throw, which ends the export before
  // saving.
  const encodedName = headers.get('Content-Disposition')?.match(/filename\*=UTF-8''([^;]+)/i)?.[1];
  return {
    account: state.account,
    filename: encodedName ? decodeURIComponent(encodedName) : '交易记录.csv',
    count: asNumber(headers.get('X-Record-Count')),
    total: asNumber(headers.get('X-Record-Total')),
    truncated: headers.get('X-Record-Truncated') === 'true',
    size: file.size,
    sha256,
    filterSha256,
    exportedAt: headers.get('X-Exported-At') || new Date().toISOString(),
    period: recordDateSummary(),
    scope: `${TYPE_NAMES[state.recordTab]} · ${sideAndProof()}`,
  };
}

/**
 * The steps depend on their order: read the answer, check the hash, save, keep the receipt, then
 * close the sheet. An error before saving skips the rest, leaves the sheet open and passes to the
 * caller once the button is restored.
 */
async function downloadTradingRecords(): Promise<void> {
  setConfirmButton('正在生成…', { busy: true });
  try {
    const response = await requestExport();
    const file = await response.blob();
    const receipt = claimedReceipt(response.headers, file);

    setConfirmButton('正在校验…', { busy: true });
    // Hashes the bytes actually received and compares them with the header, so a file altered or
    // cut short on the way is not saved.
    if ((await sha256Blob(file)) !== receipt.sha256) throw new Error('导出文件完整性校验失败，已阻止保存');

    // Saved first: a file that the host refuses must leave no receipt.
    saveFile(receipt.filename, file);
    // Has to come before updateRecordExportReceipt, which draws its card from the receipt stored
    // in state.
    keepExportReceipt(receipt);
    closeSheet();
    updateRecordExportReceipt();
    toast(`已导出 ${receipt.count} 条，SHA-256 校验通过${receipt.truncated ? '（最多 5000 条）' : ''}`);
  } finally {
    // Runs after success and failure alike, so a failed attempt does not leave the button busy.
    setConfirmButton(CONFIRM_LABEL);
  }
}

export function confirmTradingRecordExport() {
  // Counts the timeline held by the page. The receipt later takes its count from the response
  // headers, so the two numbers can differ.
  const count = filteredTradingTimeline().length;
  if (count === 0) return refuse('当前筛选下没有可导出的交易记录');
  openSheet({
    kicker: '账户数据导出',
    title: `导出 ${count} 条交易记录`,
    body: html`
      ${rows([
        ['查询账期', recordDateSummary()],
        ['记录类型', TYPE_NAMES[state.recordTab]],
        ['方向 / 凭证', sideAndProof()],
        ['关键词', state.recordSearch.trim() || '未设置'],
      ])}
      ${warning('文件由后端按照当前资金账户重新查询生成，不读取页面缓存。CSV 已处理公式注入字符；请妥善保管下载后的交易数据。')}`,
    confirm: CONFIRM_LABEL,
    tone: 'green',
    onConfirm: downloadTradingRecords,
  });
}

/**
 * The attribute holds the full hash, so copying does not depend on how hashLine displays it.
 */
const copyableHash = (label: string, hash: string) => html`
  <div class="list-row boxed">
    ${hashLine(label, hash)}
    <button class="small-button" data-copy-export-hash="${hash}">复制</button>
  </div>`;

export function openRecordExportReceipt() {
  // A receipt kept under another account counts as none, so switching accounts leads to this
  // refusal.
  const receipt = ownExportReceipt();
  if (!receipt) return refuse('当前账户没有最近导出回执');
  // size is in bytes and is shown divided by 1024 to one decimal: 1536 reads as 1.5 KB.
  const { count, total, truncated, size } = receipt;
  openSheet({
    kicker: '可信导出回执',
    title: 'CSV 完整性校验通过',
    body: html`
      ${verdict(true, '浏览器复算哈希与服务端一致', `${count} 条记录 · ${(size / 1024).toFixed(1)} KB`)}
      ${rows([
        ['文件名称', receipt.filename],
        ['导出时间', receipt.exportedAt],
        ['查询账期', receipt.period],
        ['记录范围', receipt.scope],
        ['实际 / 查询', `${count} / ${total} 条${truncated ? ' · 已截断' : ''}`],
      ])}
      ${copyableHash('文件 SHA-256', receipt.sha256)}
      ${copyableHash('筛选条件 SHA-256', receipt.filterSha256)}
      ${warning('该回执保存在当前浏览器，仅证明下载文件与本次后端响应一致；文件内容仍应按照客户交易数据妥善保管。')}`,
    confirm: '完成核对',
    tone: 'green',
  });
}
