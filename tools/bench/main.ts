import { backendFindings } from './backend.ts';
import { exchangeFindings, heapFindings, startFindings } from './front-ends.ts';
import { tableRow } from './measuring.ts';

const GROUPS = { backend: backendFindings, screens: exchangeFindings, heap: heapFindings, start: startFindings };

// `npm run bench -- screens heap` measures only those.
const chosen = process.argv.slice(2);

console.log('| what | medians | ratio | at most |\n|---|---|---|---|');
for (const [name, findings] of Object.entries(GROUPS)) {
  if (chosen.length > 0 && !chosen.includes(name)) continue;
  for await (const finding of findings()) console.log(tableRow(finding));
}
