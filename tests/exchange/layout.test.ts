/** Where the preview's style sheets put things on a phone of 360 by 720. */
import { expect } from 'vitest';
import type { ViewId } from '#exchange/clients/admin/frame/roles.ts';
import type { ViewKey } from '#exchange/clients/leader/labels.ts';
import { browserTest } from '#launcher/testing/chromium.ts';
import type { AppDriver } from '#launcher/testing/driver.ts';
import { launch, openExchangeDatabase } from '#launcher/testing/launch.ts';
import { stillPage } from '#launcher/testing/screenshot.ts';
import { layoutFaults } from '../preview/layout-faults.ts';
import { launchAs, openView, signIn } from './admin/console.ts';
import { openView as openLeaderView, signIn as signInLeader } from './leader/console.ts';
import { callAs } from './requests.ts';
import { CHECK_MS, openClient, POLL_MS } from './trade/member.ts';

/**
 * A third of the phone's height of 720.
 */
const UPPER_THIRD = 240;

// The role with the most views, in the largest font, has the tallest frame.
browserTest("the console's views begin in the upper third, below all of the frame's controls", async () => {
  const app = await launchAs('SUPER_ADMIN');
  await app.fill('#shell-font-size', 'large');
  for (const view of ['dashboard', 'handovers'] satisfies ViewId[]) {
    await openView(app, view);
    const page = await stillPage(app);
    // A panel without content has no box, so the comparison below gets undefined and fails rather
    // than passing unnoticed.
    const content = await page.locator('.panel > *').first().boundingBox();
    expect(content?.y, view).toBeLessThan(UPPER_THIRD);

    const outOfReach = await page.locator(':is(.sidebar, .topbar) :is(button, select)').evaluateAll((controls) =>
      controls
        .filter((control) => {
          const { x, y, width, height } = control.getBoundingClientRect();
          // The topmost element at the control's centre must be the control or a part of it.
          // Outside the viewport there is no such element, contains(null) is false, and the
          // control is listed too. The check therefore finds controls that are covered as well as
          // those that are off the screen.
          return !control.contains(document.elementFromPoint(x + width / 2, y + height / 2));
        })
        .map((control) => control.textContent),
    );
    expect(outOfReach, view).toEqual([]);
  }
});

browserTest('the boxes that tick a task, and the way to the trading client, are as large as a finger', async () => {
  const app = await launchAs('OPERATOR', 'tasks');
  const targets = (await stillPage(app)).locator('#task-select-all, [data-select-work-item], .sidebar-notes a');
  const sizes = await targets.evaluateAll((controls) =>
    controls.map((control) => Math.min(control.clientWidth, control.clientHeight)),
  );
  // The fixed count keeps the loop from passing on an empty list when a selector no longer
  // matches.
  expect(sizes).toHaveLength(6);
  for (const size of sizes) expect(size).toBeGreaterThanOrEqual(44);
});

browserTest('a finger can hit every control of a view in the smallest font', async () => {
  // Returns the texts of the controls that are too small, so that a failure names them. Checkboxes
  // are left out here.
  const smallControls = async (app: AppDriver, view: string) => {
    const controls = (await stillPage(app)).locator(`${view} :is(button, select, input:not([type="checkbox"]), a)`);
    return controls.evaluateAll((all) =>
      all
        .map((control) => ({ text: control.textContent, box: control.getBoundingClientRect() }))
        .filter(({ box }) => box.width > 0 && Math.min(box.width, box.height) < 39.5)
        .map(({ text }) => text),
    );
  };
  const client = await openClient('#/settings');
  await client.click('[data-font-size-option="standard"]');
  for (const hash of ['#/asset', '#/records', '#/market']) {
    // The restart opens the view by its hash, and the font chosen before has to survive it.
    await client.restart({ hash });
    expect(await smallControls(client, '.page'), hash).toEqual([]);
  }
  const admin = await launch('admin', { sameDeviceAs: client });
  await signIn(admin, 'SUPER_ADMIN');
  for (const view of ['dashboard', 'returns', 'pickups'] satisfies ViewId[]) {
    await openView(admin, view);
    expect(await smallControls(admin, '.panel'), view).toEqual([]);
  }
});

