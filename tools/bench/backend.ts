/*
 * Measures how the exchange's backend slows as its ledger and trades grow, and what a fill costs
 * beyond its SQL. Every finding sets a time against a smaller or barer case, with the highest
 * accepted ratio last. The markets are reused and only grow, so the order of the steps decides
 * what is measured.
 */
import { cpSync } from 'node:fs';
import { sqlOperations } from '#launcher/operations/sql.ts';
import { filesFolderOf } from '#launcher/operations/store.ts';
import { Market } from './market.ts';
import { compared, type Finding, medians, medianTimes } from './measuring.ts';
import { scratchFolder } from './workshop.ts';

const FILL_ROUNDS = 60;
const READ_ROUNDS = 15;
const AUDIT_ROUNDS = 3;

/** Each fill, and then the statements that it sent, straight on a copy of the database as it was. */
function fillAgainstItsSql(market: Market): [number, number] {
  const { host, options } = market.app;
  const copy = scratchFolder();
  cpSync(filesFolderOf(options.storeFolder), copy, { recursive: true });
  const { operations: sql, closeAll } = sqlOperations(copy);
  const id = sql.sqlOpen({ path: '/store/exchange.sqlite', readOnly: false });
  // SQLite keeps this setting per connection, not in the file, so the replay has to turn it on
  // itself.
  sql.sqlExec({ id, sql: 'PRAGMA foreign_keys = ON' });

  host.keep('sqlQuery');
  let statements: (() => unknown)[] = [];
  // The middle step turns the latest fill's log into `statements`, so the three must take turns
  // within a round. Its own time is skipped.
  const [fill, , replay] = medianTimes(
    FILL_ROUNDS,
    () => {
      host.forget();
      market.fill();
    },
    () => {
      // `id` comes after the spread and replaces the recorded one, which belongs to the app's
      // connection.
      const queries = host.sent('sqlQuery').map((query) => () => sql.sqlQuery({ ...query, id }));
      const [begin, commit] = host.sent('sqlExec').map((script) => () => sql.sqlExec({ ...script, id }));
      statements = [begin, ...queries, commit].filter((statement) => statement !== undefined);
    },
    () => statements.map((run) => run()),
  );
  closeAll();
  return [fill, replay];
}

export async function* backendFindings(): AsyncGenerator<Finding> {
  const [small, large] = [await Market.open(), await Market.open()];
  small.fillToEntries(4000);
  large.fillToEntries(40_000);
  // Ten times the entries may take eleven times as long: linear growth passes, quadratic growth
  // does not.
  const audits = await medians(AUDIT_ROUNDS, async () => [large.timeOneAudit(), small.timeOneAudit()]);
  yield compared('ledger audit of 40,000 entries, against 4,000', audits, 11);

  const young = await Market.open();
  young.fillToTrades(100);
  large.fillToTrades(10_000);
  // Turns the trades into those of earlier days before the reads are timed.
  for (const market of [young, large]) market.nextDay();

  const reads = medianTimes(
    READ_ROUNDS,
    () => large.coreReads(),
    () => young.coreReads(),
  );
  yield compared("the trading client's 13 core reads after 10,000 trades of earlier days, against 100", reads, 2);

  const fills = medianTimes(
    FILL_ROUNDS,
    () => large.fill(),
    () => young.fill(),
  );
  yield compared('a fill after 10,000 trades, against one after 100', fills, 1.3);
  yield compared('a fill through the request path, against its SQL alone', fillAgainstItsSql(young), 8);
}
