/** The names that the task centre, the duty centre and their forms share. */

import type { WorkStatus } from '../../../backend/db/schema/work-items.ts';

export const WORK_ITEM_STATUS = {
  OPEN: '待认领',
  IN_PROGRESS: '处理中',
  BLOCKED: '已阻塞',
  COMPLETED: '已完成',
  CANCELLED: '已取消',
};

/**
 * The keys are the stored codes and the values are display text, so only the values can be
 * reworded freely.
 */
export const WORK_ITEM_CATEGORY = { OPERATIONS: '运营处理', REVIEW: '风险复核', AUDIT: '审计检查', SYSTEM: '系统运维' };

export const WORK_ITEM_ROLE = {
  ALL: '全部角色',
  SUPER_ADMIN: '超级管理员',
  OPERATOR: '运营专员',
  REVIEWER: '风险复核员',
  AUDITOR: '审计观察员',
};

export const WORK_ITEM_SLA = {
  CLOSED: '已闭环',
  ESCALATED: '已升级',
  RESPONSE_OVERDUE: '响应逾期',
  RESOLUTION_OVERDUE: '处理逾期',
  ON_TRACK: '时限正常',
};

export const HANDOVER_SHIFT = { DAY: '白班', EVENING: '晚班', NIGHT: '夜班', CUSTOM: '自定义' };

/**
 * A blocked item is not terminal, and neither is a null status: both give false. Only completed
 * and cancelled give true.
 */
export const isTerminal = (status: WorkStatus | null): boolean => status === 'COMPLETED' || status === 'CANCELLED';
