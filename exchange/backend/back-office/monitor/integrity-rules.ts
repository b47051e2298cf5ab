/*
 * Holds the monitor's rules about stored data: each reruns a check, such as a hash chain, an
 * inventory audit or a database self-check, and turns failures into a finding. Most findings give
 * the full number of issues in the message and a short sample in the details, which keeps the
 * stored alert small. The rules are listed without a severity, which is added to all of them at
 * the end. Execution batches can yield several findings in a round, the other rules one at most.
 */
import { auctionInventoryAudit } from '../../auctions/inventory-audit.ts';
import { failingRows } from '../../db/proven-rows.ts';
import { OUTBOX_HASHES } from '../../ledger/outbox.ts';
import { logisticsAudit } from '../../pickup/logistics-audit.ts';
import { type AuditedBatch, executionBatchAudit } from '../../records/execution-audit.ts';
import { returnAudit } from '../../records/return-audit.ts';
import { adminAuditIntegrity } from '../audit/verification.ts';
import { runSelfCheck } from '../backups/inspection.ts';
import { isConservationIssue } from '../settlement/asset-audit.ts';
import { listReconciliations } from '../settlement/reconciliation.ts';
import { listBusinessDaySettlements } from '../settlement/settlements.ts';
import { STATEMENT_HASHES } from '../settlement/statements.ts';
import type { Finding, MonitorRule, Scene } from './scene.ts';

const MAX_REHASHED_ROWS = 10_000;
const MAX_AUDITED_BATCHES = 5000;
const MAX_BATCH_ALERTS = 100;

/** A finding that counts an audit's issues and shows the first of them; nothing when there are none. */
function issuesFinding(issues: readonly unknown[], shown: number, message: (count: number) => string) {
  // With 120 issues and `shown` at 20, the message says 120 and the details hold the first 20.
  return issues.length > 0 && { message: message(issues.length), details: { issues: issues.slice(0, shown) } };
}

function damagedDatabase({ db }: Scene) {
  // The quick check leaves out comparing indexes with their tables, so it costs less than the full
  // check that backups get.
  const quickCheck = runSelfCheck(db, 'quick_check');
  return quickCheck !== 'ok' && { message: 'SQLite quick_check 未通过', details: { quickCheck } };
}

function brokenAuditChain({ service }: Scene) {
  const { ok, issues, firstBrokenId, headHash } = adminAuditIntegrity(service);
  if (ok) return undefined;
  return {
    message: `管理操作证据链在回执 #${firstBrokenId} 检测到 ${issues.length} 项异常`,
    details: { firstBrokenId, headHash, issues: issues.slice(0, 20) },
  };
}

function tamperedEvidence({ adminWorkItems }: Scene) {
  // Without work items in the scene there is nothing to check, and the rule stays quiet.
  const integrity = adminWorkItems?.evidenceIntegrity();
  if (!integrity || integrity.ok) return undefined;
  const { issues, firstBrokenEvidenceId, firstBrokenWorkNo } = integrity;
  return {
    message: `任务证据或核验签署存在 ${issues.length} 项哈希异常`,
    details: { firstBrokenEvidenceId, firstBrokenWorkNo, issues: issues.slice(0, 20) },
  };
}

/**
 * The batch number is the target, so each failing batch has an alert of its own that opens and
 * resolves separately. `executionNo` and `issueCodes` are among the details that work items read,
 * so keep their names.
 */
const batchFinding = (batch: AuditedBatch): Finding => ({
  message: `原子执行批次 ${batch.execution_no} 存在计划指纹或主动方账本异常`,
  target: batch.execution_no,
  details: {
    executionNo: batch.execution_no,
    takerAccount: batch.taker_account,
    stockCode: batch.stock_code,
    side: batch.side,
    planStatus: batch.plan_status,
    ledgerComplete: batch.ledger_complete,
    storedPlanHash: batch.plan_hash,
    computedPlanHash: batch.computed_plan_hash,
    issueCodes: batch.issue_codes,
    businessNos: batch.business_nos,
    executedAt: batch.executed_at,
  },
});

function failingBatches({ service }: Scene): Finding[] {
  const { batches } = executionBatchAudit(service, { limit: MAX_AUDITED_BATCHES });
  // An invalid plan or an incomplete ledger is enough to fail. The filter runs before the cut, so
  // sound batches do not use up the 100 places.
  const failing = batches.filter((batch) => batch.plan_status === 'INVALID' || !batch.ledger_complete);
  return failing.slice(0, MAX_BATCH_ALERTS).map(batchFinding);
}

