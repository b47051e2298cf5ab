import { WORK_OWNER_ROLES, WORK_PRIORITIES, WORK_STATUSES } from '../../db/schema/work-items.ts';
import { parseInstant } from '../../domain/dates.ts';
import { invariant } from '../../domain/errors.ts';
import { readCode } from '../input.ts';

export const MAX_WORK_NO_LENGTH = 80;
export const MAX_LONG_TEXT_LENGTH = 2000;

export const readStatus = (value: unknown) =>
  readCode(value, WORK_STATUSES, ['INVALID_WORK_ITEM_STATUS', '无效任务状态']);

export const readPriority = (value: unknown) =>
  readCode(value, WORK_PRIORITIES, ['INVALID_WORK_ITEM_PRIORITY', '无效任务优先级']);

export const readOwnerRole = (value: unknown) =>
  readCode(value, WORK_OWNER_ROLES, ['INVALID_WORK_ITEM_OWNER_ROLE', '无效任务负责角色']);

/** A deadline as UTC text; null for none. */
export function normalizedDate(value: unknown, field = '截止时间'): string | null {
  if (!value) return null;
  const instant = parseInstant(value);
  invariant(instant, 'INVALID_WORK_ITEM_DATE', `${field}格式无效`);
  return instant;
}
