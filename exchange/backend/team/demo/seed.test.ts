/*
 * Checks what starts do to a store: the first one, a repeated one, one in a new month, one on an
 * older table layout and one that fails halfway. The fixture's restart runs a new start on the
 * same database, so each test arranges a state, restarts and compares. The last group builds a
 * team from exchange accounts instead, and checks that a demo start leaves it alone.
 */
import { describe, expect, test } from 'vitest';
import { queryAll, queryOne } from '../../db/query.ts';
import { passTime, setClock } from '../../testing/clock.ts';
import { DEFAULT_DIVIDEND_PLAN } from '../commission/plan.ts';
import { AS_ROOT, createTestTeam, DEMO_RATES } from '../testing/team-fixture.ts';

test('the first start writes the demo network, and a second changes nothing', () => {
  const { team, db, restart, countRows } = createTestTeam();
  expect(countRows('team_members')).toBe(16);
  // Joining dates limit the older figures. The first member joined 28 days before the start and
  // has only the 30 recent days, the second joined 59 days before and has 60, and the other 14
  // have the full 90: 1350 rows.
  expect(countRows('team_daily_metrics')).toBe(30 + 60 + 14 * 90);
  expect(
    queryOne(db, "SELECT * FROM team_daily_metrics WHERE member_id = 'TL1000' AND stat_date = '2026-08-26'"),
  ).toMatchObject({
    turnover: 154_660,
    inflow: 12_373,
    outflow: 6960,
    commission: 1701,
    order_count: 2,
    active: 1,
  });
  // This edit comes before the snapshot, so the comparison also proves that a restart does not put
  // the task back to its demo state.
  team.updateActionTask('ACT-ROOT-002', { status: 'COMPLETED', note: '已复核' }, AS_ROOT);

  const tables = queryAll<{ name: string }>(
    db,
    "SELECT name FROM sqlite_master WHERE type = 'table' AND name LIKE 'team%'",
  );
  const contents = () => tables.map(({ name }) => queryAll(db, `SELECT * FROM ${name}`));
  const before = contents();
  restart();
  // The count guards the comparison below, which would pass without checking anything if the query
  // found no tables.
  expect(tables).toHaveLength(21);
  expect(contents()).toEqual(before);
});

test('a start in a new month adds its goals and its scheme', () => {
  const { team, restart } = createTestTeam();
  // Six days take the clock from late August into September.
  passTime(6 * 86_400_000);
  // The running team has nothing for the new month yet: this call alone does not seed it, the
  // restart below does.
  expect(team.bootstrap()).toMatchObject({
    goals: [],
    dividend_center: { scheme: null, can_edit_scheme: false, compensation: { summary: {}, members: [] } },
  });
  expect(restart().bootstrap()).toMatchObject({
    goals: { length: 4 },
    dividend_center: { scheme: { scheme_no: 'DIV-2026-09-V1' } },
  });
});

test('a scheme saved by hand in a new month survives the next start', () => {
  const { team, restart } = createTestTeam();
  setClock('2026-09-01T00:00:00Z');
  const saved = team.updateDividendScheme({ rates: DEMO_RATES, reason: '新月方案' }, AS_ROOT);
  // The list holds the saved scheme alone, so the start added no first version beside it.
  expect(restart().dividendSchemeRecords('TL1000')).toEqual([saved]);
});

test('a store from before plans gains the column and the default plan', () => {
  const { db, restart } = createTestTeam();
  db.exec('ALTER TABLE team_dividend_schemes DROP COLUMN plan_config_json');
  expect(restart().dividendSchemeRecords('TL1000')[0]?.plan_config_json).toBe(JSON.stringify(DEFAULT_DIVIDEND_PLAN));
});

test('an interrupted first start leaves nothing behind', () => {
  const { db, restart, countRows } = createTestTeam({ seedDemo: false });
  // Members and daily figures are inserted before alerts, so when the trigger fires there are rows
  // that the rollback has to remove.
  db.exec("CREATE TRIGGER fault BEFORE INSERT ON team_alerts BEGIN SELECT RAISE(ABORT, 'disk full'); END");
  expect(() => restart({ seedDemo: true })).toThrow('disk full');
  expect(countRows('team_members')).toBe(0);
  db.exec('DROP TRIGGER fault');
  // The rollback left the store empty, so this start writes the whole network, including its five
  // alerts.
  expect(restart({ seedDemo: true }).riskAlerts()).toHaveLength(5);
});

describe('an independent team', () => {
  // The key has exactly the minimum length of 32, and the root is deliberately not the first
  // account in the list.
  const setup = { fundAccounts: ['QA_MEMBER1', 'QA_ROOT1'], rootFundAccount: 'QA_ROOT1', accessKey: 'k'.repeat(32) };

  function withAccounts() {
    const fixture = createTestTeam({ seedDemo: false });
    for (const fundAccount of setup.fundAccounts) {
      fixture.service.createAccount({ fundAccount, userName: fundAccount, balance: '12.50' });
    }
    return fixture;
  }

  test('is built once, shows live balances and is left alone by the demo seed', () => {
    const { team, restart } = withAccounts();
    team.provisionIndependentTeam(setup);
    expect(team.createSession(setup.accessKey).viewer).toEqual({ member_id: 'TL1000', member_name: 'QA_ROOT1 · QA' });
    // Two accounts of 12.50 make 25.00.
    expect(team.bootstrap().overview).toMatchObject({ member_count: 2, total_funds: '25.00' });
    expect(() => team.provisionIndependentTeam(setup)).toThrow('Existing team must not be overwritten');
    // The team shares only the id TL1000 with the demo network, which is not enough to be taken
    // for it.
    expect(restart({ seedDemo: true }).scopedMembers()).toHaveLength(2);
  });

  // Each row breaks one condition: a key one character short, a root that is not in the list, a
  // name outside the QA pattern, and a well-named account that was never created.
  test.each([
    [{ accessKey: 'k'.repeat(31) }, 'Explicit independent QA team configuration required'],
    [{ fundAccounts: ['QA_MEMBER1'] }, 'Explicit independent QA team configuration required'],
    [{ fundAccounts: ['QA_ROOT1', 'DEMO1001'] }, 'QA accounts only'],
    [{ fundAccounts: ['QA_ROOT1', 'QA_OTHER'] }, 'QA trading account must be provisioned first'],
  ])('is refused with %o', (change, message) => {
    expect(() => withAccounts().team.provisionIndependentTeam({ ...setup, ...change })).toThrow(message);
  });
});
