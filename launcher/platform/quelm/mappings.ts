/*
 * Publishes and tries out the mappings that translate a provider's webhook payload into the
 * standard fields. Both POST routes read the draft with `readMapping` and run it through
 * `normalize` on a sample; only publishing also checks membership, stores a numbered version and
 * writes an audit entry.
 */
import type { Hono } from 'hono';
import type { AdapterMapping, StandardField } from '#quelm/lib/mappings.ts';
import { asBody, type Body, bodyOf } from '../body.ts';
import { requireMember, requireUser, WRITING_MEMBERS } from './access.ts';
import { answer, invalid, readChoice, readText } from './answers.ts';
import { recordAudit } from './audit.ts';
import { EVENT_TYPES, normalize } from './provider-events.ts';
import { type CardStore, ownedBy } from './store.ts';

const FIELDS: StandardField[] = [
  'externalEventId',
  'eventType',
  'occurredAt',
  'transactionId',
  'amount',
  'currency',
  'merchantName',
];

/**
 * Walks the expected keys rather than those sent, so unknown keys are dropped and an absent one
 * reaches `readText` as undefined.
 */
function readTexts<Key extends string>(value: unknown, keys: Key[], label: string): Record<Key, string> {
  const entries = keys.map((key) => [key, readText(asBody(value)[key], `${key} 的${label}`, 1, 120)]);
  return Object.fromEntries(entries);
}

function readMapping(body: Body): AdapterMapping {
  const eventMap = readTexts(body.eventMap, EVENT_TYPES, '原始值');
  // If two event types shared a raw value, an incoming event could not be told apart. Three types
  // with the values "A", "B" and "A" make a set of two, which is refused.
  if (new Set(Object.values(eventMap)).size < EVENT_TYPES.length) throw invalid('三个事件值不能重复');
  return {
    name: readText(body.name, '适配器名称', 2, 60),
    amountUnit: readChoice(body.amountUnit, '金额单位', ['minor', 'major']),
    fieldMap: readTexts(body.fieldMap, FIELDS, '字段路径'),
    eventMap,
  };
}

/** Only a mapping that translates its sample is published; the sample itself is not kept. */
function publishMapping(store: CardStore, body: Body) {
  const applicationId = requireMember(store, body.applicationId, WRITING_MEMBERS).application.id;
  const draft = readMapping(asBody(body.mapping));
  // Must come before the push: when the sample cannot be translated, the error leaves no version
  // behind.
  const normalized = normalize(draft, body.samplePayload);
  // Numbered per application by counting its rows, so the first is 1. This depends on rows never
  // being deleted, or a number would be used twice.
  const version = ownedBy(store.mappings, applicationId).length + 1;
  const mapping = { ...draft, applicationId, version, mappingCoverage: 100 };
  store.mappings.push(mapping);
  recordAudit(store, applicationId, 'adapter.mapping_published', 'adapter_mapping');
  return { mapping, normalized };
}

export function mappingRoutes(api: Hono, store: CardStore): void {
  api.get('/adapter-mappings', (c) => {
    const { application } = requireMember(store, c.req.query('applicationId'));
    return answer(c, ownedBy(store.mappings, application.id));
  });

  api.post('/adapter-mappings', async (c) => answer(c, publishMapping(store, await bodyOf(c))));

  api.post('/adapter-mappings/test', async (c) => {
    // Any signed-in user may run a test, since it touches no application and stores nothing.
    requireUser(store);
    const { mapping, samplePayload } = await bodyOf(c);
    return answer(c, { normalized: normalize(readMapping(asBody(mapping)), samplePayload) });
  });
}
