/*
 * Carries out the operator's actions on pickup applications and waybills. Each action looks its
 * record up again in the store by number, so it acts on the stored state and not on what the table
 * row showed. Status decisions pass through a confirmation with a required note before the request
 * is sent, while shipments and logistics events open a record form.
 */
import { number } from '../../../shared/format.ts';
import { openRecordForm } from '../../forms/form-dialog.ts';
import { api } from '../../frame/api.ts';
import { confirmedCommand } from '../../frame/commands.ts';
import type { ConfirmationRequest } from '../../frame/confirmation.ts';
import type { AdminContext } from '../../frame/context.ts';
import { toastError } from '../../frame/toast.ts';

const RECORDED = '处理结果、备注和操作身份会写入提货记录与管理审计。';

/**
 * The satisfies clause checks each entry against ConfirmationRequest but keeps the three literal
 * keys, from which Decision is derived. A new status added here therefore widens that type as
 * well.
 */
const DECISIONS = {
  APPROVED: {
    title: '审核通过',
    summary: '确认申请资料、持仓冻结和交付信息已经核验。',
    impact: RECORDED,
    tone: 'standard',
    noteLabel: '处理备注',
    defaultNote: '资料核验通过',
  },
  REJECTED: {
    title: '驳回并释放冻结持仓',
    summary: '驳回后将释放该申请冻结的持仓。',
    impact: RECORDED,
    tone: 'danger',
    noteLabel: '驳回原因',
    defaultNote: '资料审核不通过',
    minNoteLength: 4,
  },
  COMPLETED: {
    title: '确认完成交割',
    summary: '确认实物已经完成交付并执行最终资产扣减。',
    impact: '完成交割会扣减冻结持仓并进入最终状态，请与仓库或签收轨迹一致。',
    tone: 'danger',
    noteLabel: '处理备注',
    defaultNote: '仓库已完成实物交付',
  },
} satisfies Record<string, ConfirmationRequest>;

export type Decision = keyof typeof DECISIONS;

const findPickup = ({ store }: AdminContext, pickupNo: string) =>
  store.state.pickupApplications.find(({ pickup_no }) => pickup_no === pickupNo);

export function updatePickupStatus(admin: AdminContext, pickupNo: string, status: Decision): void {
  const pickup = findPickup(admin, pickupNo);
  if (!pickup) {
    toastError('提货申请已变化，请刷新后重试');
    return;
  }

  const decision = DECISIONS[status];
  const confirmation: ConfirmationRequest = {
    ...decision,
    kicker: 'PICKUP FULFILLMENT',
    objects: [
      ['提货单', pickupNo],
      ['资金账户', pickup.fund_account],
      ['拍品', `${pickup.otc_name} · ${pickup.stock_code}`],
      ['提货数量', `${number(pickup.occur_amount)} 件`],
    ],
    confirmLabel: decision.title,
    requireNote: true,
  };
  confirmedCommand(admin, confirmation, async (note) => {
    await api(admin, 'POST /api/admin/pickups/:pickupNo/status', { params: [pickupNo], body: { status, note } });
    return `提货申请已更新为“${decision.title}”`;
  });
}

export function openShipment(admin: AdminContext, pickupNo: string): void {
  const pickup = findPickup(admin, pickupNo);
  // A waybill needs an approved application for dispatch that has no courier number yet. In all
  // other cases, a missing application included, the form receives undefined together with the
  // refusal text.
  const awaitsWaybill = pickup?.status === 'APPROVED' && pickup.picking_type === 'DISPATCH' && !pickup.courier_no;
  const refusal = '该提货申请当前无法创建运单，请刷新后重试';
  openRecordForm(admin, 'shipment', 'selectedPickup', awaitsWaybill ? pickup : undefined, refusal);
}

export function openLogisticsEvent(admin: AdminContext, courierNo: string): void {
  // Delivered shipments are left out of the search, so a delivered waybill and an unknown number
  // both end in the same refusal.
  const shipment = admin.store.state.logisticsShipments.find(
    (row) => row.courier_no === courierNo && row.shipping_status !== 'DELIVERED',
  );
  openRecordForm(admin, 'logisticsEvent', 'selectedShipment', shipment, '该运单已签收，不能继续追加轨迹');
}
