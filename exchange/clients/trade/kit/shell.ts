import { html, type Markup } from '#runtime/markup.ts';
import { state, type ViewName } from '../state.ts';
import { ICONS, type IconName } from './icons.ts';
import { marketStatus } from './live-status.ts';

const DEFAULT_RISK_TIP = '拍品交易存在市场波动风险，请在了解拍品状况、交易规则及费用后谨慎决策。';
const MOST_UNREAD_SHOWN = 99;

const NAVIGATION: [view: ViewName, label: string, icon: IconName][] = [
  ['home', '首页', 'home'],
  ['market', '行情', 'market'],
  ['trade', '交易', 'trade'],
  ['asset', '资产', 'asset'],
  ['profile', '我的', 'user'],
];

export const badge = (count: number) => count > 0 && html`<em class="badge">${count}</em>`;

/** The header of a main view. */
export function topbar(title = '拍卖交易'): Markup {
  return html`
    <header class="topbar">
      <div class="brand">
        <span class="brand-seal small">拍</span>
        <div><strong>${title}</strong><small>${marketStatus()}</small></div>
      </div>
      <button class="round-button" data-quick="MESSAGES" aria-label="消息">
        ${ICONS.bell}${badge(Math.min(state.unread, MOST_UNREAD_SHOWN))}
      </button>
    </header>`;
}

/** The header of a page that was entered from another. */
function backbar(title: string): Markup {
  return html`
    <header class="topbar page-titlebar">
      <button class="round-button" data-back aria-label="返回">${ICONS.back}</button>
      <h1>${title}</h1>
      <button class="round-button" data-refresh aria-label="刷新">${ICONS.refresh}</button>
    </header>`;
}

function bottomNav(marked: ViewName): Markup {
  const active = marked === 'detail' ? 'market' : marked;
  const entries = NAVIGATION.map(
    ([view, label, icon]) => html`
      <button class="nav-item ${view === active && 'active'}" data-nav="${view}">
        ${ICONS[icon]}<span>${label}</span>
      </button>`,
  );
  return html`<nav class="bottom-nav" aria-label="主导航">${entries}</nav>`;
}

export function riskTip(text = DEFAULT_RISK_TIP): Markup {
  return html`<div class="risk-tip">${ICONS.info}<span>${text}</span></div>`;
}

/** A whole view: its header, its content, and the navigation with one entry marked. */
export function page(header: Markup, content: Markup, marked: ViewName = state.view): Markup {
  return html`<main class="page ${state.view}-page">${header}${content}</main>${bottomNav(marked)}`;
}

/** A page with a back control; unless told otherwise, the navigation marks the view that it was entered from. */
export function servicePage(title: string, content: Markup, marked: ViewName = state.returnView): Markup {
  return page(backbar(title), content, marked);
}
