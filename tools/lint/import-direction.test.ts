/*
 * Gives the import rules one statement at a time, with the path of the file it would stand in, and
 * expects one message if it is forbidden and none if it is allowed. The sources are plain strings,
 * so those files need not exist.
 */
import { expect, test } from 'vitest';
import { wrongImports } from './import-direction.ts';

// Some rows differ in a single point: a client may take a type from the backend, but a plain
// `export … from` the same module counts as a value and fails.
test.each([
  ['runtime/bridge.ts', "import type { A } from '#exchange/settings.ts';", false],
  ['quelm/app/page.tsx', "import '../../quick-video/main.ts';", false],
  ['quelm/app/page.tsx', "import { host } from '#runtime/bridge.ts';", true],
  ['quelm/app/page.tsx', "import { APPS } from '#launcher/apps.ts';", false],
  ['quelm/app/page.test.ts', "import { APPS } from '#launcher/apps.ts';", true],
  ['exchange/backend/db/open.ts', "import {\n  a,\n  b,\n} from '../trading/fills.ts';", false],
  ['exchange/backend/trading/fills.ts', "import { a } from '../ledger/entries.ts';", true],
  ['exchange/clients/trade/main.ts', "import type { A } from '../../backend/api/app.ts';", true],
  ['exchange/clients/trade/main.ts', "export { a } from '../../backend/api/app.ts';", false],
  ['exchange/clients/trade/main.ts', "import { a } from '../admin/main.ts';", false],
  ['launcher/apps.ts', "import { host } from '#runtime/bridge.ts';", false],
])('%s, with %j, passes: %s', (file, source, passes) => {
  expect(wrongImports(file, source)).toHaveLength(passes ? 0 : 1);
});
