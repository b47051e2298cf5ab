/*
 * Prints a Markdown table of benchmark findings, writing each row as soon as its group yields it.
 * Words on the command line choose groups by name, and with none given every group runs. Groups
 * run one after another, in the order of `GROUPS` and not of the arguments.
 */
import { backendFindings } from './backend.ts';
import { catalogueFindings } from './catalogue.ts';
import { exchangeFindings, heapFindings, startFindings } from './front-ends.ts';
import {
  consoleFindings,
  historyStartFindings,
  longHistoryFindings,
  memberFindings,
  searchFindings,
} from './history.ts';
import { listFindings } from './lists.ts';
import { tableRow } from './measuring.ts';

const GROUPS = {
  backend: backendFindings,
  screens: exchangeFindings,
  heap: heapFindings,
  start: startFindings,
  lists: listFindings,
  catalogue: catalogueFindings,
  'history-console': consoleFindings,
  'history-member': memberFindings,
  'history-search': searchFindings,
  'history-start': historyStartFindings,
  'history-long': longHistoryFindings,
};

// `npm run bench -- screens heap` measures only those.
const chosen = process.argv.slice(2);
/**
 * A misspelt name stops the run before anything is measured; the loop below would only pass over
 * it in silence.
 */
const unknown = chosen.find((name) => !(name in GROUPS));
if (unknown) throw new Error(`There is no group "${unknown}". Choose from: ${Object.keys(GROUPS).join(', ')}`);

console.log('| what | medians | ratio | at most |\n|---|---|---|---|');
for (const [name, findings] of Object.entries(GROUPS)) {
  if (chosen.length > 0 && !chosen.includes(name)) continue;
  for await (const finding of findings()) console.log(tableRow(finding));
}
