/*
 * Saves and lists goods, each an instrument shown in a section of a venue and optionally tied to a
 * session. A save resolves the venue first, then the instrument, section, session, price and
 * placement, and after that settles which row to write. This work runs in one savepoint, because
 * choosing a section can itself write a row. The saved good is then read back through the joined
 * SELECT that the list also uses, and published as an event.
 */
import { instrument } from '../accounts/instruments.ts';
import { Filter } from '../db/filter.ts';
import { queryList, queryOne } from '../db/query.ts';
import type { VenueGoodRow } from '../db/schema/venues.ts';
import { inSavepoint } from '../db/transaction.ts';
import type { ExchangeContext, Input } from '../domain/context.ts';
import { invariant } from '../domain/errors.ts';
import { isBlank, textField, textOf, trimmed } from '../domain/input.ts';
import { toMinorUnits } from '../domain/money.ts';
import type { PageInput } from '../domain/paging.ts';
import { STOCK_PICTURES } from '../domain/pictures.ts';
import {
  cataloguePage,
  DEFAULT_SECTION_NAME,
  type EntryInput,
  type EntryKind,
  readEntryId,
  readPlacement,
  requireEntry,
  saveEntry,
} from './catalogue.ts';
import { venueSession } from './sessions.ts';
import { upsertVenueSection, venue, venueSection } from './venues.ts';

interface VenueGoodView extends VenueGoodRow {
  stock_name: string;
  last_price: number;
  section_name: string;
  /**
   * Null when the good has no session, since the hall is reached through the session.
   */
  hall_name: string | null;
  venue_name: string;
}

type VenueGoodInput = EntryInput<
  'venueId' | 'sectionId' | 'sectionName' | 'sessionId' | 'stockCode' | 'applyPrice' | 'picUrl' | 'boothNo'
>;

type VenueGoodsQuery = PageInput & Input<'venueId' | 'sectionId' | 'sessionId' | 'query' | 'enabled' | 'order'>;

/** An instrument is shown at most once in a section. */
type Slot = Pick<VenueGoodRow, 'venue_id' | 'section_id' | 'stock_code'>;

const GOOD: EntryKind = {
  table: 'venue_goods',
  label: '展品',
  idPrefix: 'VGOOD',
  notFoundCode: 'VENUE_GOOD_NOT_FOUND',
  invalidSortCode: 'INVALID_VENUE_GOOD_SORT',
};

/**
 * Session and hall are left joins because session_id may be null; inner joins would drop goods
 * without a session from lists and from the read after a save.
 */
const SELECT_GOODS = `
  SELECT g.*, i.otc_name AS stock_name, i.last_price, c.name AS section_name, h.name AS hall_name, v.name AS venue_name
  FROM venue_goods g
  JOIN instruments i ON i.stock_code = g.stock_code
  JOIN venue_sections c ON c.id = g.section_id
  JOIN venues v ON v.id = g.venue_id
  LEFT JOIN venue_sessions s ON s.id = g.session_id
  LEFT JOIN exhibition_halls h ON h.id = s.hall_id`;

export const venueGood = (exchange: ExchangeContext, id: unknown): VenueGoodView =>
  requireEntry(exchange, GOOD, `${SELECT_GOODS} WHERE g.id = ?`, id);

/**
 * The caller's text picks one of three fixed fragments and never enters the SQL itself. 'price
 * DESC' gives the highest price first, 'asc' the lowest, and other text falls back to the order of
 * venues and sections.
 */
function leadingOrder(requested: unknown): string {
  const order = textOf(requested).toLowerCase();
  if (order.includes('desc')) return 'g.apply_price DESC';
  if (order.includes('asc')) return 'g.apply_price';
  return 'v.sort_order, c.sort_order';
}

export function listVenueGoods({ db }: ExchangeContext, input: VenueGoodsQuery = {}): VenueGoodView[] {
  return queryList(db, {
    select: SELECT_GOODS,
    filter: new Filter()
      .equals('g.venue_id', trimmed(input.venueId))
      .equals('g.section_id', trimmed(input.sectionId))
      .equals('g.session_id', trimmed(input.sessionId))
      .search(['g.stock_code', 'i.otc_name', 'g.booth_no'], input.query)
      .flag('g.enabled', input.enabled),
    orderBy: `${leadingOrder(input.order)}, g.sort_order, g.id`,
    page: cataloguePage(input),
  });
}

