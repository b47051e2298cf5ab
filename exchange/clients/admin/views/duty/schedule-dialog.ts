/*
 * Reads one shift schedule and shows it in a dialog with its facts, checklist, event trail and
 * linked handover. Opening stores the answer as admin.store.selectedShiftSchedule before drawing.
 * Drawing is exported on its own, so an already open dialog can be refreshed from a schedule
 * without another read.
 */
import { byId, draw, openDialog, setShown, setTexts } from '../../../shared/elements.ts';
import { number } from '../../../shared/format.ts';
import { labelOf } from '../../../shared/labels.ts';
import { emptyBlock, facts } from '../../../shared/pieces.ts';
import { api } from '../../frame/api.ts';
import type { AdminContext } from '../../frame/context.ts';
import { dateTime } from '../../frame/format.ts';
import { OPENED_DIALOG, showNewest } from '../../frame/newest.ts';
import { attempt } from '../../frame/toast.ts';
import { HANDOVER_SHIFT, WORK_ITEM_ROLE } from '../../frame/work-labels.ts';
import { drawTrail } from '../tasks/trail.ts';
import { checklistItem } from './checklist-item.ts';
import { dutyTrail, type ScheduleDetail, scheduleStatusName } from './duty-records.ts';

const SHIFT_SCHEDULE_EVENT = {
  CREATE: '创建排班',
  START: '确认启班',
  COMPLETE: '完成班次',
  CANCEL: '取消班次',
  LINK_HANDOVER: '关联交接',
  COMPLETE_HANDOVER: '交接完成',
  RELEASE_HANDOVER: '交接取消',
};

function overviewOf(schedule: ScheduleDetail) {
  return facts([
    ['排班编号', schedule.schedule_no],
    ['值班角色', labelOf(WORK_ITEM_ROLE, schedule.owner_role)],
    ['班次类型', labelOf(HANDOVER_SHIFT, schedule.shift_code)],
    ['当前状态', scheduleStatusName(schedule.status)],
    ['主值班人', schedule.assignee],
    ['备班人员', schedule.backup_user || '未设置'],
    ['开始时间', dateTime(schedule.start_at)],
    ['结束时间', dateTime(schedule.end_at)],
    ['创建人', schedule.created_by],
    ['关联交接', schedule.handover_no || '未关联'],
  ]);
}

/**
 * Needs a full detail record, because the checklist and events are drawn from it. It neither opens
 * the dialog nor touches the store.
 */
export function renderShiftScheduleDialog(schedule: ScheduleDetail): void {
  // Each item is built together with its schedule, as a result is recorded against a schedule
  // number and an item id.
  const items = schedule.checklist.map((item) => checklistItem(schedule, item));
  setTexts({
    'shift-schedule-dialog-title': schedule.shift_label,
    'shift-schedule-notes': schedule.notes || '未填写值班范围与备注。',
    'shift-checklist-count': `${number(schedule.checklist_done)} / ${number(schedule.checklist_total)}`,
  });
  draw('shift-schedule-overview', overviewOf(schedule));
  draw('shift-checklist', items.length > 0 ? items : emptyBlock('该历史班次未配置巡检模板'));
  drawTrail('shift-schedule-event', dutyTrail(schedule, SHIFT_SCHEDULE_EVENT), '尚无排班轨迹');

  const link = byId('shift-schedule-linked-handover');
  // The click handler of this button reads the number back from the attribute, so it is rewritten
  // on every draw. Otherwise the button would still point to the previous schedule's handover.
  link.setAttribute('data-handover-no', schedule.handover_no);
  // An empty handover_no means nothing is linked, and the button is then hidden.
  setShown(link, schedule.handover_no !== '');
}

export function openShiftSchedule(admin: AdminContext, scheduleNo: string): Promise<boolean> {
  return attempt(() => {
    const read = api(admin, 'GET /api/admin/shift-schedules/:scheduleNo', { params: [scheduleNo] });
    return showNewest(admin, OPENED_DIALOG, read, (schedule) => {
      admin.store.selectedShiftSchedule = schedule;
      renderShiftScheduleDialog(schedule);
      openDialog('shift-schedule-dialog');
    });
  });
}
