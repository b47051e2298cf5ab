export const ORDER_ACTIVE = 5;
export const ORDER_CANCELLED = 7;

// The exchange writes only the two statuses above, but its table admits all of these.
const STATUS_NAMES: Partial<Record<number, string>> = {
  1: '待确认',
  2: '已失效',
  3: '待审核',
  4: '审核驳回',
  5: '有效预约',
  6: '审核通过',
  7: '已取消',
  8: '代采商审核',
  9: '代采商驳回',
};

export const orderStatusName = (status: number): string => STATUS_NAMES[status] ?? `状态 ${status}`;
