import { SHIFT_CODES } from '../../db/schema/shifts.ts';
import { isDashedDate } from '../../domain/dates.ts';
import { invariant } from '../../domain/errors.ts';
import { cleanText, type Refusal, readCode } from '../input.ts';

export const MAX_NUMBER_LENGTH = 80;
export const MAX_NOTE_LENGTH = 1000;

export const INVALID_SHIFT_ROLE: Refusal = ['INVALID_SHIFT_ROLE', '无效排班角色'];
export const INVALID_HANDOVER_ROLE: Refusal = ['INVALID_HANDOVER_ROLE', '无效交接角色'];

/** The kind and the name of a shift, as a schedule and a handover sheet both carry them. */
export function readShiftName(code: unknown, label: unknown) {
  const shiftCode = readCode(code || 'DAY', SHIFT_CODES, ['INVALID_SHIFT_CODE', '无效班次类型']);
  const shiftLabel = cleanText(label, 120);
  invariant(shiftLabel.length >= 2, 'INVALID_SHIFT_LABEL', '班次名称至少需要 2 个字符');
  return { shift_code: shiftCode, shift_label: shiftLabel };
}

/** Only the form is tested: a duty date labels a shift, whose real times are stored beside it. */
export function checkShiftDate(date: string, field: string): string {
  invariant(isDashedDate(date), 'INVALID_SHIFT_DATE', `${field}格式必须为 YYYY-MM-DD`);
  return date;
}
