/*
 * Starts the OIDC login and shows why it could not start. A failure raised here takes precedence
 * over the error passed in by the parent, and the button needs an OIDC configuration before it can
 * be pressed.
 */
import { ShieldCheck } from 'lucide-react';
import { useState } from 'react';
import { beginOidcLogin } from '../api/oidc.ts';
import type { RuntimeConfig } from '../api/runtime-config.ts';
import { Button } from '../kit/controls.tsx';
import { failureText } from '../kit/failure.ts';
import { ErrorLine } from '../kit/messages.tsx';

export function LoginScreen({ config, error }: { config: RuntimeConfig; error: string }) {
  const [busy, setBusy] = useState(false);
  const [localError, setLocalError] = useState('');

  /** On success the page navigates away, so the button stays busy. */
  async function signIn(): Promise<void> {
    // Clearing the local message lets the parent's error, if there is one, show again during the
    // new attempt.
    setLocalError('');
    setBusy(true);
    try {
      await beginOidcLogin(config);
    } catch (failure) {
      setLocalError(failureText(failure, '无法启动登录'));
      // Only a failure frees the button, so that the user can retry.
      setBusy(false);
    }
  }

  return (
    <main className="login-screen">
      <span className="model-icon">
        <ShieldCheck size={24} />
      </span>
      <small className="eyebrow">IXU</small>
      <h1>使用企业身份登录</h1>
      <p>生产环境只接受经过签名校验的 OIDC 访问令牌。本地身份切换和身份请求头已关闭。</p>
      <ErrorLine text={localError || error} />
      <Button tone="primary" disabled={busy || !config.oidc} onClick={signIn}>
        {busy ? '正在跳转…' : '进入身份平台'}
      </Button>
      {!config.oidc && <small>服务端尚未配置 OIDC 授权端点、令牌端点、客户端 ID 和回调地址。</small>}
    </main>
  );
}
