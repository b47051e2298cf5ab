/*
 * Walks through the console's views and drawers and checks how scope, period, search and filters
 * change what they show. One signed-in read feeds the views; choosing a scope or pressing sync
 * reads again, and the visible view is redrawn from the result. Expected figures come from the
 * database where they can be computed, and otherwise from the seeded network. The last test makes
 * sure that a view which is not on the screen follows the scope too.
 */
import { expect, test } from 'vitest';
import { type ViewKey, viewTitles } from '#exchange/clients/leader/labels.ts';
import { launch, openExchangeDatabase, testKeys } from '#launcher/testing/launch.ts';
import { blankAreas, toastOf } from '../journeys.ts';
import { drawerText, launchLeader, openView, signIn, teamRequests } from './console.ts';

/**
 * Selectors that open a drawer, by the view they are found in. A view without an entry is only
 * drawn and checked, not clicked into.
 */
const DRAWER_OPENERS: Partial<Record<ViewKey, string[]>> = {
  members: ['[data-people-member-id]', '[data-member-id]'],
  funds: ['[data-fund-member-id]'],
  metrics: ['[data-operating-metric]'],
  dividends: ['[data-payout-rule]', '[data-dividend-member-id]'],
  actions: ['[data-action-task-id]'],
  information: ['[data-goal-id]', '[data-announcement-no]', '#publish-announcement'],
  risks: ['[data-alert-id]'],
};

/**
 * What JavaScript writes when a missing value or a plain object ends up in a string. It is matched
 * against the markup, so attributes are covered as well as text.
 */
