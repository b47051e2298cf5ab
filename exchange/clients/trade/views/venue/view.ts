/*
 * Draws the page of an offline venue as markup from the shared state: the venue itself, its halls,
 * the sessions of the chosen hall and the goods on show. renderVenue reads the session list once
 * and uses it twice, for the session cards and to narrow the goods. The chosen hall and section
 * come from the state, and the buttons carry ids in data attributes for whoever handles the
 * clicks. Missing details are bridged by placeholder texts, so the page can be drawn before they
 * are there.
 */
import { html, type Markup } from '#runtime/markup.ts';
import { yuan } from '../../../shared/format.ts';
import type { HallSession, VenueDetail, VenueGood } from '../../answers.ts';
import {
  type Choice,
  cardsOr,
  chips,
  emptyState,
  mark,
  progressBar,
  sectionHeading,
  statusChip,
} from '../../kit/blocks.ts';
import { artifactCover } from '../../kit/covers.ts';
import { openingHours } from '../../kit/dates.ts';
import { riskTip, servicePage } from '../../kit/shell.ts';
import { state } from '../../state.ts';

/**
 * Keyed by what sessionState returns; `label` and `tone` feed the status chip, `action` is the
 * text on the button.
 */
const SESSION_STATES = {
  reserved: { label: '已预约', tone: 'approved', action: '本账户已预约' },
  full: { label: '名额已满', tone: 'muted', action: '预约已满' },
  open: { label: '可预约', tone: 'active', action: '预约到场' },
};

/**
 * The account's own booking wins over a full session: with 0 places left and a booking, the answer
 * is 'reserved'. openVenueAppointment tests in the same order, so card and sheet agree.
 */
function sessionState(session: HallSession): keyof typeof SESSION_STATES {
  if (session.reserved) return 'reserved';
  return session.remaining_capacity < 1 ? 'full' : 'open';
}

/**
 * Any field may be missing. The fallbacks use `||`, so an empty text is replaced as well as an
 * absent one.
 */
function heroAndContact({ name, introduction, business_hours, address, contact_phone }: Partial<VenueDetail>): Markup {
  return html`
    <section class="hero venue-hero">
      <small>OFFLINE PREVIEW · 开放中</small>
      <h2>${name || '展厅详情'}</h2>
      <p>${introduction || '线下拍品预展与鉴赏空间'}</p>
      <footer class="card-footer"><small>开放时间</small><strong>${business_hours || '待定'}</strong></footer>
    </section>
    <section class="card venue-contact">
      <div class="list-row">${mark('⌖')}<div><small>展厅地址</small><strong>${address || '地址待补充'}</strong></div></div>
      <a class="list-row" href="tel:${contact_phone}">
        ${mark('☎')}<div><small>预约咨询</small><strong>${contact_phone || '待补充'}</strong></div>
      </a>
    </section>`;
}

/**
 * The highlighted button follows `selectedHallId`, whereas the card below describes `hallDetail`;
 * the two are separate fields and have to be kept in step by whoever changes the hall. Without a
 * hall list the strip is empty and the count reads 0.
 */
function halls(): Markup {
  const { name, description } = state.hallDetail;
  const choices = (state.venueDetail.hall_list ?? []).map(
    (hall) => html`
      <button class="hall-chip ${hall.id === state.selectedHallId && 'active'}" data-hall="${hall.id}">
        <strong>${hall.name}</strong>
        <small>${hall.session_count} 个场次 · ${hall.active_appointment_count} 个预约</small>
      </button>`,
  );
  return html`
    ${sectionHeading('开放展览', '选择展览查看场次与预约容量', html`<b>${choices.length} 个</b>`)}
    <div class="scroller">${choices}</div>
    <section class="card stack">
      <small>当前展览</small>
      <h3>${name || '请选择展览'}</h3>
      <p class="muted">${description || '选择上方展览查看开放场次'}</p>
    </section>`;
}

/**
 * The bar shows the places taken, not those left: with a capacity of 40 and 10 remaining it stands
 * at (40 - 10) / 40 * 100 = 75. A capacity of 0 gives 0 and avoids the division. The button works
 * only in the 'open' state, and its id is the one that openVenueAppointment looks up.
 */
function sessionCard(session: HallSession): Markup {
  const { capacity, remaining_capacity: remaining, reserved } = session;
  const status = sessionState(session);
  return html`
    <article class="card session-card ${reserved && 'reserved'}">
      <header class="list-row">
        ${statusChip(SESSION_STATES[status])}
        <div><strong>${session.name}</strong></div>
        ${reserved ? mark('✓', 'done') : mark(String(remaining))}
      </header>
      <div class="split"><span>${openingHours(session)}</span><small>余 ${remaining} / ${capacity} 人</small></div>
      ${progressBar(capacity ? ((capacity - remaining) / capacity) * 100 : 0)}
      <button class="primary-button green" data-venue-appointment="${session.id}" ${status !== 'open' && 'disabled'}>
        ${SESSION_STATES[status].action}
      </button>
    </article>`;
}

/**
 * The button carries the stock code, not an id of the exhibit, so it leads to the stock as such.
 */
function goodCard(good: VenueGood): Markup {
  return html`
    <button class="card list-row venue-good" data-stock="${good.stock_code}">
      ${artifactCover(good)}
      <div>
        <strong>${good.stock_name}</strong>
        <small>${good.booth_no || '展位待定'} · ${good.stock_code}</small>
        <b class="rise">参考 ${yuan(good.apply_price)}</b>
      </div>
    </button>`;
}

/** A hall shows the goods of its sessions; one without sessions shows all that the venue has. */
function goods(sessions: readonly HallSession[]): Markup {
  const chosen = state.selectedVenueSection;
  // As soon as the hall has one session, a good whose `session_info_id` matches none of them drops
  // out.
  const inHall = state.venueGoods.filter(
    (good) => sessions.length === 0 || sessions.some(({ id }) => id === good.session_info_id),
  );
  // Sections are offered only if they have a good in this hall. They are derived from `inHall`,
  // before the section filter, so that choosing one does not make the other chips disappear.
  const sections = state.venueSections
    .filter(({ id }) => inHall.some((good) => good.section_id === id))
    .map(({ id, name }): Choice => [id, name]);
  // 'ALL' is the value of the first chip and switches the section filter off. A section chosen
  // earlier that has no goods in this hall leaves no cards, and the empty state shows instead.
  const cards = inHall.filter((good) => chosen === 'ALL' || good.section_id === chosen).map(goodCard);
  return html`
    ${sectionHeading('展区拍品', '当前展览关联的线下展品', html`<b>${cards.length} 件</b>`)}
    ${chips('data-venue-section', [['ALL', '全部'], ...sections], chosen)}
    ${cardsOr(cards, emptyState('展', '当前筛选暂无展品', '切换展区查看其他拍品'))}`;
}

/**
 * With no session list, the page shows the empty state for sessions, and goods then lists
 * everything the venue has.
 */
export function renderVenue(): Markup {
  const sessions = state.hallDetail.session_list ?? [];
  const content = html`
    ${heroAndContact(state.venueDetail)}
    ${halls()}
    ${sectionHeading('开放场次', '预约只占到场容量，不影响线上份额')}
    ${cardsOr(sessions.map(sessionCard), emptyState('场', '暂无开放场次', '请稍后关注运营发布'))}
    ${goods(sessions)}
    ${riskTip('到场预约为本地场次容量登记，不代表拍品锁定、竞拍资格或成交承诺。')}`;
  return servicePage('线下展厅', content, 'home');
}
