/*
 * Renders the profile page from shared state: identity and account number first, then three
 * figures and a menu. The menu is plain data from menuEntries, turned into buttons whose
 * data-quick value carries the entry key. Some notes contain counts or the masked bank account,
 * taken from state at drawing time, so a later change shows only after another render.
 */
import { html, type Markup } from '#runtime/markup.ts';
import { yuan } from '../../../shared/format.ts';
import { figures, mark } from '../../kit/blocks.ts';
import { page } from '../../kit/shell.ts';
import { state } from '../../state.ts';
import { identityRow } from './identity.ts';

/**
 * renderProfile unpacks these by position. All four are strings, so two swapped values still pass
 * the type check but end up in the wrong place.
 */
function menuEntries(): [entry: string, mark: string, title: string, note: string][] {
  // Alerts in another status are left out: three alerts, two of them ACTIVE, read as 2.
  const alerts = state.priceAlerts.filter((alert) => alert.status === 'ACTIVE').length;
  return [
    ['TEAM', '组', '我的团队', '查看网体、经营分析、风险任务与分账方案'],
    ['MESSAGES', '信', '消息中心', '成交回报、申请进度与系统公告'],
    ['WATCHLIST', '星', '自选与提醒', `${state.watchlist.length} 件自选 · ${alerts} 条有效提醒`],
    ['RESERVATIONS', '约', '我的预约', '线上预拍、线下到场与取消记录'],
    ['PICKUP', '提', '提货与物流', '实物交割、提货申请与配送轨迹'],
    ['FUNDS', '资', '资金与银行', state.profile.bank_account_masked || '北京银行本地测试通道'],
    ['STATEMENTS', '结', '对账中心', '当日资产快照与正式客户日结单'],
    ['RECORDS', '录', '交易记录', '委托、成交与原子批次统一时间线'],
    ['SAFETY', '盾', '交易安全中心', '权限状态、冻结覆盖与风控拒绝记录'],
    ['SETTINGS', '设', '账户资料与显示', '实名资料、收货地址与字体大小'],
  ];
}

/**
 * identityRow gets the badge as its aside and no further details, so its small line holds just the
 * mobile number or the fallback text.
 */
function identity(): Markup {
  return html`
    <section class="hero profile-hero">
      ${identityRow(html`<span class="market-pill">✓ 已实名</span>`)}
      <footer class="card-footer">
        <small>资金账号</small><strong>${state.account}</strong>
        <button class="small-button" data-copy-account>复制</button>
      </footer>
    </section>`;
}

export function renderProfile(): Markup {
  const assets = [
    { label: '总资产', value: yuan(state.funds.total_asset) },
    { label: '可用资金', value: yuan(state.funds.available_balance) },
    { label: '未读消息', value: `${state.unread} 条` },
  ];
  // The second element is called character here because mark is the imported function that draws
  // it.
  const menu = menuEntries().map(
    ([entry, character, title, note]) => html`
      <button class="list-row" data-quick="${entry}">
        ${mark(character)}<div><strong>${title}</strong><small>${note}</small></div><span class="muted">›</span>
      </button>`,
  );
  return page(
    identity(),
    html`
      ${figures(assets, 'card')}
      <nav class="card row-list profile-menu">${menu}</nav>
      <p class="empty-line">拍卖交易系统移动端 v1.25.0<br>账户、交易与团队经营统一进入本地可审计数据链路。</p>`,
  );
}
