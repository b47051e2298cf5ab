/*
 * Saves and reads venues and the sections that divide them, and keeps the rule that a saved venue
 * has at least one section. Saving a venue writes its row and, if it has no section yet, adds the
 * default one in the same savepoint. Sections are matched by venue and name rather than by id,
 * which lets goods ask for a section by name without creating duplicates. The lookups here are
 * also what halls and goods use to check the ids they are given.
 */
import { Filter } from '../db/filter.ts';
import { queryList, queryOne } from '../db/query.ts';
import type { VenueRow, VenueSectionRow } from '../db/schema/venues.ts';
import { inSavepoint } from '../db/transaction.ts';
import type { ExchangeContext, Input } from '../domain/context.ts';
import { invariant } from '../domain/errors.ts';
import { textField, trimmed } from '../domain/input.ts';
import type { PageInput } from '../domain/paging.ts';
import { STOCK_PICTURES } from '../domain/pictures.ts';
import {
  ACTIVE_APPOINTMENT,
  cataloguePage,
  DEFAULT_SECTION_NAME,
  type EntryInput,
  type EntryKind,
  readEntryId,
  readPlacement,
  requireEntry,
  saveEntry,
} from './catalogue.ts';

export interface VenueView extends VenueRow {
  /**
   * Counts disabled halls too.
   */
  hall_count: number;
  goods_count: number;
  /**
   * Reserved and checked-in appointments, reached through the sessions of the venue's halls.
   */
  active_appointment_count: number;
}

interface VenueSectionView extends VenueSectionRow {
  venue_name: string;
  goods_count: number;
}

type VenueInput = EntryInput<'name' | 'picUrl' | 'address' | 'introduction' | 'businessHours' | 'contactPhone'>;

const VENUE: EntryKind = {
  table: 'venues',
  label: '场馆',
  idPrefix: 'VEN',
  notFoundCode: 'VENUE_NOT_FOUND',
  invalidSortCode: 'INVALID_VENUE_SORT',
};

const SECTION: EntryKind = {
  table: 'venue_sections',
  label: '展区',
  idPrefix: 'SECTION',
  notFoundCode: 'VENUE_SECTION_NOT_FOUND',
  invalidSortCode: 'INVALID_SECTION_SORT',
};

/**
 * Separate subqueries keep the counts independent; joining halls and goods together would multiply
 * one by the other.
 */
const SELECT_VENUES = `
  SELECT v.*,
    (SELECT COUNT(*) FROM exhibition_halls WHERE venue_id = v.id) AS hall_count,
    (SELECT COUNT(*) FROM venue_goods WHERE venue_id = v.id) AS goods_count,
    (SELECT COUNT(*) FROM venue_appointments a
      JOIN venue_sessions s ON s.id = a.session_id
      JOIN exhibition_halls h ON h.id = s.hall_id
      WHERE h.venue_id = v.id AND ${ACTIVE_APPOINTMENT}) AS active_appointment_count
  FROM venues v`;

const SELECT_SECTIONS = `
  SELECT c.*, v.name AS venue_name, (SELECT COUNT(*) FROM venue_goods WHERE section_id = c.id) AS goods_count
  FROM venue_sections c
  JOIN venues v ON v.id = c.venue_id`;

export const venue = (exchange: ExchangeContext, id: unknown): VenueView =>
  requireEntry(exchange, VENUE, `${SELECT_VENUES} WHERE v.id = ?`, id);

export function listVenues({ db }: ExchangeContext, input: PageInput & Input<'query' | 'enabled'> = {}): VenueView[] {
  // Among venues of equal sort order, the one saved last comes first; the id settles any tie.
  return queryList(db, {
    select: SELECT_VENUES,
    filter: new Filter().search(['v.id', 'v.name', 'v.address'], input.query).flag('v.enabled', input.enabled),
    orderBy: 'v.sort_order, v.updated_at DESC, v.id',
    page: cataloguePage(input),
  });
}