/** Runs in the page: the controls that show right under the rights link, anywhere on the way down the view. */
function controlsUnderRightsLink(link: Element): string[] {
  // The box is measured once, before any scrolling, which is enough as long as the link keeps its
  // place on the screen. The function is carried into the page by its source, so it can use
  // nothing else from this module.
  const { left, right, top, bottom } = link.getBoundingClientRect();
  const covered = new Set<string>();
  // Steps of 20 pixels let no control that is taller than this slip past the probes. Offsets
  // beyond the last scroll position are cut to it by the browser and merely repeat its result.
  for (let offset = 0; offset < document.documentElement.scrollHeight; offset += 20) {
    scrollTo(0, offset);
    // The probes lie one pixel inside the edges, because a point on the edge itself may already
    // belong to a neighbour.
    for (const x of [left + 1, (left + right) / 2, right - 1]) {
      for (const y of [top + 1, bottom - 1]) {
        // The elements come topmost first, so the first one other than the link is what a reader
        // sees beneath it. Its closest ancestor of the four kinds is taken, as the point may hit
        // an icon or label within a button.
        const below = document.elementsFromPoint(x, y).find((element) => element !== link);
        const control = below?.closest('a, button, input, select');
        // An input has no text and is named by its markup. The set reports a control once, however
        // many scroll positions show it.
        if (control) covered.add(control.textContent || control.outerHTML);
      }
    }
  }
  return [...covered];
}

browserTest("the trading client's rights link covers no control, however far a view is scrolled", async () => {
  const app = await openClient();
  // The order form, and the one view with a dock of its own.
  for (const hash of ['#/trade', '#/detail']) {
    await app.restart({ hash });
    const link = (await stillPage(app)).locator('[data-identity-link]');
    expect(await link.evaluate(controlsUnderRightsLink), hash).toEqual([]);
  }

  await app.click('[data-price-alert]');
  // Here the link has to lose: an open sheet must lie above it, or the link would take taps meant
  // for the sheet.
  const linkIsOnTop = await (await stillPage(app)).locator('[data-identity-link]').evaluate((link) => {
    const { x, y, width, height } = link.getBoundingClientRect();
    return document.elementFromPoint(x + width / 2, y + height / 2) === link;
  });
  expect(linkIsOnTop, 'over a sheet').toBe(false);
});

browserTest('large amounts stay whole in the largest font, and on the page', async () => {
  const app = await openClient('#/settings');
  await app.click('[data-font-size-option="large"]');
  // The amounts are written straight into the store, as no order could reach them. Dividing by the
  // quantity raises the cost of each whole position by about the same sum: 10 pieces get
  // 123,456,789 each, 1,234,567,890 in all. MAX keeps an empty position from a division by zero,
  // which SQLite answers with NULL.
  openExchangeDatabase(app).exec(`
    UPDATE accounts SET cash_available = 1234567890123, cash_frozen = 12345678901;
    UPDATE positions SET cost_price = cost_price + 1234567890 / MAX(1, current_amount);
    UPDATE entrusts SET price = 1234567890;
    UPDATE instruments SET last_price = 1234567890, last_close_price = 1204567890;`);
  // The detail view comes last because it is opened from an instrument that the market view lists.
  for (const view of ['home', 'asset', 'trade', 'market', 'detail']) {
    await app.click(view === 'detail' ? '[data-stock]' : `[data-nav="${view}"]`);
    // Waits for the next poll, so that the home view has fetched the new amounts before it is
    // measured.
    if (view === 'home') await app.advance(POLL_MS);
    if (view === 'trade') await app.click('多档连续');
    await app.advance(CHECK_MS);
    expect(await (await stillPage(app)).evaluate(layoutFaults), view).toEqual([]);
  }
});

browserTest('a phone on its side spends one row on the navigation and the rights link', async () => {
  const app = await launch('trade', { config: { width: 720, height: 360 } });
  const page = await stillPage(app);
  // An element that is not shown yields undefined, which fails both comparisons below.
  const heightOf = async (selector: string) => (await page.locator(selector).boundingBox())?.height;
  expect(await heightOf('.bottom-nav')).toBe(64);
  expect(await heightOf('.map-return-bar a')).toBeGreaterThanOrEqual(44);
  const link = page.locator('[data-identity-link]');
  expect(await link.evaluate(controlsUnderRightsLink)).toEqual([]);
});

