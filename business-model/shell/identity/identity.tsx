/*
 * Keeps an account session alive while the page is mounted and renders whatever state it last
 * reported. The hook creates the session, triggers its refreshes and closes it on unmount; state
 * flows back only through the setter given to the session, and the binding cards send their
 * permission checks to that same session.
 */
import { useEffect, useState } from 'react';
import { Binding } from './binding.tsx';
import { CHECKING, IdentitySession, type IdentityState } from './identity-session.ts';

const CHECK_INTERVAL_MS = 10_000;

function useIdentitySession(): [IdentityState, IdentitySession] {
  const [state, setState] = useState(CHECKING);
  // The initializer function runs once, so re-renders keep the same session along with its
  // remembered owner.
  const [session] = useState(() => new IdentitySession(setState));

  useEffect(() => {
    const refresh = () => void session.refresh();
    // Hidden pages skip the poll; the focus listener catches up on return. If both fire together,
    // the session ignores a refresh while another is running.
    const timer = setInterval(() => {
      if (document.visibilityState === 'visible') refresh();
    }, CHECK_INTERVAL_MS);
    addEventListener('focus', refresh);
    refresh();
    return () => {
      clearInterval(timer);
      removeEventListener('focus', refresh);
      // Closing also raises the session's revision, so an answer that arrives later is rejected
      // and updates nothing.
      session.close();
    };
  }, [session]);

  return [state, session];
}

function statusLine({ identity, invalid }: IdentityState): string {
  // Tested first because invalidation also clears the identity, which would otherwise read as a
  // check still in progress.
  if (invalid) return '账户已变更，请刷新重新连接。';
  return identity ? `${identity.displayName} / ${identity.userId}` : '正在核对当前账户…';
}

/** Shows which account the workbench is connected to, and the roles that the platform has bound to it. */
export function Identity({ back }: { back(): void }) {
  const [state, session] = useIdentitySession();
  const { identity, message } = state;

  return (
    <main className="identity-page">
      <small>ZB / mobile-portrait / LOCAL IDENTITY</small>
      <h1>账户与业务权限</h1>
      <div className="identity-actions">
        <button type="button" onClick={back}>
          返回 App
        </button>
        <a href="/apps/account-center/mobile-portrait/?intent=login">统一账户中心</a>
        {identity?.canManageBindings && <a href="/_local/identities">配置本地绑定</a>}
      </div>
      <p>{statusLine(state)}</p>
      <button type="button" onClick={() => location.reload()}>
        重新核对
      </button>
      <p className="form-error">{message}</p>
      {identity && (
        <>
          <p>
            {identity.bound
              ? '身份已连接；业务服务尚未启用，不会执行交易或扣分。'
              : '已登录，但没有本 App 的业务角色。请由本地管理员明确配置。'}
          </p>
          {identity.consumer && <p>消费端身份使用当前统一 UUID；不自动获得卡商或平台管理权限。</p>}
          {identity.bindings.map((binding) => (
            <Binding
              key={binding.scopeId}
              binding={binding}
              checkPermission={(check) => session.checkPermission(check)}
            />
          ))}
        </>
      )}
      <small>这里只验证本 App 的身份与授权范围。真实模型、资金、交易和 D1 服务仍关闭；不会自动创建管理员。</small>
    </main>
  );
}