function failedReconciliation({ service }: Scene) {
  // The latest run alone decides: once a newer one has not failed, an earlier failure is no longer
  // reported. With no run at all there is no finding.
  const [latest] = listReconciliations(service, { limit: 1 });
  if (latest?.status !== 'FAILED') return undefined;
  return {
    message: `最近一次日终对账 ${latest.business_date} 失败`,
    target: String(latest.id),
    details: { businessDate: latest.business_date, createdAt: latest.created_at },
  };
}

function settlementIssues({ db, service }: Scene) {
  // Compares the statement count kept in the settlement's summary with the count given beside it.
  // A summary without a count is passed over, as there is nothing to compare.
  const miscounted = listBusinessDaySettlements(service, { limit: 365 })
    .map((settlement) => ({
      settlementNo: settlement.settlement_no,
      issue: 'STATEMENT_COUNT_MISMATCH',
      expected: settlement.summary.statement_count,
      actual: settlement.statement_count,
    }))
    .filter(({ expected, actual }) => expected !== undefined && expected !== actual);
  const altered = failingRows(db, STATEMENT_HASHES, MAX_REHASHED_ROWS).map((row) => ({
    statementNo: row.statement_no,
    settlementNo: row.settlement_no,
    fundAccount: row.fund_account,
    issue: 'CONTENT_HASH_MISMATCH',
  }));
  // Wrong counts come first, so they take their places before altered statements when the rule
  // shows the first 50.
  return [...miscounted, ...altered];
}

function alteredOutboxEvents({ db }: Scene) {
  const altered = failingRows(db, OUTBOX_HASHES, MAX_REHASHED_ROWS);
  if (!altered.length) return undefined;
  // The message counts all the failing rows returned, while the details name up to 50 events.
  return {
    message: `持久化集成事件存在 ${altered.length} 项内容哈希异常`,
    details: { events: altered.slice(0, 50).map((row) => row.event_no) },
  };
}

/**
 * An entry without a target must set one in its findings, as the execution batches and the failed
 * reconciliation do.
 */
const RULES: Omit<MonitorRule, 'severity'>[] = [
  { code: 'DATABASE_INTEGRITY', target: 'exchange.sqlite', find: damagedDatabase },
  {
    code: 'LEDGER_INTEGRITY',
    target: 'asset-ledger',
    find: ({ books }) => issuesFinding(books.ledger.issues, 20, (count) => `账务哈希链存在 ${count} 项异常`),
  },
  { code: 'ADMIN_AUDIT_INTEGRITY', target: 'admin-audit-chain', find: brokenAuditChain },
  { code: 'WORK_ITEM_EVIDENCE_INTEGRITY', target: 'work-item-evidence', find: tamperedEvidence },
  { code: 'EXECUTION_BATCH_INTEGRITY', find: failingBatches },
  {
    code: 'ASSET_CONSERVATION',
    target: 'business-ledger',
    // What the asset audit takes over from the other audits has rules of its own.
    find: ({ books }) =>
      issuesFinding(books.assetAudit.issues.filter(isConservationIssue), 20, (count) => `资产守恒存在 ${count} 项异常`),
  },
  {
    code: 'AUCTION_INVENTORY_INTEGRITY',
    target: 'auction-inventory',
    find: ({ service }) =>
      issuesFinding(auctionInventoryAudit(service).issues, 50, (count) => `拍卖活动库存存在 ${count} 项异常`),
  },
  {
    code: 'LOGISTICS_INTEGRITY',
    target: 'logistics',
    find: ({ service }) => issuesFinding(logisticsAudit(service).issues, 50, (count) => `配送物流存在 ${count} 项异常`),
  },
  {
    code: 'TRADE_RETURN_INTEGRITY',
    target: 'trade-returns',
    find: ({ service }) => issuesFinding(returnAudit(service).issues, 50, (count) => `成交退货存在 ${count} 项异常`),
  },
  { code: 'RECONCILIATION_FAILED', find: failedReconciliation },
  {
    code: 'SETTLEMENT_STATEMENT_INTEGRITY',
    target: 'settlement-statements',
    // Takes the whole scene, since the settlement check needs both the database and the service.
    find: (scene) => issuesFinding(settlementIssues(scene), 50, (count) => `客户日结单存在 ${count} 项完整性异常`),
  },
  { code: 'OUTBOX_INTEGRITY', target: 'integration-outbox', find: alteredOutboxEvents },
];

/** Stored data that no longer proves itself. That is always critical. */
export const INTEGRITY_RULES: MonitorRule[] = RULES.map((rule) => ({ ...rule, severity: 'CRITICAL' }));
