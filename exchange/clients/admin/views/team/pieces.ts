/** The vocabulary and the small pieces of markup that the team view's cards share. */

import { html, type Markup } from '#runtime/markup.ts';
import { yuan } from '../../../shared/format.ts';
import { pill, type Status } from '../../../shared/pieces.ts';

/** With their tones: of members, alerts and metrics, and the three risk levels. */
const TEAM_ADMIN_STATUS_NAMES: Partial<Record<string, Status>> = {
  ACTIVE: ['活跃', 'success'],
  PENDING: ['待完善', 'pending'],
  DORMANT: ['待唤醒', 'pending'],
  SUSPENDED: ['已限制', 'denied'],
  OPEN: ['待处理', 'denied'],
  ACKNOWLEDGED: ['跟进中', 'pending'],
  RESOLVED: ['已解决', 'success'],
  HEALTHY: ['健康', 'success'],
  WATCH: ['关注', 'pending'],
  ACTION: ['行动', 'denied'],
  LOW: ['低', 'success'],
  MEDIUM: ['中', 'pending'],
  HIGH: ['高', 'denied'],
};

export const teamStatusName = (code: string): string => TEAM_ADMIN_STATUS_NAMES[code]?.[0] ?? code;

export function teamAdminPill(value: string): Markup {
  const code = value.toUpperCase();
  return pill(...(TEAM_ADMIN_STATUS_NAMES[code] ?? [code || '—', 'success']));
}

/** Team amounts arrive in yuan, unlike the exchange's. */
export const teamAdminMoney = yuan;

/** Stands where there is nothing to show yet, and says what will come. */
export function placeholder(title: string, text: string, mark?: string): Markup {
  return html`<div class="team-placeholder">${mark && html`<i>${mark}</i>`}<strong>${title}</strong><p>${text}</p></div>`;
}

/** One result of a preview, coloured by its severity. */
export function finding(severity: string, title: string, message: string, advice?: string): Markup {
  return html`<div class="team-finding ${severity.toLowerCase()}">
    <strong>${title}</strong>
    <p>${message}</p>
    ${advice && html`<small>${advice}</small>`}
  </div>`;
}
