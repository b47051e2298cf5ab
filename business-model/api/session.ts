/** Who is signed in, and how. One per script run: it outlives the screens. The token is never stored. */
export const session = {
  activeUserId: '',
  /** Set only in the platform mode. */
  activeAccountId: '',
  /** Any value but "platform" and "oidc" behaves as "development". */
  activeAuthenticationMode: 'development',
  bearerAccessToken: undefined as string | undefined,
  platformWatching: false,
  platformInvalid: false,
};

export const sessionAccessors = {
  activeUserId: () => session.activeUserId,
  /** Business rights follow the server's account binding, so the only user that can be chosen is the present one. */
  setActiveUserId(userId: string): void {
    if (userId !== session.activeUserId) throw new Error('不能在界面切换为其他用户；业务权限由服务端账户绑定决定');
  },
  bearerAccessToken: () => session.bearerAccessToken,
  setBearerAccessToken(token?: string): void {
    session.bearerAccessToken = token || undefined;
  },
};

/** Takes the page away for good once the platform account has changed. */
export function invalidatePlatformPage(): void {
  if (session.platformInvalid) return;
  session.platformInvalid = true;
  session.activeUserId = '';

  const inChinese = new URLSearchParams(location.search).get('lang') === 'zh';
  const message = document.createElement('p');
  message.textContent = inChinese ? '账户已变更，请刷新后继续' : 'Account changed. Reload to continue.';
  document.body.replaceChildren(message);
  document.documentElement.style.visibility = '';
}
