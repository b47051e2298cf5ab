/*
 * Reads the state of the exchange as one flat record of numbers, which the request metrics print
 * as Prometheus gauges. Plain table counts come straight from SQL, while the ledger, auction and
 * outbox figures are taken from one summary object each, so figures from the same source belong to
 * the same reading. Audit verdicts become flags, since a gauge holds a number.
 */
import { auctionInventoryAudit } from '../../auctions/inventory-audit.ts';
import { queryNumber } from '../../db/query.ts';
import type { ExchangeContext } from '../../domain/context.ts';
import { toFlag } from '../../domain/input.ts';
import { ledgerAudit } from '../../ledger/audit.ts';
import { outboxSummary } from '../../ledger/outbox.ts';
import { IS_ACTIVE } from '../../trading/queries.ts';
import { listAdminApprovals } from '../approvals/records.ts';
import { ALL_OPEN_ALERTS, type AlertReader } from '../monitor/alerts.ts';

/** The exchange's gauges by name, in the order of the scrape. All are current, the two audits in full. */
export function exchangeGauges(service: ExchangeContext, monitor: AlertReader): Record<string, number> {
  // Takes whatever may follow FROM, including an alias and a WHERE clause. The text goes into the
  // SQL as it stands, so pass fixed text and no input.
  const count = (rows: string) => queryNumber(service.db, `SELECT COUNT(*) FROM ${rows}`);
  const ledger = ledgerAudit(service);
  const auctions = auctionInventoryAudit(service);
  const outbox = outboxSummary(service);
  // A suspended account counts in both the restricted and the suspended figure. The alert and
  // approval figures are lengths of lists requested with limits of 1000 and 500.
  return {
    exchange_accounts: count('accounts'),
    exchange_accounts_trading_restricted: count("accounts WHERE trading_status NOT IN ('ACTIVE', '')"),
    exchange_accounts_suspended: count("accounts WHERE trading_status = 'SUSPENDED'"),
    exchange_positions: count('positions'),
    exchange_active_entrusts: count(`entrusts e WHERE ${IS_ACTIVE}`),
    exchange_trades: count('trades'),
    exchange_ledger_entries: ledger.entryCount,
    exchange_ledger_integrity_ok: toFlag(ledger.ok),
    exchange_auction_activities: auctions.activityCount,
    exchange_auction_active_reservations: auctions.activeOrderCount,
    exchange_auction_reserved_quantity: auctions.reservedQuantity,
    exchange_auction_inventory_integrity_ok: toFlag(auctions.ok),
    exchange_operational_alerts_open: monitor.listAlerts(ALL_OPEN_ALERTS).length,
    exchange_approval_requests_pending: listAdminApprovals(service, { status: 'PENDING', limit: 500 }).length,
    exchange_outbox_events_total: outbox.total,
    exchange_outbox_events_pending: outbox.pending,
    exchange_outbox_events_processing: outbox.processing,
    exchange_outbox_events_failed: outbox.failed,
    exchange_outbox_events_delivered: outbox.delivered,
    exchange_outbox_events_dead: outbox.dead,
  };
}
