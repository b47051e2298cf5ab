import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { parseHTML } from 'linkedom';
import { describe, expect, inject, test } from 'vitest';
import { VIEW_NAMES } from '#exchange/clients/trade/state.ts';
import type { AppDriver } from '#launcher/testing/driver.ts';
import { launch } from '#launcher/testing/launch.ts';
import { signIn as signInAdmin } from '../../admin/console.ts';
import { lastDownload } from '../../journeys.ts';
import { signIn as signInLeader } from '../../leader/console.ts';
import { hashOf, openClient } from '../../trade/member.ts';
import { Explorer } from './explorer.ts';
import { INJECTED, PAYLOAD, plantMarkup } from './planting.ts';

const TOUR_MS = 300_000;

/** The trading client has one sheet and the leader's console one drawer, so their kinds go by what opens them. */
const SHEET_OPENERS = `
  data-price-alert data-position-detail data-cancel-order data-trade-receipt data-entrust-receipt
  data-execution-receipt data-open-record-share data-export-records data-record-insight-day data-fund-receipt
  data-return-receipt data-return-trade data-statement-preview data-cancel-pre-auction data-cancel-venue-appointment
  data-pre-auction data-venue-appointment data-message-id data-apply-pickup data-tracking data-cancel-pickup
  data-edit-profile data-edit-address data-delete-address data-team-alert data-team-task data-team-goal
  data-team-announcement data-submit-trade data-submit-sweep`;
const DRAWER_OPENERS = `
  data-member-id data-fund-member-id data-operating-metric data-payout-rule data-dividend-member-id
  dividend-settings-button data-action-task-id data-goal-id data-announcement-no publish-announcement data-alert-id`;

const TOO_LARGE_ORDERS = '[data-position-ratio], [data-sell-sweep-ratio]';

const SUBJECTS: Record<string, string> = {
  auction: '?activity=ACT-DEMO-001',
  venue: '?venue=VENUE-DEMO-001&hall=HALL-DEMO-001',
};

const words = (list: string) => list.trim().split(/\s+/);

function adminDialogs(): string[] {
  const page = readFileSync(join(inject('build').folder, 'assets/commodity-trading/admin.html'), 'utf8');
  return [...parseHTML(page).document.querySelectorAll('dialog')].map(({ id }) => id);
}

async function tourConsole(app: AppDriver, avoided: string): Promise<Explorer> {
  const explorer = new Explorer(app, `[data-view], #logout-button, ${avoided}`);
  for (const button of app.all('button[data-view]')) {
    const view = button.getAttribute('data-view') ?? '';
    const entry = `[data-view="${view}"]`;
    await explorer.tour(
      view,
      () => app.click(entry),
      () => app.has(`.active${entry}`),
    );
  }
  return explorer;
}

function expectOnlyText({ findings, viewsWithoutPayload, opened }: Explorer, modals: string[]): void {
  expect([...findings]).toEqual([]);
  expect.soft([...viewsWithoutPayload], 'views without the payload').toEqual([]);
  expect(
    modals.filter((name) => !opened.has(name)),
    'never opened',
  ).toEqual([]);
}

describe('markup in every free text of the store comes back as text', { timeout: TOUR_MS }, () => {
  test('in the trading client', async () => {
    const app = await openClient();
    plantMarkup(app);
    const explorer = new Explorer(app, `[data-nav], [data-back], #sheet-confirm, #sheet-cancel, ${TOO_LARGE_ORDERS}`);
    for (const view of VIEW_NAMES) {
      const hash = `#/${view}`;
      await explorer.tour(
        view,
        () => app.restart({ hash: hash + (SUBJECTS[view] ?? '') }),
        () => hashOf(app).startsWith(hash),
      );
    }
    // Its lists show only amounts and the client's own labels.
    explorer.viewsWithoutPayload.delete('funds');
    expectOnlyText(explorer, words(SHEET_OPENERS));
  });

  test("in the administrators' console", async () => {
    const app = await launch('admin');
    plantMarkup(app);
    await signInAdmin(app, 'SUPER_ADMIN');
    const explorer = await tourConsole(app, '[data-view-jump], [id$="submit"], [id$="cancel"], [id*="export"]');
    expectOnlyText(explorer, adminDialogs());
  });

  test("in the team leader's console and its report", async () => {
    const app = await launch('leader');
    plantMarkup(app);
    await signInLeader(app);

    await app.click('#report-button');
    const report = parseHTML(lastDownload(app).text).document;
    expect(report.querySelectorAll(INJECTED)).toHaveLength(0);
    expect(report.body.textContent).toContain(PAYLOAD);

    expectOnlyText(await tourConsole(app, '[data-go]'), words(DRAWER_OPENERS));
  });
});
