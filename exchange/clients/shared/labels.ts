/** The names that several front ends give alike. Most codes are worded apart for each audience, in its own tables. */

export type Labels = Readonly<Partial<Record<string, string>>>;

/** A code that the table lacks is shown as it is. */
export const labelOf = (labels: Labels, code: string): string => labels[code] ?? code;

export const announcementCategoryLabels = { POLICY: '制度', CAMPAIGN: '活动', TRAINING: '培训', NOTICE: '通知' };

const PRIORITY_MARKS: Labels = { HIGH: '高', MEDIUM: '中' };

export const priorityMark = (priority: string): string => PRIORITY_MARKS[priority] ?? '低';

export const LEDGER_ASSET_NAMES: Labels = {
  CASH_AVAILABLE: '可用资金',
  CASH_FROZEN: '冻结资金',
  POSITION_CURRENT: '当前持仓',
  POSITION_AVAILABLE: '可用持仓',
  POSITION_FROZEN: '冻结持仓',
  POSITION_UNRECEIVED: '待交收持仓',
};
