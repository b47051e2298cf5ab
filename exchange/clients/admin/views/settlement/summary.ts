/** The totals of the shown batch, or of today's trial settlement. */

import { html, type Markup } from '#runtime/markup.ts';
import { draw } from '../../../shared/elements.ts';
import { fixedPercent, number } from '../../../shared/format.ts';
import { bar, drawMetrics, figureTiles, type Metric, type Tile } from '../../../shared/pieces.ts';
import type { Answer } from '../../frame/api.ts';
import { dateTime, money } from '../../frame/format.ts';
import { auditVerdict } from '../../frame/records.ts';

type SettlementCenter = Answer<'GET /api/admin/settlement-center'>;

/** A small holding still shows as a sliver. */
const LEAST_BAR_PERCENT = 2;

/**
 * `as const` keeps the field names literal, so assetMix can use each one as a typed key into the
 * summary. The third entry of each row becomes a class name on its markup.
 */
const ASSET_KINDS = [
  ['可用资金', 'cashAvailable', 'available'],
  ['冻结资金', 'cashFrozen', 'frozen'],
  ['持仓市值', 'positionMarketValue', 'position'],
] as const;

/**
 * Words one audit result for two cases. A CLOSED batch shows its settlement number, the statement
 * counts and the time of the check; any other mode is labelled as a snapshot of the current
 * ledger, with a note that the figures still move.
 */
function auditBanner({ mode, settlement, summary, audit }: SettlementCenter): Markup {
  const isClosed = mode === 'CLOSED';
  const agreed = isClosed ? '批次与日结单一致' : '试算口径已核对';
  const counts = `已验签 ${number(summary.validStatementCount)} 户 · 异常 ${number(summary.invalidStatementCount)} 户`;
  const note = isClosed
    ? `${counts} · ${dateTime(audit.checkedAt)}`
    : '数据会随委托、成交和资金变化，正式收市后才固化哈希。';
  // The verdict pairs a text with a tone. When the audit fails, the number of issues replaces the
  // agreement text, whatever the mode.
  return auditVerdict(
    audit.ok ? [agreed, 'success'] : [`${number(audit.issues.length)} 项结算异常`, 'denied'],
    `${settlement.business_date} · ${isClosed ? settlement.settlement_no : '当前账本快照'}`,
    note,
  );
}

/**
 * The mode changes only the note under the account count. The totals come from the same fields for
 * a closed batch and a trial.
 */
function metricsOf({ mode, settlement, summary }: SettlementCenter): Metric[] {
  const accounts = mode === 'CLOSED' ? `${number(summary.validStatementCount)} 份验签通过` : '参与本次结算试算';
  const assets = `资金 ${money(summary.totalCash)} · 持仓 ${money(summary.positionMarketValue)}`;
  const trades = `${number(settlement.trade_count)} 笔 · 买卖双方各自归集`;
  const fees = `买方 ${money(summary.buyerFee)} · 卖方 ${money(summary.sellerFee)}`;
  return [
    { label: '客户账户', value: number(summary.accountCount), note: accounts, icon: '户' },
    { label: '批次总资产', value: money(summary.totalAsset), note: assets, icon: '资' },
    { label: '当日成交', value: money(settlement.trade_balance), note: trades, icon: '成' },
    { label: '交易手续费', value: money(summary.totalFee), note: fees, icon: '费' },
  ];
}

function assetMix({ summary }: SettlementCenter): Markup[] {
  return ASSET_KINDS.map(([label, field, tone]) => {
    // The divisor is at least 1, so an empty batch gives 0 / 1 * 100 = 0 and not NaN.
    const share = (summary[field] / Math.max(1, summary.totalAsset)) * 100;
    // Only the bar is raised to the minimum, and a share of zero or less gets no bar. With 5,000
    // out of 1,000,000 the share is 0.5: the bar is drawn at 2 while the printed percentage is
    // still made from 0.5.
    return html`<div class="asset-share ${tone}">
      <span>${label}</span>
      <strong>${money(summary[field])}</strong>
      ${bar(share > 0 ? Math.max(LEAST_BAR_PERCENT, share) : 0)}
      <small>${fixedPercent(share, 1)}</small>
    </div>`;
  });
}

/**
 * Each tile is a label, a value and a smaller note. Statement validity is shown only for a closed
 * batch, because a trial is worded as no formal voucher.
 */
function batchTiles({ mode, settlement, summary }: SettlementCenter): Tile[] {
  const isClosed = mode === 'CLOSED';
  const accounts = number(summary.accountCount);
  return [
    ['业务日期', settlement.business_date, isClosed ? '已完成收市' : '尚未收市'],
    isClosed
      ? ['日结单状态', `${number(summary.validStatementCount)} / ${accounts} 有效`, 'SHA-256 逐户复验']
      : ['日结单状态', `${accounts} 户试算`, '不作为正式凭证'],
    [
      '买入 / 卖出',
      `${number(summary.buyTradeCount)} / ${number(summary.sellTradeCount)} 笔`,
      `${money(summary.buyBalance)} / ${money(summary.sellBalance)}`,
    ],
    [
      '持仓快照',
      `${number(summary.positionCount)} 个账户品种`,
      `${number(summary.positionAmount)} 份 · ${money(summary.positionMarketValue)}`,
    ],
  ];
}

/**
 * Fills four separate page elements from the same answer, so the banner, metrics, shares and tiles
 * describe one state of the settlement.
 */
export function renderSummary(center: SettlementCenter): void {
  draw('settlement-center-audit', auditBanner(center));
  drawMetrics('settlement-metric-grid', metricsOf(center));
  draw('settlement-asset-mix', assetMix(center));
  draw('settlement-batch-summary', figureTiles(batchTiles(center)));
}
