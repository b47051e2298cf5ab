import { cpSync } from 'node:fs';
import { filesFolderOf } from '#launcher/operations/store.ts';
import { sqlOperations } from '#launcher/operations/sql.ts';
import { Market } from './market.ts';
import { compared, type Finding, medianTimes } from './measuring.ts';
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
  sql.sqlExec({ id, sql: 'PRAGMA foreign_keys = ON' });

  host.keep('sqlQuery');
  let statements: (() => unknown)[] = [];
  const [fill, , replay] = medianTimes(
    FILL_ROUNDS,
    () => {
      host.forget();
      market.fill();
    },
    () => {
      const queries = host.sent('sqlQuery').map((query) => () => sql.sqlQuery({ ...query, id }));
      const [begin, commit] = host.sent('sqlExec').map((script) => () => sql.sqlExec({ ...script, id }));
      statements = [begin, ...queries, commit].filter((statement) => statement !== undefined);
    },
    () => statements.map((run) => run()),
  );
  closeAll();
  return [fill, replay];
}

function fillToEntries(market: Market, entries: number): void {
  const ENTRIES_PER_FILL = 4;
  for (let missing = entries; missing > 0; missing = entries - market.ledgerAudit().entryCount) {
    for (let fill = 0; fill < Math.min(missing, entries / 2) / (ENTRIES_PER_FILL + 1); fill++) market.fill();
  }
}

export async function* backendFindings(): AsyncGenerator<Finding> {
  const [small, large] = [await Market.open(), await Market.open()];
  small.fillUntil((trades) => trades >= 100);
  large.fillUntil((trades) => trades >= 10_000);
  for (const market of [small, large]) market.nextDay();

  const reads = medianTimes(READ_ROUNDS, () => large.coreReads(), () => small.coreReads());
  yield compared("the trading client's 13 core reads after 10,000 trades of earlier days, against 100", reads, 2);

  const fills = medianTimes(FILL_ROUNDS, () => large.fill(), () => small.fill());
  yield compared('a fill after 10,000 trades, against one after 100', fills, 1.3);
  yield compared('a fill through the request path, against its SQL alone', fillAgainstItsSql(small), 5);

  const { entryCount } = large.ledgerAudit();
  fillToEntries(small, entryCount / 10);
  const audits = medianTimes(AUDIT_ROUNDS, () => large.ledgerAudit(), () => small.ledgerAudit());
  yield compared(`ledger audit of ${entryCount} entries, against ${small.ledgerAudit().entryCount}`, audits, 11);
}
