import { posix } from 'node:path';

interface Layer {
  /** Folders and files, as path prefixes. A file belongs to the first layer that holds it. */
  holds: string[];
  /** What the layer may import besides itself. */
  uses: string[];
  /** What it may take types from, and nothing else. */
  types?: string[];
}

const backend = (...paths: string[]) => paths.map((path) => `exchange/backend/${path}`);

const APPS = ['exchange/', 'business-model/', 'quick-video/', 'quelm/'];
const CLIENTS = ['trade', 'admin', 'leader'].map((role) => `exchange/clients/${role}/`);
const TEST_CODE = /\.test\.tsx?$|(^|\/)(testing|tests|tools)\//;

/** From the bottom up: each layer of the backend may use all those before it. */
const BACKEND_LAYERS = [
  backend('system/'),
  backend('db/', 'domain/'),
  backend('ledger/', 'accounts/'),
  backend(
    'trading/',
    'records/',
    'venues/',
    'auctions/',
    'pickup/',
    'funds/',
    'back-office/',
    'team/',
    'exchange-service.ts',
  ),
  backend('api/', 'main.ts'),
];

const LAYERS: Layer[] = [
  { holds: ['runtime/'], uses: [] },
  // Pure rules that the exchange's backend and a client must apply alike.
  { holds: ['exchange/shared/'], uses: [] },
  ...BACKEND_LAYERS.map((holds, level) => ({
    holds,
    uses: ['runtime/', 'exchange/settings.ts', 'exchange/shared/', ...BACKEND_LAYERS.slice(0, level).flat()],
  })),
  { holds: ['exchange/clients/shared/'], uses: ['runtime/'], types: backend('') },
  ...CLIENTS.map((client) => ({
    holds: [client],
    uses: ['runtime/', 'exchange/settings.ts', 'exchange/shared/', 'exchange/clients/shared/'],
    types: backend(''),
  })),
  ...APPS.map((app) => ({ holds: [app], uses: ['runtime/'] })),
  { holds: ['website/'], uses: [] },
  { holds: ['launcher/'], uses: [], types: ['runtime/', ...APPS] },
];

const IMPORT = /^(?:import|export)\s+(type\s)?(?:[^;'"]*?from\s+)?'([#.][^']+)'/gm;

const within = (path: string, prefixes: string[] = []) => prefixes.some((prefix) => path.startsWith(prefix));

/** The imports of one source file that run against the project's direction, as messages. */
export function wrongImports(file: string, source: string): string[] {
  const layer = LAYERS.find(({ holds }) => within(file, holds));
  if (!layer || TEST_CODE.test(file)) return [];

  return [...source.matchAll(IMPORT)].flatMap(([, typeOnly, specifier = '']) => {
    const target = specifier.startsWith('#') ? specifier.slice(1) : posix.join(posix.dirname(file), specifier);
    if (TEST_CODE.test(target)) return `${file}: only tests and tools may import ${target}`;
    if (within(target, [...layer.holds, ...layer.uses])) return [];
    if (!within(target, layer.types)) return `${file}: may not import ${target}`;
    return typeOnly ? [] : `${file}: may import only types from ${target}`;
  });
}