/** The id of the section asked for; one that is asked for by name is created, or enabled again. */
function chooseSection(exchange: ExchangeContext, venueId: string, input: VenueGoodInput): string {
  // The default name applies only when sectionName is undefined; an empty string goes on to
  // upsertVenueSection, which refuses it. A sectionId takes precedence over a name.
  const { sectionId, sectionName = DEFAULT_SECTION_NAME } = input;
  if (!sectionId) return upsertVenueSection(exchange, { venueId, name: sectionName }).id;
  // An id must name an existing section, and one of this venue, or the good's venue_id and
  // section_id would disagree.
  const section = venueSection(exchange, sectionId);
  invariant(section.venue_id === venueId, 'VENUE_SECTION_MISMATCH', '展区不属于所选场馆');
  return section.id;
}

function chooseSession(exchange: ExchangeContext, venueId: string, { sessionId }: VenueGoodInput): string | null {
  if (!sessionId) return null;
  const session = venueSession(exchange, sessionId);
  invariant(session.venue_id === venueId, 'VENUE_SESSION_MISMATCH', '场次不属于所选场馆');
  return session.id;
}

/** A new good in an occupied slot edits the occupant; an existing good cannot be moved onto another. */
function idToSave({ db }: ExchangeContext, id: string, slot: Slot): string {
  // Looks for the good that already shows this instrument in the section, whatever its id.
  const occupant = queryOne<{ id: string }>(
    db,
    'SELECT id FROM venue_goods WHERE venue_id = ? AND section_id = ? AND stock_code = ?',
    slot.venue_id,
    slot.section_id,
    slot.stock_code,
  );
  // A free slot keeps the id, so an existing good may move into it; a slot held by the same id is
  // a plain edit.
  if (!occupant || occupant.id === id) return id;
  // If G1 holds the slot, saving an unknown G2 there returns G1 and drops the id G2, while an
  // existing G3 is refused with 409, as it would otherwise become a second good in the slot.
  const exists = queryOne(db, 'SELECT 1 FROM venue_goods WHERE id = ?', id);
  invariant(!exists, 'VENUE_GOOD_CONFLICT', `所选展区已有拍品 ${slot.stock_code} 的展品`, 409);
  return occupant.id;
}

function saveGood(exchange: ExchangeContext, input: VenueGoodInput): string {
  const venueId = venue(exchange, input.venueId).id;
  // A disabled instrument is accepted. The slot below uses the stock_code of the instrument found,
  // not the caller's text, so that different spellings of a code reach the same slot.
  const shown = instrument(exchange, trimmed(input.stockCode), { requireEnabled: false });
  const slot = { venue_id: venueId, section_id: chooseSection(exchange, venueId, input), stock_code: shown.stock_code };
  const sessionId = chooseSession(exchange, venueId, input);
  // A blank price takes the instrument's last price, already in minor units; '120' becomes 12000.
  // The check below covers both sources, so a last price of 0 is refused as well.
  const price = isBlank(input.applyPrice) ? shown.last_price : toMinorUnits(input.applyPrice, 'applyPrice');
  invariant(price > 0, 'INVALID_VENUE_GOOD_PRICE', '展品价格必须大于 0');
  const placement = readPlacement(GOOD, input);

  // Needs the final section id, so it comes after chooseSection. With no id given, a fresh one is
  // made, which gives way to the occupant's id if the slot is taken.
  const id = idToSave(exchange, readEntryId(GOOD, input.id), slot);
  saveEntry<VenueGoodRow>(exchange, GOOD, {
    id,
    ...slot,
    session_id: sessionId,
    apply_price: price,
    pic_url: textField(input.picUrl, STOCK_PICTURES.goods, 1000),
    booth_no: textField(input.boothNo, '', 80),
    ...placement,
  });
  return id;
}

export function upsertVenueGood(exchange: ExchangeContext, input: VenueGoodInput): VenueGoodView {
  // A refused good must not leave behind the section that was saved for it.
  const id = inSavepoint(exchange.db, 'venue_good', () => saveGood(exchange, input));
  // Read back to return the joined names along with the row. The event goes out after the
  // savepoint, so a refused good publishes nothing.
  const saved = venueGood(exchange, id);
  exchange.eventBus?.publish('venue.good_updated', saved);
  return saved;
}
