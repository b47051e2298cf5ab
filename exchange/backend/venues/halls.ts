/*
 * Saves and reads halls, which belong to a venue and in turn hold sessions. A save resolves the
 * venue, checks the fields, writes the row through the shared catalogue rules, then reads it back
 * with its counts before publishing it. The detail of a venue is built here rather than beside the
 * venue itself, because it needs the hall list and this module already depends on venues.
 */
import { Filter } from '../db/filter.ts';
import { queryList } from '../db/query.ts';
import type { ExhibitionHallRow } from '../db/schema/venues.ts';
import type { ExchangeContext, Input } from '../domain/context.ts';
import { invariant } from '../domain/errors.ts';
import { textField, trimmed } from '../domain/input.ts';
import { nonNegativeInteger } from '../domain/money.ts';
import type { PageInput } from '../domain/paging.ts';
import { STOCK_PICTURES } from '../domain/pictures.ts';
import {
  ACTIVE_APPOINTMENT,
  cataloguePage,
  type EntryInput,
  type EntryKind,
  readEntryId,
  readPlacement,
  requireEntry,
  saveEntry,
} from './catalogue.ts';
import { type VenueView, venue } from './venues.ts';

export interface ExhibitionHallView extends ExhibitionHallRow {
  venue_name: string;
  /**
   * Includes disabled sessions.
   */
  session_count: number;
  /**
   * Appointments that are reserved or checked in, over the sessions of this hall; cancelled ones
   * are left out.
   */
  active_appointment_count: number;
}

interface VenueDetail extends VenueView {
  hall_list: ExhibitionHallView[];
}

type ExhibitionHallInput = EntryInput<'venueId' | 'name' | 'picUrl' | 'description' | 'limitType' | 'limitDays'>;

const HALL: EntryKind = {
  table: 'exhibition_halls',
  label: '展览',
  idPrefix: 'HALL',
  notFoundCode: 'EXHIBITION_HALL_NOT_FOUND',
  invalidSortCode: 'INVALID_HALL_SORT',
};

/**
 * The counts are subqueries rather than joins, so a hall with no sessions still appears, with 0,
 * and several sessions do not repeat its row.
 */
const SELECT_HALLS = `
  SELECT h.*, v.name AS venue_name,
    (SELECT COUNT(*) FROM venue_sessions WHERE hall_id = h.id) AS session_count,
    (SELECT COUNT(*) FROM venue_appointments a
      JOIN venue_sessions s ON s.id = a.session_id
      WHERE s.hall_id = h.id AND ${ACTIVE_APPOINTMENT}) AS active_appointment_count
  FROM exhibition_halls h
  JOIN venues v ON v.id = h.venue_id`;

export const exhibitionHall = (exchange: ExchangeContext, id: unknown): ExhibitionHallView =>
  requireEntry(exchange, HALL, `${SELECT_HALLS} WHERE h.id = ?`, id);

export function listExhibitionHalls(
  { db }: ExchangeContext,
  input: PageInput & Input<'venueId' | 'enabled'> = {},
): ExhibitionHallView[] {
  return queryList(db, {
    select: SELECT_HALLS,
    filter: new Filter().equals('h.venue_id', trimmed(input.venueId)).flag('h.enabled', input.enabled),
    orderBy: 'v.sort_order, h.sort_order, h.id',
    page: cataloguePage(input),
  });
}

/** A venue with the halls that members may see. */
export function venueDetail(exchange: ExchangeContext, id: unknown): VenueDetail {
  // Uses the id of the venue found, so ' WEST ' works as WEST. hall_count still includes disabled
  // halls and can exceed the length of hall_list.
  const found = venue(exchange, id);
  return { ...found, hall_list: listExhibitionHalls(exchange, { venueId: found.id, enabled: true }) };
}

export function upsertExhibitionHall(exchange: ExchangeContext, input: ExhibitionHallInput): ExhibitionHallView {
  // An unknown venue is refused here, before anything is written.
  const venueId = venue(exchange, input.venueId).id;
  const id = readEntryId(HALL, input.id);
  const name = textField(input.name, '', 160);
  invariant(name, 'MISSING_HALL_NAME', '展览名称不能为空');
  // The whole row is replaced, so a field left out returns to its default: limit_type to '0',
  // limit_days to 0, and the picture to the stock one.
  saveEntry<ExhibitionHallRow>(exchange, HALL, {
    id,
    venue_id: venueId,
    name,
    pic_url: textField(input.picUrl, STOCK_PICTURES.goods, 1000),
    description: textField(input.description, '', 20_000),
    limit_type: textField(input.limitType, '0', 20),
    limit_days: nonNegativeInteger(input.limitDays || 0, 'INVALID_HALL_LIMIT_DAYS', '限购天数必须是非负整数'),
    ...readPlacement(HALL, input),
  });
  // Read back for the venue name and counts, which the event carries too.
  const saved = exhibitionHall(exchange, id);
  exchange.eventBus?.publish('venue.hall_updated', saved);
  return saved;
}