const BROKEN_VALUE = /undefined|NaN|null|\[object/;

test.each(['IXU_TEAM_LEADER_KEY', 'IXU_TEAM_NORTH_KEY'] as const)(
  'every view and drawer opens for %s, from one read',
  async (keyName) => {
    const app = await launch('leader');
    await signIn(app, testKeys()[keyName]);
    for (const view of Object.keys(viewTitles) as ViewKey[]) {
      await openView(app, view);
      expect(app.text('#page-title')).toBe(viewTitles[view]);
      // Exactly one panel is in the page, that of the open view.
      expect(app.all('[data-view-panel]').map((panel) => panel.getAttribute('data-view-panel'))).toEqual([view]);
      expect(app.screen.root.innerHTML).not.toMatch(BROKEN_VALUE);
      expect(blankAreas(app)).toEqual([]);
      for (const opener of DRAWER_OPENERS[view] ?? []) {
        await app.click(opener);
        expect(drawerText(app)).not.toBe('');
        expect(app.screen.root.innerHTML).not.toMatch(BROKEN_VALUE);
        await app.click('#drawer-close');
      }
    }
    // Opening views and drawers must not cause any further request: everything comes from the
    // document read at sign-in.
    expect(teamRequests(app)).toEqual(['POST session 201', 'GET bootstrap 200']);
  },
);

test('a branch scope narrows the tree, and back closes a member’s drawer', async () => {
  const app = await launchLeader('network');
  await app.fill('#scope-select', 'TL1100');
  expect(toastOf(app)).toBe('团队数据已同步');
  expect([app.text('#network-visible-count'), app.all('.tree-node').length]).toEqual(['6 个节点', 6]);
  expect(app.text('.root-node')).toContain('林书瑶');

  await app.click('收起末级');
  expect([app.text('#network-visible-count'), app.all('.tree-node').length]).toEqual(['4 个节点', 4]);
  for (let step = 0; step < 4; step++) await app.click('[data-zoom="out"]');
  // The label and the style must carry the same factor, 70% and 0.7, as the tree is scaled by the
  // style.
  expect([app.text('#zoom-value'), app.node('.tree-root').attrs.style]).toEqual(['70%', '--tree-zoom:0.7']);

  await app.click('[data-member-id="M1110"]');
  expect(app.text('#drawer-title')).toBe('顾清和');
  // The viewer stands above this scope, so its head is offered as the owner.
  expect(app.field('负责人').value).toBe('TL1100');
  // A result of true says that the app used the step back itself, here to close the drawer. The
  // drawer is looked for only after 220 ms, the time it is given to leave.
  expect(await app.back()).toBe(true);
  await app.advance(220);
  expect([app.has('#detail-drawer'), app.has('#drawer-backdrop')]).toEqual([false, false]);
});

test('a drill-down below the direct branches is offered by the scope select', async () => {
  const app = await launchLeader('diagnostics');
  await app.click('[data-diagnostic-scope="TL1100"]');
  await app.click('[data-diagnostic-scope="M1110"]');
  // This member stands below the direct branches, so the select has to offer an extra entry while
  // it is the scope. Returning to the whole network leaves only the leader and the three branches.
  expect(app.text('#diagnostic-score-card h3')).toBe('顾清和网体经营画像');
  expect(app.field('#scope-select').value).toBe('M1110');

  await app.fill('#scope-select', 'TL1000');
  expect(app.field('#scope-select').options?.map(({ value }) => value)).toEqual([
    'TL1000',
    'TL1100',
    'TL1200',
    'TL1300',
  ]);
});

test('members of one level are offered in the order that Chinese gives their names', async () => {
  const app = await launchLeader('dividends');
  // By character code the Latin name would come first. Chinese collation sorts by pinyin, bai
  // before zhao, and puts Latin letters after both.
  const names = { TL1100: '赵安', TL1200: 'Ann', TL1300: '白鹭' };
  const rename = openExchangeDatabase(app).prepare('UPDATE team_members SET member_name = ? WHERE member_id = ?');
  for (const [id, name] of Object.entries(names)) rename.run(name, id);
  await app.click('#sync-button');

  const offered = app.field('#dividend-calculator-member').options?.map(({ value }) => value);
  expect(offered?.filter((id) => id in names)).toEqual(['TL1300', 'TL1100', 'TL1200']);
});

test('the period and the metric redraw the performance view', async () => {
  const app = await launchLeader();
  await app.fill('#period-select', '7');
  await app.click('查看分析');
  await app.click('订单数');

  // Seven days ending on 03/11 begin on 03/05, with both days counted.
  const { orders } = openExchangeDatabase(app)
    .prepare("SELECT SUM(order_count) AS orders FROM team_daily_metrics WHERE stat_date >= '2026-03-05'")
    .get() as { orders: number };
  expect(app.text('#performance-summary')).toContain(`${orders} 笔有效订单`);
  expect(app.texts('#performance-chart-title, #ranking-note')).toEqual(['近 7 日订单量', '按订单量排序']);
  expect(app.all('.compare-track i').map((bar) => bar.getAttribute('style'))).toContain('width:28%');
  const ranked = app.texts('#performance-table [data-label="订单数"]').map(Number);
  // Compares the column with a sorted copy of itself, so the ranking must fall from row to row
  // whatever the figures are.
  expect(ranked).toEqual(ranked.toSorted((one, other) => other - one));
});

test('filters narrow their lists and outlive a reload', async () => {
  const app = await launchLeader('funds');
  // The spaces around the search text must not count. The text also has to survive the sync, after
  // which one account is still found.
  await app.type('#fund-search', ' tla-1100 ');
  await app.click('#sync-button');
  expect(app.text('#fund-filter-count')).toBe('共 1 个资金账户');
  // The two filters apply together: the one account found by the search is not at high risk, so
  // the list is empty.
  await app.fill('#fund-risk-filter', 'HIGH');
  expect(app.text('#fund-table')).toBe('没有符合当前条件的资金账户');

  await openView(app, 'actions');
  await app.type('#action-search', '风险提醒');
  // A set with one member proves both that every row shown has this source and that there is at
  // least one row.
  expect(new Set(app.texts('.source-chip'))).toEqual(new Set(['风险提醒']));
  expect(app.text('#action-completed-list')).toBe('当前筛选下暂无已完成任务');

  await openView(app, 'information');
  expect(app.has('#activity-timeline .row-mark')).toBe(true);
  await app.fill('#activity-filter', 'FUND');
  expect(new Set(app.texts('#activity-timeline .row-mark'))).toEqual(new Set(['¥']));

  await openView(app, 'risks');
  await app.click('[data-risk-filter="LOW"]');
  expect(app.texts('.risk-row .row-main')).toEqual(['分支资金集中度偏高']);
});

test('a hidden view follows the scope, for the host and for whoever opens it', async () => {
  const app = await launchLeader('members');
  await openView(app, 'overview');
  await app.fill('#scope-select', 'TL1100');
  // The network comes before the members in the page, and has never been shown.
  await app.call('__select', '.tree-node, [data-people-member-id]');
  // The member list was hidden when the scope changed. The first match must be the branch's own
  // head, so the list was redrawn although nobody saw it.
  expect(app.text('#drawer-title')).toBe('林书瑶');
  await app.back();

  await openView(app, 'members');
  expect(app.all('#member-table > tr')).toHaveLength(6);
});