function saveVenue(exchange: ExchangeContext, input: VenueInput): string {
  const id = readEntryId(VENUE, input.id);
  const name = textField(input.name, '', 160);
  invariant(name, 'MISSING_VENUE_NAME', '场馆名称不能为空');
  // Fields left out return to their defaults instead of keeping their stored values, while
  // created_at survives.
  saveEntry<VenueRow>(exchange, VENUE, {
    id,
    name,
    pic_url: textField(input.picUrl, STOCK_PICTURES.banner, 1000),
    address: textField(input.address, '', 500),
    introduction: textField(input.introduction, '', 20_000),
    business_hours: textField(input.businessHours, '09:00-18:00', 80),
    contact_phone: textField(input.contactPhone, '', 80),
    ...readPlacement(VENUE, input),
  });
  // Runs on each save but adds a section only when the venue has none, even a disabled one. The
  // venue row must be written first, because upsertVenueSection looks the venue up.
  if (!queryOne(exchange.db, 'SELECT 1 FROM venue_sections WHERE venue_id = ?', id)) {
    // With sort order 10, it lists after sections saved without a sort order, which get 0.
    upsertVenueSection(exchange, { venueId: id, name: DEFAULT_SECTION_NAME, sortOrder: 10 });
  }
  return id;
}

export function upsertVenue(exchange: ExchangeContext, input: VenueInput): VenueView {
  // A venue is never without a section, which its goods need.
  const id = inSavepoint(exchange.db, 'venue', () => saveVenue(exchange, input));
  // Read after the section is in place and outside the savepoint, so a failed save publishes no
  // event.
  const saved = venue(exchange, id);
  exchange.eventBus?.publish('venue.updated', saved);
  return saved;
}

/**
 * Returns the bare row, without the venue name and goods count that the list adds.
 */
export const venueSection = (exchange: ExchangeContext, id: unknown): VenueSectionRow =>
  requireEntry(exchange, SECTION, 'SELECT * FROM venue_sections WHERE id = ?', id);

export function listVenueSections(
  { db }: ExchangeContext,
  { venueId, enabled, limit }: Input<'venueId' | 'enabled' | 'limit'> = {},
): VenueSectionView[] {
  // Of the paging input, only the limit is passed on.
  return queryList(db, {
    select: SELECT_SECTIONS,
    filter: new Filter().equals('c.venue_id', trimmed(venueId)).flag('c.enabled', enabled),
    orderBy: 'v.sort_order, c.sort_order, c.id',
    page: cataloguePage({ limit }),
  });
}

/** A section is known by its venue and name, so a given id counts only when that name is new to the venue. */
export function upsertVenueSection(exchange: ExchangeContext, input: EntryInput<'venueId' | 'name'>): VenueSectionRow {
  const { db } = exchange;
  // Resolving the venue first means that the name is looked up under a venue known to exist.
  const venueId = venue(exchange, input.venueId).id;
  const name = textField(input.name, '', 120);
  invariant(name, 'MISSING_SECTION_NAME', '展区名称不能为空');
  const placement = readPlacement(SECTION, input);

  // Finds the section to edit by its name within the venue; the same name in another venue is a
  // different section.
  const namesake = queryOne<VenueSectionRow>(
    db,
    'SELECT * FROM venue_sections WHERE venue_id = ? AND name = ?',
    venueId,
    name,
  );
  // A namesake's id beats the given one: saving OTHER under the name of CASE edits CASE.
  const id = namesake?.id ?? readEntryId(SECTION, input.id);
  // With a new name, an id already in use is refused even within its own venue, so this function
  // cannot rename a section. Without the check, the upsert would overwrite the section that has
  // that id.
  const taken = !namesake && queryOne(db, 'SELECT 1 FROM venue_sections WHERE id = ?', id);
  invariant(!taken, 'VENUE_SECTION_CONFLICT', `展区编号 ${id} 已被其他展区使用`, 409);

  // Opens no savepoint and publishes no event of its own; when called while saving a venue or a
  // good, its write belongs to that caller's savepoint.
  saveEntry<VenueSectionRow>(exchange, SECTION, { id, venue_id: venueId, name, ...placement });
  return venueSection(exchange, id);
}
