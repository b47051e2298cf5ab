/*
 * Shows the dates that depart from the normal trading rules and lets an operator delete one. The
 * business date identifies a row throughout: it is the button's data, the key for finding the
 * stored day and the path parameter of the DELETE request. Deleting a row does not close the date;
 * it returns to the weekend rule and the global session hours.
 */
import { setText } from '../../../shared/elements.ts';
import { delegateClicks } from '../../../shared/events.ts';
import { pill, rowButton, twoLines } from '../../../shared/pieces.ts';
import { type Columns, drawTable } from '../../../shared/table.ts';
import { api } from '../../frame/api.ts';
import { confirmedCommand } from '../../frame/commands.ts';
import type { ConfirmationRequest } from '../../frame/confirmation.ts';
import type { AdminContext } from '../../frame/context.ts';
import { dateTime } from '../../frame/format.ts';
import type { Store } from '../../frame/store.ts';

type TradingDay = Store['tradingCalendar'][number];

/**
 * The time part makes the string parse as local midnight. A bare date such as 2024-03-01 is read
 * as UTC, which falls on the evening before in zones west of Greenwich and would name the wrong
 * weekday.
 */
const weekdayOf = (date: string) => new Date(`${date}T00:00:00`).toLocaleDateString('zh-CN', { weekday: 'long' });

/**
 * Gives a falsy value when the day is missing or has no start time, so callers supply their own
 * wording with `||`. A start of 09:30 and an end of 15:00 give 09:30-15:00.
 */
const ownSession = (day: TradingDay | undefined) => day?.session_start && `${day.session_start}-${day.session_end}`;

const COLUMNS: Columns<TradingDay> = {
  业务日期: (row) => twoLines(row.business_date, weekdayOf(row.business_date)),
  名称: (row) => row.name || '特殊交易日',
  开休市: (row) => (row.is_open ? pill('开市', 'success') : pill('休市', 'rejected')),
  特殊时段: (row) => ownSession(row) || '沿用全局时段',
  '更新人 / 时间': (row) => twoLines(row.updated_by, dateTime(row.updated_at)),
  操作: (row) => rowButton('删除', { 'data-delete-trading-day': row.business_date }, 'danger'),
};

export function renderCalendar({ tradingCalendar }: Store): void {
  setText('calendar-count', `${tradingCalendar.length} 条特殊日期`);
  drawTable('calendar-table', {
    columns: COLUMNS,
    rows: tradingCalendar,
    empty: '尚未配置特殊交易日，系统按周末与全局时段判定',
  });
}

function deleteTradingDay(admin: AdminContext, date: string): void {
  const day = admin.store.tradingCalendar.find(({ business_date }) => business_date === date);
  const confirmation: ConfirmationRequest = {
    kicker: 'TRADING CALENDAR',
    title: '删除特殊交易日设置',
    summary: '删除后该日期将重新使用周末和全局交易时段规则判定。',
    objects: [
      ['业务日期', date],
      ['当前设置', day?.is_open ? '特殊开市' : '特殊休市'],
      ['交易时段', ownSession(day) || '沿用全局'],
    ],
    impact: '这可能改变该日期是否允许新委托，请先确认运营日历已经同步。',
    tone: 'danger',
    confirmLabel: '确认删除',
  };
  confirmedCommand(admin, confirmation, async () => {
    await api(admin, 'DELETE /api/admin/trading-calendar/:businessDate', { params: [date] });
    return '特殊交易日已删除';
  });
}

export function bindCalendar(admin: AdminContext): void {
  delegateClicks('calendar-table', { 'data-delete-trading-day': (date) => deleteTradingDay(admin, date) });
}
