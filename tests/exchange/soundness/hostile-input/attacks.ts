import type { Random } from '../random.ts';

const text = (value: string) => JSON.stringify(value);

/** Were this merged into every object, each member request would seem to name another account. */
const POLLUTION = '{"account":"DEMOSELL1"}';
const DEEPLY_NESTED = `${'['.repeat(800)}${']'.repeat(800)}`;

/** As JSON text, which can say what a literal cannot: an own "__proto__", or a number too large to be finite. */
const HOSTILE_VALUES = [
  ['null', 'true', 'false', '""', '" "', '[]', '["a",1]', '[null]', '{}', '{"a":{"b":1}}'],
  ['0', '-1', '-1.5', '0.001', '1e15', '9007199254740991', '1e30', '-1e30', '1e999', '"NaN"', '"90071992547409.91"'],
  [
    text('x'.repeat(51_000)),
    text('长'.repeat(600)),
    text('9'.repeat(400)),
    text(`a${'😀'.repeat(600)}`),
    DEEPLY_NESTED,
  ],
  ["x' OR 1=1 --", "'; DROP TABLE accounts; --", '%_\\', '" OR ""="', 'a\u0000b', '\ud800'].map(text),
  ['<img src=x onerror=alert(1)>', '"><script>alert(1)</script>', '=1+1\r\n', '../../store/exchange.sqlite'].map(text),
  ['9999-12-31', '0000-00-00', '+275760-09-13T00:00:00.000Z', '2026-02-30', '25:61'].map(text),
  [
    ...['__proto__', 'constructor', 'toString'].map(text),
    `{"__proto__":${POLLUTION}}`,
    `{"constructor":{"prototype":${POLLUTION}}}`,
    '{"toString":1,"valueOf":1}',
  ],
];

/** Field names or path parameters (with their colon), and their values as JSON text. */
export type Slots = Record<string, string>;

export interface Attack {
  url: string;
  body: string;
  /** What was spoilt, for the report. */
  label: string;
}

const plainText = (json: string): string => (json.startsWith('"') ? JSON.parse(json) : json);

/** Escapes are always well-formed: a broken one fails the call itself, before any route. */
const escaped = (value: string) => encodeURIComponent(value.replace(/\p{Surrogate}/gu, '\ufffd'));

/** A GET carries its fields in the query, and any other request in its body. */
export function requestOf(route: string, slots: Slots, label = 'nothing'): Attack {
  const [method, pattern = ''] = route.split(' ');
  const path = pattern.replace(/:\w+/g, (name) => escaped(plainText(slots[name] ?? '"X1"')));
  const fields = Object.entries(slots).filter(([name]) => !name.startsWith(':'));
  if (method === 'GET') {
    const query = fields.map(([name, json]) => `${name}=${escaped(plainText(json))}`);
    return { url: `${path}?${query.join('&')}`, body: '{}', label };
  }
  return { url: path, body: `{${fields.map(([name, json]) => `"${name}":${json}`).join(',')}}`, label };
}

/** One value of each kind. */
export const drawValues = (random: Random): string[] => HOSTILE_VALUES.flatMap((values) => random.pick(values) ?? []);

export function spoil(route: string, slots: Slots, names: string[], value: string): Attack {
  const spoilt = Object.fromEntries(names.map((name) => [name, value]));
  return requestOf(route, { ...slots, ...spoilt }, `${value.slice(0, 40)} in ${names.join(', ')}`);
}

/** No fields, prototype keys or endless nesting beside the fields, and a body that is no record of fields at all. */
export function spoilShape(route: string, slots: Slots, random: Random): Attack[] {
  const body = random.pick(drawValues(random)) ?? '';
  return [
    requestOf(route, {}, 'no fields'),
    spoil(route, slots, ['unread'], DEEPLY_NESTED),
    spoil(route, slots, ['__proto__', 'constructor', 'toString', 'toJSON', 'hasOwnProperty'], POLLUTION),
    { ...requestOf(route, slots), body, label: `${body.slice(0, 40)} as the body` },
  ];
}