browserTest("large amounts stay whole in the consoles' largest font, and on the page", async () => {
  const app = await launchAs('SUPER_ADMIN');
  await app.fill('#shell-font-size', 'large');
  openExchangeDatabase(app).exec(`
    UPDATE accounts SET cash_available = 1234567890123, cash_frozen = 12345678901;
    UPDATE positions SET cost_price = 1234567890;
    UPDATE entrusts SET price = 1234567890;
    UPDATE trades SET business_price = 1234567890, business_balance = 123456789012;
    UPDATE instruments SET last_price = 1234567890, last_close_price = 1204567890;
    UPDATE team_daily_metrics SET turnover = 12345678901;`);
  // The console had loaded its data before the amounts were changed, so without this it would be
  // measured with the old ones.
  await app.click('刷新数据');
  for (const view of ['dashboard', 'market', 'accounts', 'team', 'risk', 'reports', 'settlement'] satisfies ViewId[]) {
    await openView(app, view);
    expect(await (await stillPage(app)).evaluate(layoutFaults), view).toEqual([]);
  }

  // The same device means the same store, so the leader console meets the large amounts without a
  // second update.
  const leader = await launch('leader', { sameDeviceAs: app });
  await leader.fill('[data-font-size-select]', 'large');
  await signInLeader(leader);
  for (const view of ['funds', 'performance', 'dividends'] satisfies ViewKey[]) {
    await openLeaderView(leader, view);
    expect(await (await stillPage(leader)).evaluate(layoutFaults), view).toEqual([]);
  }

  await leader.click('调整测算方案');
  const pill = await (await stillPage(leader)).locator('.payout-comparison > .status-pill').boundingBox();
  // The pill should be as wide as its short text. Stretched over its row, it would be far wider
  // than this on a page of 360.
  expect(pill?.width, 'the pill of an unchanged scheme').toBeLessThan(150);
  await leader.click('增长激励');
  expect(await (await stillPage(leader)).evaluate(layoutFaults), 'a new scheme').toEqual([]);
});

browserTest('a text without a break stays on a narrow page in the largest font', async () => {
  // One run of letters and digits without a space or hyphen. It stays on the page only where the
  // styles allow a break within a word.
  const checksum = 'e3b0c44298fc1c149afbf4c8996fb92427ae41e4649b934ca495991b7852b855';
  const client = await launch('trade', { config: { hash: '#/settings', width: 320 } });
  await client.click('[data-font-size-option="large"]');
  callAs(client, 'SUPER_ADMIN', 'POST /api/admin/messages', {
    body: { type: 'NEWS_ANNOUNCE', subject: checksum, text: checksum },
  });
  // Names and regions are set in the store directly, while the message above takes the regular way
  // through the admin interface.
  openExchangeDatabase(client).exec(`
    UPDATE instruments SET otc_name = '${checksum}';
    UPDATE team_members SET member_name = '${checksum}', region = '${checksum}';`);
  for (const hash of ['#/messages', '#/asset', '#/market', '#/trade']) {
    // Each restart reads the store again, so the changed names are on the page that is measured.
    await client.restart({ hash });
    if (hash === '#/trade') await client.click('[data-submit-trade]');
    expect(await (await stillPage(client)).evaluate(layoutFaults), hash).toEqual([]);
  }

  // The two consoles start after the changes and on the same device, so they show the long text
  // from their first load.
  const admin = await launch('admin', { sameDeviceAs: client, config: { width: 320 } });
  await signIn(admin, 'SUPER_ADMIN');
  await admin.fill('#shell-font-size', 'large');
  for (const view of ['messages', 'team', 'system'] satisfies ViewId[]) {
    await openView(admin, view);
    expect(await (await stillPage(admin)).evaluate(layoutFaults), view).toEqual([]);
  }

  const leader = await launch('leader', { sameDeviceAs: client, config: { width: 320 } });
  await leader.fill('[data-font-size-select]', 'large');
  await signInLeader(leader);
  for (const view of ['members', 'network'] satisfies ViewKey[]) {
    await openLeaderView(leader, view);
    expect(await (await stillPage(leader)).evaluate(layoutFaults), view).toEqual([]);
  }
});
