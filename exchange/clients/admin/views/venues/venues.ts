/*
 * Draws the admin page for venues and opens the forms that edit their records. One snapshot in the
 * store, venueCenter, feeds the metric cards and the three tables of venues, sessions and goods,
 * and renderVenues redraws them all together. Each edit button carries a record's id in a data
 * attribute. The click handlers set in bind pass that id to an opener, which looks the record up
 * in the store again and hands it to the record form.
 */
import { html } from '#runtime/markup.ts';
import { controlValue, setTexts } from '../../../shared/elements.ts';
import { delegateClicks } from '../../../shared/events.ts';
import { filterRows } from '../../../shared/filters.ts';
import { number } from '../../../shared/format.ts';
import { drawMetrics, pill, rowButton, twoLines } from '../../../shared/pieces.ts';
import { type Columns, drawTable } from '../../../shared/table.ts';
import { openRecordForm } from '../../forms/form-dialog.ts';
import type { AdminContext, AdminView } from '../../frame/context.ts';
import { money } from '../../frame/format.ts';
import { bindFilters } from '../../frame/render.ts';
import type { VenueCenter, VenueRow } from '../../frame/store.ts';

/**
 * The attribute on the edit button has to match the key that bind registers for this table, or a
 * click finds no handler. The same holds for the two column sets below.
 */
const VENUE_COLUMNS: Columns<VenueRow<'venues'>> = {
  '场馆 / 地址': (venue) => twoLines(venue.name, venue.address || venue.id),
  // `||` treats an empty phone number like a missing one, so both show the fallback text.
  营业时间: (venue) => twoLines(venue.business_hours, venue.contact_phone || '未配置联系电话'),
  展览: (venue) => `${number(venue.hall_count)} 个`,
  展品: (venue) => `${number(venue.goods_count)} 件`,
  有效预约: (venue) => `${number(venue.active_appointment_count)} 人`,
  状态: (venue) => (venue.enabled ? pill('运营中', 'success') : pill('已停用', 'done')),
  操作: (venue) => rowButton('编辑场馆', { 'data-edit-venue': venue.id }),
};

/**
 * Exhibitions have no table on this page, so a session's row carries two buttons: one with hall_id
 * for the exhibition and one with the session's own id.
 */
const SESSION_COLUMNS: Columns<VenueRow<'sessions'>> = {
  '场馆 / 展览': (session) => twoLines(session.venue_name, session.hall_name),
  场次: (session) => twoLines(session.name, session.id),
  开放时间: (session) => `${session.start_time_str}–${session.end_time_str}`,
  容量: (session) => `${number(session.capacity)} 人`,
  '预约 / 核销': (session) => `${number(session.reserved_count)} / ${number(session.checked_in_count)}`,
  剩余名额: (session) => html`<strong>${number(session.remaining_capacity)}</strong>`,
  状态: (session) => (session.enabled ? pill('开放', 'success') : pill('停用', 'done')),
  操作: (session) => [
    rowButton('编辑展览', { 'data-edit-hall': session.hall_id }),
    rowButton('编辑场次', { 'data-edit-venue-session': session.id }),
  ],
};

const GOOD_COLUMNS: Columns<VenueRow<'goods'>> = {
  '场馆 / 展区': (good) => twoLines(good.venue_name, good.section_name),
  拍品: (good) => twoLines(good.stock_name, good.stock_code),
  '展览 / 场次': (good) => twoLines(good.hall_name || '未绑定展览', good.session_id || '全场展示'),
  展签价格: (good) => money(good.apply_price),
  展位: (good) => good.booth_no || '—',
  状态: (good) => (good.enabled ? pill('展示中', 'success') : pill('已下架', 'done')),
  操作: (good) => rowButton('编辑展品', { 'data-edit-venue-good': good.id }),
};

/**
 * The cards use the summary that comes with the data, not the filtered rows, so they stay the same
 * while someone searches.
 */
function renderMetrics({ summary }: VenueCenter): void {
  const { active_venue_count, venue_count, session_count, hall_count, goods_count } = summary;
  const checkedIn = `已核销 ${number(summary.checked_in_count)} 人`;
  drawMetrics('venue-metric-grid', [
    { label: '运营场馆', value: number(active_venue_count), note: `共 ${number(venue_count)} 个场馆`, icon: '馆' },
    { label: '开放场次', value: number(session_count), note: `${number(hall_count)} 个展览`, icon: '场' },
    { label: '展区拍品', value: number(goods_count), note: '与 H5 展厅实时同步', icon: '展' },
    { label: '待到场预约', value: number(summary.reserved_count), note: checkedIn, icon: '约' },
  ]);
}

