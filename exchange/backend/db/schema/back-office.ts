import { CONTROL_SCHEMA } from './control.ts';
import { MONITORING_SCHEMA } from './monitoring.ts';
import { SETTLEMENT_SCHEMA } from './settlement.ts';
import { SHIFT_SCHEMA } from './shifts.ts';
import { WORK_ITEM_SCHEMA } from './work-items.ts';

/** The operators' tables. Indexes on columns that older databases lack are made by the migrations instead. */
export const BACK_OFFICE_SCHEMA = [
  CONTROL_SCHEMA,
  SETTLEMENT_SCHEMA,
  MONITORING_SCHEMA,
  WORK_ITEM_SCHEMA,
  SHIFT_SCHEMA,
].join('');
