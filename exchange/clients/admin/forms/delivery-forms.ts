/*
 * Defines the two dialogs that carry a pickup request through delivery: one creates the shipment,
 * the other adds an event to its tracking. The first works from selectedPickup and the second from
 * selectedShipment, and both throw when their record is missing. Neither completes the pickup;
 * that is a separate confirmation in the list.
 */
import { number } from '../../shared/format.ts';
import { dateTimeLocal } from '../../shared/time.ts';
import type { Store } from '../frame/store.ts';
import { defineForm, selected } from './definition.ts';
import { choicesOf, hidden, hint, input, MOBILE, select, summary, textArea } from './fields.ts';

const SHIPPING_STATUSES = choicesOf({
  IN_TRANSIT: '运输中',
  DELIVERING: '派送中',
  DELIVERED: '已签收',
  EXCEPTION: '物流异常',
});

/**
 * The route has no path parameter, so the request's number goes into the body through a hidden
 * field. Recipient, telephone and address are copied from the request but can be changed for this
 * shipment. The waybill number may stay empty, as a browser does not test a pattern on an empty
 * input; once filled in, it needs 6 to 40 letters, digits or hyphens.
 */
function shipmentFields(store: Store) {
  const pickup = selected(store, 'selectedPickup');
  return [
    summary(
      ['提货申请', pickup.pickup_no],
      ['账户 / 拍品', `${pickup.fund_account} · ${pickup.otc_name}`],
      ['配送数量', `${number(pickup.occur_amount)} 件`],
    ),
    hidden('pickupNo', pickup.pickup_no),
    input('carrierName', '承运商名称', { maxlength: 120, required: true, value: '本地顺丰演示' }),
    input('carrierCode', '承运商代码', { maxlength: 32, required: true, value: 'LOCAL_SF' }),
    input('courierNo', '运单号（可留空自动生成）', {
      maxlength: 40,
      pattern: '[A-Za-z0-9-]{6,40}',
      full: true,
      placeholder: '例如 LOCAL-SF-20260818002',
    }),
    input('recipientName', '收件人', { maxlength: 120, required: true, value: pickup.picking_name }),
    input('recipientMobile', '联系电话', { ...MOBILE, required: true, value: pickup.phone_code }),
    textArea('shippingAddress', '配送地址', { maxlength: 500, required: true, value: pickup.picking_address }),
    hint('确认后会生成首条“拍品已出库”轨迹，并向客户发送申请消息。运单进入发货状态后不能直接驳回提货申请。'),
  ];
}

function logisticsEventFields(store: Store) {
  const { courier_no, carrier_name, shipping_status } = selected(store, 'selectedShipment');
  // Proposes a text from the status stored when the dialog opens. DELIVERING asks the customer to
  // stay reachable, and any other status, such as IN_TRANSIT, reports the next transfer point.
  // Choosing another status in the select does not change the text, so it has to be edited by
  // hand.
  const proposal = shipping_status === 'DELIVERING' ? '快件正在派送，请保持电话畅通' : '快件已到达下一转运节点';
  return [
    summary(['运单号', courier_no], ['承运商', carrier_name], ['当前状态', shipping_status]),
    select('shippingStatus', '业务状态', SHIPPING_STATUSES, { required: true, value: shipping_status }),
    input('eventTime', '节点时间', { type: 'datetime-local', required: true, value: dateTimeLocal() }),
    input('eventStatus', '轨迹说明', { maxlength: 300, required: true, full: true, value: proposal }),
    input('location', '节点地点', { maxlength: 160, full: true, placeholder: '例如：上海市浦东新区' }),
    hint('选择“已签收”只完成物流节点；为保证持仓账务可复核，还需要在列表中单独确认“完成交割”后才扣减冻结持仓。'),
  ];
}

export const deliveryForms = {
  shipment: defineForm({
    kicker: 'DISPATCH FULFILLMENT',
    title: '创建配送运单',
    submit: '确认发货',
    route: 'POST /api/admin/logistics',
    // Shows the waybill number from the answer, which matters when the field was left empty and
    // the number was generated.
    success: (shipment) => `运单已创建：${shipment.courier_no}`,
    fields: shipmentFields,
  }),

  logisticsEvent: defineForm({
    kicker: 'LOGISTICS TRACKING',
    title: '更新物流轨迹',
    submit: '发布物流节点',
    route: 'POST /api/admin/logistics/:courierNo/events',
    // The waybill number appears only in the summary and is not a field, so it reaches the route
    // through the path.
    params: (store) => [selected(store, 'selectedShipment').courier_no],
    success: (shipment) => `物流轨迹已更新：${shipment.courier_no}`,
    fields: logisticsEventFields,
  }),
};
