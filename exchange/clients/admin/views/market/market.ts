/*
 * Shows one instrument's market desk and keeps it in step with the product selector. The chosen
 * code lives in store.selectedStock and the last answer in store.market; rendering compares the
 * two and draws the desk only when they agree. A new choice clears the old snapshot, draws the
 * empty desk and starts a load, and the buttons in the two books open an order form from the
 * snapshot then held.
 */
import { controlValue, setText } from '../../../shared/elements.ts';
import { delegateClicks, on, onClick } from '../../../shared/events.ts';
import { refillSelect } from '../../../shared/select.ts';
import { openRecordForm } from '../../forms/form-dialog.ts';
import { api } from '../../frame/api.ts';
import type { AdminContext, AdminView } from '../../frame/context.ts';
import { instrumentChoices } from '../../frame/records.ts';
import { redraw } from '../../frame/render.ts';
import { attempt, toast } from '../../frame/toast.ts';
import { renderDesk, renderEmptyDesk } from './desk.ts';

function renderMarketSelector({ store }: AdminContext): void {
  refillSelect('market-product', instrumentChoices(store), store.selectedStock);
}

function renderMarket({ store }: AdminContext): void {
  const { market } = store;
  if (market && market.instrument.stock_code === store.selectedStock) renderDesk(market);
  else renderEmptyDesk();
}

interface MarketLoad {
  quiet?: boolean;
  done?: string;
}

async function loadMarket(admin: AdminContext, { quiet = false, done }: MarketLoad = {}): Promise<void> {
  const { store } = admin;
  // The control's value wins, and the stored selection stands in while the control has none; with
  // neither, nothing is requested.
  const stockCode = controlValue('market-product') || store.selectedStock;
  if (!stockCode) return;
  store.selectedStock = stockCode;

  if (!quiet) setText('market-refresh', '更新中…');
  await attempt(async () => {
    const market = await api(admin, 'GET /api/admin/market/:stockCode', { params: [stockCode] });
    // The selection may change while the request is under way. An answer for the earlier code is
    // dropped here, before it can replace the snapshot of the newer one.
    if (store.selectedStock !== stockCode) return;
    store.market = market;
    redraw(admin, 'market');
    if (!quiet) toast(`${stockCode} 行情已更新`);
  }, done);
  setText('market-refresh', '更新行情');
}

/** The desk is emptied first, so that one instrument's book is never shown under another's name. */
function chooseInstrument(admin: AdminContext): void {
  admin.store.selectedStock = controlValue('market-product');
  admin.store.market = undefined;
  renderMarket(admin);
  loadMarket(admin);
}

function openBookOrder(admin: AdminContext, entrustNo: string): void {
  const { buyBook = [], sellBook = [] } = admin.store.market ?? {};
  // Both books share this handler, so both sides are searched. An order that has left the snapshot
  // gives undefined, which is passed on with the refusal text.
  const order = [...buyBook, ...sellBook].find(({ entrust_no }) => entrust_no === entrustNo);
  openRecordForm(admin, 'delist', 'selectedBookOrder', order, '盘口委托已变化，请刷新后重试');
}

export const marketView: AdminView = {
  id: 'market',
  render(admin) {
    renderMarketSelector(admin);
    renderMarket(admin);
  },
  refresh: (admin, done) => loadMarket(admin, { quiet: true, done }),
  bind(admin) {
    on('market-product', 'change', () => chooseInstrument(admin));
    onClick('market-refresh', () => loadMarket(admin));
    for (const book of ['buy-book', 'sell-book']) {
      delegateClicks(book, { 'data-book-order': (entrustNo) => openBookOrder(admin, entrustNo) });
    }
  },
};
