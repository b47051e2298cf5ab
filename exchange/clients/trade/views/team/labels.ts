import { fixedPercent, twoDigits } from '../../../shared/format.ts';
import { type Labels, labelOf } from '../../../shared/labels.ts';
import type { Figure } from '../../../shared/numbers.ts';
import type { TeamGoal, TeamWorkspace } from '../../answers.ts';
import { statusChip } from '../../kit/blocks.ts';
import { compactNumber } from '../../kit/format.ts';
import { TEAM_STATUS_NAMES } from '../../kit/vocabulary.ts';

const DANGER = ['HIGH', 'ACTION', 'OPEN', 'SUSPENDED', 'OFF_TRACK'];
const WARNING = ['MEDIUM', 'WATCH', 'ACKNOWLEDGED', 'PENDING', 'DORMANT', 'AT_RISK'];
const FORECAST_NAMES: Labels = { ON_TRACK: '达成可期', AT_RISK: '需要关注', OFF_TRACK: '存在差距' };

export const GOAL_NAMES: Labels = {
  TURNOVER: '团队业绩',
  COMMISSION: '分红贡献',
  NEW_MEMBER: '新增成员',
  ACTIVE_RATE: '团队活跃率',
};

/** The tone of a status, a severity, a priority or a forecast. */
export function teamTone(value: string): 'danger' | 'warning' | 'healthy' {
  const code = value.toUpperCase();
  if (DANGER.includes(code)) return 'danger';
  return WARNING.includes(code) ? 'warning' : 'healthy';
}

export const teamStatusName = (status: string) => labelOf(TEAM_STATUS_NAMES, status);

export const teamStatusChip = (status: string) => statusChip({ label: teamStatusName(status), tone: teamTone(status) });

export const forecastName = (goal: TeamGoal) => FORECAST_NAMES[goal.forecast_status] ?? '跟踪中';

export const compactYuan = (amount: Figure) => `¥${compactNumber(amount)}`;

/** A place in a ranking, counted from 0, as two digits. */
export const placeOf = (index: number) => twoDigits(index + 1);

export const goalsOf = (workspace: TeamWorkspace): TeamGoal[] => workspace.goal_forecast.goals;

/** Money is stored in fen and a rate in hundredths of a percent; `scale` turns the typed unit into the stored one. */
const GOAL_UNITS = {
  money: { name: '元', scale: 100, max: 1_000_000_000, step: '0.01', format: compactYuan },
  rate: { name: '%', scale: 100, max: 100, step: '0.1', format: fixedPercent },
  people: { name: '人', scale: 1, max: 1000, step: '1', format: (count: number) => `${count} 人` },
};

export function goalUnit({ goal_type }: TeamGoal) {
  if (goal_type === 'ACTIVE_RATE') return GOAL_UNITS.rate;
  return goal_type === 'TURNOVER' || goal_type === 'COMMISSION' ? GOAL_UNITS.money : GOAL_UNITS.people;
}
