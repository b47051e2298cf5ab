/*
 * Starts the client: it checks the shared sign-in, binds the trading account, loads the core data,
 * shows the first view and then connects the market stream. The steps run strictly in that order,
 * because the data requests need the bound account and the view needs the loaded state. A failure
 * either reloads the page at a changed address, for a missing route and a limited number of times,
 * or draws a screen with the reason and a retry button. The retry count is kept in session
 * storage, since it has to survive the reload.
 */
import { html } from '#runtime/markup.ts';
import {
  accountSessionStorage,
  appFetch,
  keepStored,
  RIGHTS_PAGE,
  readSharedAccount,
  signInAddress,
} from '../../shared/account.ts';
import { drawAnew } from '../../shared/elements.ts';
import { onClick } from '../../shared/events.ts';
import { asNumber } from '../../shared/numbers.ts';
import { messageOf } from '../../shared/toast.ts';
import { failedWith } from '../api.ts';
import { loadCore } from '../data/core.ts';
import { state } from '../state.ts';
import { connectMarketStream } from './live-refresh.ts';
import { showRoute } from './navigation.ts';
import { parseInitialRoute } from './route.ts';

const RETRIES_KEY = 'ixu:exchange-boot-retries';
/**
 * Stored counts 0 and 1 allow another attempt; at 2 the failure screen is shown.
 */
const MOST_RETRIES = 2;
const RETRY_DELAY_MS = 700;

interface AccountBinding {
  userId?: string;
  accountId?: string;
  businessAvailable?: boolean;
}

/**
 * Told apart by its class in `showFailure`, which then offers the sign-in link instead of the
 * rights page.
 */
class SignInNeeded extends Error {}

async function bindTradingAccount(): Promise<void> {
  const { authenticated, user } = await readSharedAccount();
  if (!authenticated || !user) throw new SignInNeeded('请先在账户中心登录；交易账户与权限需单独绑定');

  const response = await appFetch('/api/apps/exchange/account-binding');
  if (!response.ok) throw new Error('平台账户已登录，交易服务及交易账户绑定尚未接通');
  const { userId, accountId, businessAvailable }: AccountBinding = await response.json();
  // The binding comes from a second request, so the member may have changed since the first.
  // Stopping here keeps another member's account out of the state.
  if (userId !== user.id) throw new Error('账户已切换，请重新连接');
  if (!accountId) throw new Error('已登录，但尚未绑定交易账户。请由管理员配置；登录不会自动开户。');

  state.account = accountId;
  // Only an explicit false stops the start; an answer without the field goes on.
  if (businessAvailable === false) {
    throw new Error(`交易账户 ${accountId} 已绑定；资金和订单服务尚未启用。可打开“账户与交易权限”查看授权。`);
  }
}

function showBootScreen(seal: string, title: string, text: string, controls = html``): void {
  const screen = html`
    <div class="boot-screen">
      <div class="brand-seal">${seal}</div>
      <h1>${title}</h1>
      <p>${text}</p>
      ${controls}
    </div>`;
  drawAnew('app', screen);
}

function retryAtFreshAddress(): void {
  showBootScreen('↻', '正在重新连接交易服务', '正在刷新服务地址，请稍候…');
  setTimeout(() => {
    const query = new URLSearchParams(location.search);
    // `set` replaces an earlier `recover` value, so the query does not grow with each attempt, and
    // `replace` adds no history entry for it.
    query.set('recover', String(Date.now()));
    location.replace(`${location.origin}${location.pathname}?${query}${location.hash}`);
  }, RETRY_DELAY_MS);
}

function showFailure(error: unknown): void {
  const [title, address, label] =
    error instanceof SignInNeeded
      ? ['请先登录 IXU', signInAddress(), '登录并返回交易']
      : ['暂时无法连接交易服务', RIGHTS_PAGE, '查看账户与交易权限'];
  const controls = html`
    <a class="primary-button" data-login-entry href="${address}">${label}</a>
    <button id="boot-retry" class="primary-button">重新尝试</button>`;
  showBootScreen('×', title, messageOf(error), controls);
  onClick('boot-retry', () => location.reload());
}

/** Binds the member's trading account and shows the first view. Every failure ends in a screen of its own. */
export async function init(): Promise<void> {
  parseInitialRoute();
  try {
    await bindTradingAccount();
    await loadCore();
    await showRoute();
    connectMarketStream();
  } catch (error) {
    const retries = asNumber(accountSessionStorage.getItem(RETRIES_KEY));
    // Without its count, the retrying would never end.
    const mayRetry = failedWith(error, 'HTTP_404') && retries < MOST_RETRIES;
    // The early return skips the reset below, which would otherwise wipe the count that was just
    // stored.
    if (mayRetry && keepStored(accountSessionStorage, RETRIES_KEY, String(retries + 1))) return retryAtFreshAddress();
    showFailure(error);
  }
  // Reached after a successful start and after a failure screen, so the next load does not inherit
  // used-up retries.
  keepStored(accountSessionStorage, RETRIES_KEY, '');
}
