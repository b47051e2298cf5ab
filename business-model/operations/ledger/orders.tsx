import { Plus } from 'lucide-react';
import type { CommerceOrder, OrderStatus } from '../../domain/ledgers.ts';
import { partyName } from '../../domain/party.ts';
import { Button } from '../../kit/controls.tsx';
import { formatDate, formatMoney } from '../../kit/format.ts';
import { type Column, Table } from '../../kit/layout.tsx';
import { EmptyState } from '../../kit/messages.tsx';
import { idOf, StatusBadge, type StatusLooks, TwoLines } from '../shared/cells.tsx';
import { LedgerShell } from './ledger-shell.tsx';
import { nextAction } from './next-action.ts';
import { OrderForm, type OrderFormProps } from './order-form.tsx';

const statusNames: StatusLooks<OrderStatus> = {
  created: { label: '待支付', tone: 'warning' },
  paid: { label: '已支付', tone: 'ready' },
  delivered: { label: '已交付', tone: 'ready' },
  effective: { label: '已生效', tone: 'live' },
  partially_refunded: { label: '部分退款', tone: 'warning' },
  refunded: { label: '已退款', tone: 'neutral' },
};

export function Orders({ project, desk, form, mayManage }: OrderFormProps & { mayManage: boolean }) {
  const { orders, parties } = desk.data;
  const nameOf = (partyId: string) => partyName(parties, partyId);

  function stepButton(order: CommerceOrder) {
    const step = mayManage && nextAction(project, order);
    if (!step) return '—';
    const key = `${order.id}-${order.status}`;
    const take = () => desk.perform(key, `${order.orderNo} 已完成“${step.label}”`, step.task);
    return (
      <Button tone={step.tone} disabled={desk.busy} onClick={take}>
        {desk.isRunning(key) ? '处理中…' : step.label}
      </Button>
    );
  }

  const columns: Column<CommerceOrder>[] = [
    {
      label: '订单',
      cell: (order) => <TwoLines main={order.orderNo} detail={formatDate(order.createdAt, 'dateTime')} />,
    },
    {
      label: '购买/业绩主体',
      cell: (order) => (
        <TwoLines main={nameOf(order.buyerPartyId)} detail={`业绩：${nameOf(order.volumeOwnerPartyId)}`} />
      ),
    },
    { label: '商品', cell: (order) => order.lines.map(({ sku, quantity }) => `${sku} × ${quantity}`).join(' · ') },
    { label: '金额', cell: (order) => formatMoney(order.grossAmountMinor, order.currency) },
    { label: '状态', cell: (order) => <StatusBadge looks={statusNames} status={order.status} /> },
    { label: '下一步', cell: stepButton },
  ];

  const formToggle = (
    <Button tone="primary" onClick={() => form.update({ showCreate: !form.values.showCreate })}>
      <Plus size={14} />
      创建订单
    </Button>
  );

  return (
    <LedgerShell
      title="订单与履约"
      note={`${orders.length} 笔订单；状态流转会驱动有效业绩`}
      action={mayManage && formToggle}
      {...desk.header}
    >
      {mayManage && form.values.showCreate && <OrderForm project={project} desk={desk} form={form} />}
      {parties.length === 0 && <EmptyState>请先在主体页面建立客户或经营者，才能创建订单。</EmptyState>}
      <Table
        columns={columns}
        rows={orders}
        rowKey={idOf}
        empty={parties.length > 0 ? '尚无订单。这里不会展示示例数据。' : undefined}
      />
    </LedgerShell>
  );
}
