import { indexBy } from '../../../shared/lists.ts';
import { placeholders, queryAll } from '../../db/query.ts';
import type { TeamContext } from '../context.ts';

export type HistoryEntry<Event> = Event & { actor_name: string; actor_role: string };

/** Reads the events of many records in one query, and answers with a look-up of one record's, newest first. */
export function readHistories<Event>(
  { db }: TeamContext,
  table: string,
  recordColumn: keyof Event & string,
  recordIds: string[],
): (recordId: string) => HistoryEntry<Event>[] {
  const events = queryAll<HistoryEntry<Event>>(
    db,
    `SELECT event.*, actor.member_name AS actor_name, actor.member_role AS actor_role
     FROM ${table} event
     JOIN team_members actor ON actor.member_id = event.actor_member_id
     WHERE event.${recordColumn} IN (${placeholders(recordIds)})
     ORDER BY event.created_at DESC, event.event_no DESC`,
    ...recordIds,
  );
  return indexBy(events, (event): unknown => event[recordColumn]);
}

/** Picks the record that a command has just checked or written out of its list, so both have one shape. */
export function storedRecord<Item>(records: Item[], idField: keyof Item, id: string): Item {
  const record = records.find((candidate) => candidate[idField] === id);
  if (!record) throw new Error(`Team record ${id} is missing from its list`);
  return record;
}
