import type { EarningLedgerEntry, VolumeLedgerEntry } from '../../domain/ledgers.ts';
import { partyName } from '../../domain/party.ts';
import { formatDate, formatNumber } from '../../kit/format.ts';
import { Chip, type Column, Table } from '../../kit/layout.tsx';
import { idOf, TwoLines } from '../shared/cells.tsx';
import type { Desk } from '../shared/use-desk.ts';
import type { LedgerBooks } from './books.ts';
import { LedgerShell } from './ledger-shell.tsx';

const isPosting = (entry: VolumeLedgerEntry) => entry.direction === 'POST';

export function VolumeLedger({ desk }: { desk: Desk<LedgerBooks> }) {
  const { volumes, parties } = desk.data;
  const columns: Column<VolumeLedgerEntry>[] = [
    { label: '生效时间', cell: (entry) => formatDate(entry.effectiveAt, 'dateTime') },
    { label: '主体', cell: (entry) => partyName(parties, entry.partyId) },
    { label: '订单/行', cell: (entry) => <TwoLines main={entry.orderId} detail={entry.orderLineId} /> },
    { label: '类型', cell: (entry) => <Chip tone="ready">{entry.volumeType}</Chip> },
    { label: '方向', cell: (entry) => (isPosting(entry) ? '正向' : '冲回') },
    { label: '数量', cell: (entry) => (isPosting(entry) ? entry.amount : -Math.abs(entry.amount)) },
    { label: '幂等键', cell: (entry) => entry.idempotencyKey },
  ];
  return (
    <LedgerShell title="不可覆盖业绩账本" note={`${volumes.length} 笔正向/反向业绩事件`} {...desk.header}>
      <Table
        columns={columns}
        rows={volumes}
        rowKey={idOf}
        empty="尚无有效业绩。订单完成支付、交付和有效确认后会写入账本。"
      />
    </LedgerShell>
  );
}

export function EarningLedger({ desk }: { desk: Desk<LedgerBooks> }) {
  const { earnings, parties } = desk.data;
  const columns: Column<EarningLedgerEntry>[] = [
    { label: '时间', cell: (entry) => formatDate(entry.createdAt, 'dateTime') },
    { label: '受益主体', cell: (entry) => partyName(parties, entry.beneficiaryPartyId) },
    { label: '收益代码', cell: (entry) => <Chip tone="ready">{entry.earningCode}</Chip> },
    // An entry names no currency, so its amount stays in minor units.
    { label: '金额', cell: (entry) => formatNumber(entry.amountMinor, 'zh-CN') },
    { label: '制度版本', cell: (entry) => entry.planVersionId },
    { label: '结算批次', cell: (entry) => entry.settlementRunId },
  ];
  return (
    <LedgerShell title="逐笔收益明细" note={`${earnings.length} 笔可追溯收益`} {...desk.header}>
      <Table columns={columns} rows={earnings} rowKey={idOf} empty="尚无正式收益。沙箱结果不会写入这里。" />
    </LedgerShell>
  );
}
