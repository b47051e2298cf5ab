/*
 * Opens the sheets for an existing pickup application: its courier tracking and its cancellation.
 * Tracking is fetched when asked for. Cancellation starts from the record already in
 * state.pickupRecords, collects a reason, posts it with the pickup number and then reloads the
 * pickup data.
 */
import { html } from '#runtime/markup.ts';
import { labelOf } from '../../../shared/labels.ts';
import { own, post } from '../../api.ts';
import { loadPickupData } from '../../data/services.ts';
import { runMutation } from '../../frame/mutation.ts';
import { openReasonSheet } from '../../frame/reason-sheet.ts';
import { loadThenOpen } from '../../frame/sheet.ts';
import { refuse } from '../../frame/toast.ts';
import { emptyLine } from '../../kit/blocks.ts';
import { units } from '../../kit/format.ts';
import { SHIPPING_STATUS } from '../../kit/vocabulary.ts';
import { state } from '../../state.ts';
import { awaitsReview, pickupMethod } from './view.ts';

export function openTracking(courierNo: string): Promise<void> {
  return loadThenOpen(async () => {
    const shipment = await post('/314055.htm', { courier_no: courierNo });
    // The entry at index 0 is styled as current. Nothing is sorted here, so this relies on the
    // order of the answer.
    const events = shipment.list.map(
      ({ status, time }, index) =>
        html`<li class="${index === 0 ? 'current' : ''}"><strong>${status}</strong><small>${time}</small></li>`,
    );
    return {
      kicker: '配送轨迹',
      title: shipment.exp_name || '物流详情',
      body: html`
        <div class="split boxed">
          <strong>${labelOf(SHIPPING_STATUS, shipment.shipping_status)}</strong><small>${shipment.courier_no}</small>
        </div>
        ${events.length > 0 ? html`<ol class="tracking-events">${events}</ol>` : emptyLine('暂无物流轨迹')}`,
      confirm: '知道了',
      tone: 'green',
    };
  });
}

export function confirmPickupCancellation(pickup_no: string) {
  const record = state.pickupRecords.find((candidate) => candidate.pickup_no === pickup_no);
  // The status is tested again at this point because state may have changed since the button was
  // drawn. An unknown number is refused in the same way as a record past review.
  if (!record || !awaitsReview(record)) return refuse('当前提货状态不可撤销');
  // Summary, notice and success message all use this one value, so they name the same quantity.
  const quantity = record.occur_amount;
  openReasonSheet({
    subject: 'pickup',
    verb: '撤销',
    kicker: '提货申请管理',
    title: '撤销待审核提货',
    confirm: '确认撤销申请',
    summary: [
      ['申请编号', pickup_no],
      ['拍品', record.otc_name || record.otc_code],
      ['冻结数量', units(quantity)],
      ['提货方式', pickupMethod(record)],
    ],
    reasons: ['提货计划有变', '提货数量需要调整', '收货资料需要修改'],
    hint: '将记录在提货申请中',
    notice: `撤销成功后，冻结的 ${quantity} 份持仓会立即恢复为可用；已审核通过的申请不能由用户撤销。`,
    // The reason is known only on confirmation, so the request is built inside this callback.
    onConfirm: (reason) =>
      runMutation(
        () => post('/api/mobile/pickups/cancel', own({ pickup_no, reason }), { idempotent: true }),
        `提货申请已撤销，${quantity} 份持仓已恢复可用`,
        { reloadOwn: loadPickupData },
      ),
  });
}
