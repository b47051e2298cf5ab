import { backendFindings } from './backend.ts';
import { tableRow } from './measuring.ts';

console.log('| what | medians | ratio | at most |\n|---|---|---|---|');
for (const findings of [backendFindings]) {
  for await (const finding of findings()) console.log(tableRow(finding));
}