function renderVenues({ store: { venueCenter } }: AdminContext): void {
  // Lets a search for an exhibition's name find the venue that holds it. The halls are scanned
  // once for each venue.
  const hallNames = (venueId: string) =>
    venueCenter.halls.filter((hall) => hall.venue_id === venueId).map((hall) => hall.name);
  const venues = filterRows(venueCenter.venues, {
    search: ['venue-search', (venue) => [venue.id, venue.name, venue.address, ...hallNames(venue.id)]],
    selects: { 'venue-status': (venue) => (venue.enabled ? '1' : '0') },
  });

  // Sessions and goods follow the listed venues only while a keyword is typed.
  const listsAll = controlValue('venue-search').trim() === '';
  // With a keyword, a session or good stays only if its venue is in the filtered list, so the
  // status filter then narrows it too. With no keyword, the status filter changes the venue table
  // alone: choosing disabled venues still lists the sessions of enabled ones.
  const isListed = ({ venue_id }: { venue_id: string }) => listsAll || venues.some(({ id }) => id === venue_id);
  const sessions = venueCenter.sessions.filter(isListed);
  const goods = venueCenter.goods.filter(isListed);

  renderMetrics(venueCenter);
  // These counts are of the rows shown below them, unlike the cards, which give totals from the
  // summary.
  setTexts({
    'venue-count': `${venues.length} 个场馆`,
    'venue-session-count': `${sessions.length} 个场次`,
    'venue-good-count': `${goods.length} 件展品`,
  });
  drawTable('venue-table', { columns: VENUE_COLUMNS, rows: venues, empty: '没有匹配的场馆' });
  drawTable('venue-session-table', { columns: SESSION_COLUMNS, rows: sessions, empty: '尚未配置开放场次' });
  drawTable('venue-good-table', { columns: GOOD_COLUMNS, rows: goods, empty: '尚未配置展区拍品' });
}

/**
 * Gives undefined when no row has the id, which the openers pass on together with a message for
 * that case.
 */
const withId = <Row extends { id: string }>(rows: Row[], id: string) => rows.find((row) => row.id === id);

/**
 * The row is looked up at the time of the click, because the store may have changed since the
 * table was drawn. The message tells the user that the data has changed and needs a refresh.
 */
function openVenue(admin: AdminContext, id: string): void {
  const venue = withId(admin.store.venueCenter.venues, id);
  openRecordForm(admin, 'venue', 'selectedVenue', venue, '场馆数据已变化，请刷新后重试');
}

/**
 * The id comes from a button in the session table, but it is a hall's id and must be looked up
 * among the halls.
 */
function openExhibitionHall(admin: AdminContext, id: string): void {
  const hall = withId(admin.store.venueCenter.halls, id);
  openRecordForm(admin, 'exhibitionHall', 'selectedHall', hall, '展览数据已变化，请刷新后重试');
}

function openVenueSession(admin: AdminContext, id: string): void {
  const session = withId(admin.store.venueCenter.sessions, id);
  openRecordForm(admin, 'venueSession', 'selectedVenueSession', session, '场次数据已变化，请刷新后重试');
}

function openVenueGood(admin: AdminContext, id: string): void {
  const good = withId(admin.store.venueCenter.goods, id);
  openRecordForm(admin, 'venueGood', 'selectedVenueGood', good, '展品配置已变化，请刷新后重试');
}

export const venuesView: AdminView = {
  id: 'venues',
  render: renderVenues,
  // The click handlers are tied to the tables and not to single buttons, so they go on working
  // after renderVenues replaces the rows. The two filter ids must be the same ones that
  // renderVenues reads.
  bind(admin) {
    bindFilters(admin, ['venue-search', 'venue-status'], renderVenues);
    delegateClicks('venue-table', { 'data-edit-venue': (id) => openVenue(admin, id) });
    delegateClicks('venue-session-table', {
      'data-edit-hall': (id) => openExhibitionHall(admin, id),
      'data-edit-venue-session': (id) => openVenueSession(admin, id),
    });
    delegateClicks('venue-good-table', { 'data-edit-venue-good': (id) => openVenueGood(admin, id) });
  },
};
