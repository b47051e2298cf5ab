/*
 * Supplies the risk views with the report type, taken from the dashboard route's answer, and with
 * one pill for risk levels that charts and tables share.
 */
import type { Markup } from '#runtime/markup.ts';
import { type Status, statusPill } from '../../../shared/pieces.ts';
import type { Answer } from '../../frame/api.ts';

export type RiskReport = Answer<'GET /api/admin/risk-dashboard'>;

const LEVELS: Record<string, Status> = {
  HIGH: ['高风险', 'denied'],
  MEDIUM: ['中风险', 'pending'],
  LOW: ['低风险', 'success'],
};

export const levelPill = (level: string): Markup => statusPill(LEVELS, level, 'success');
