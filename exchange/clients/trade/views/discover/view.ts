/*
 * Renders the discovery page, which shows either auction activities or venues from the shared
 * state. The hero and the counts appear on both tabs, while the list below follows
 * state.discoveryTab and has a separate placeholder for each kind when it is empty.
 */
import { html, type Markup } from '#runtime/markup.ts';
import { sumOf } from '../../../shared/numbers.ts';
import type { Venue } from '../../answers.ts';
import { type Choice, cardsOr, emptyState, figures, tabs } from '../../kit/blocks.ts';
import { auctionCard, isRunning } from '../../kit/covers.ts';
import { firstCharacter } from '../../kit/format.ts';
import { riskTip, servicePage } from '../../kit/shell.ts';
import { state } from '../../state.ts';

const TABS: Choice[] = [
  ['AUCTIONS', '线上专场'],
  ['VENUES', '线下展厅'],
];

/**
 * Built once when the module loads, which works because it reads no state.
 */
const HERO = html`
  <section class="hero discover-hero">
    <div>
      <small>DISCOVER · LOCAL AUCTION</small>
      <h2>线上预拍<br>线下鉴赏</h2>
      <p>活动份额与展厅容量分别管理，预约状态实时可查。</p>
    </div>
    <div class="auction-art"><b>拍</b><small>AUCTION<br>PREVIEW</small></div>
  </section>`;

function overview(): Markup {
  // The first figure counts running activities only, the second counts all loaded venues. Exhibits
  // are added up over the venues: two venues with 12 and 8 goods show 20.
  const items = [
    { label: '进行中专场', value: state.activities.filter(isRunning).length },
    { label: '开放展厅', value: state.venues.length },
    { label: '线下展品', value: sumOf(state.venues, (venue) => venue.goods_count) },
  ];
  return figures(items, 'card overview');
}

function venueCard(venue: Venue): Markup {
  return html`
    <button class="auction-card compact venue-card" data-venue="${venue.id}">
      <div class="auction-art"><small>线下预展</small><b>${firstCharacter(venue.name || '馆')}</b></div>
      <div class="auction-main">
        <header class="split">
          <span class="status-chip done">开放中</span><small>${venue.business_hours || '开放时间待定'}</small>
        </header>
        <h3>${venue.name}</h3>
        <p>${venue.address || '地址待补充'}</p>
        <footer class="split">
          <span>${venue.hall_count} 个展览</span><span>${venue.goods_count} 件展品</span><strong>查看场次 ›</strong>
        </footer>
      </div>
    </button>`;
}

function renderAuctionDiscovery(): Markup {
  // The arrow function drops the index that map passes along, which would otherwise land in
  // auctionCard's second parameter. venueCard has one parameter, so it can go to map directly.
  const cards = state.activities.map((activity) => auctionCard(activity));
  return cardsOr(cards, emptyState('拍', '暂无拍卖专场', '运营发布后将在这里展示'));
}

function renderVenueDiscovery(): Markup {
  return cardsOr(state.venues.map(venueCard), emptyState('馆', '暂无开放展厅', '线下展览发布后将在这里展示'));
}

/**
 * A tab value other than VENUES leads to the auctions, so that list is the fallback.
 */
export function renderDiscover(): Markup {
  const content = html`
    ${HERO}
    ${overview()}
    ${tabs('data-discovery-tab', TABS, state.discoveryTab)}
    ${state.discoveryTab === 'VENUES' ? renderVenueDiscovery() : renderAuctionDiscovery()}
    ${riskTip('预拍是活动份额预约，不会冻结交易资金或形成持仓；到场预约仅占用线下场次容量。')}`;
  return servicePage('拍卖与展厅', content, 'home');
}
