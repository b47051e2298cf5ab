/*
 * Decides whether a console starts or a panel explaining the refusal takes its place. The account
 * cache is started first, then the identity is read, and only an exchange marked available there
 * lets the caller's start run. A failure at any of these steps ends as one line of text on the
 * page.
 */
import { html, setMarkup } from '#runtime/markup.ts';
import { appFetch, RIGHTS_PAGE, signInAddress, startAccountCache } from './account.ts';
import { findById, setText } from './elements.ts';

interface Identity {
  business?: { available?: boolean };
  bindings?: { scope?: { type?: string }; roles?: string[] }[];
}

interface ConsoleGate {
  /** The kind of binding that admits to this console. */
  scope: 'platform' | 'team';
  heading: string;
}

async function readIdentity(): Promise<Identity | undefined> {
  const response = await appFetch('/api/apps/exchange/identity', { cache: 'no-store' });
  // An answer that is not ok becomes undefined, which refusalText words as a missing sign-in.
  return response.ok ? response.json() : undefined;
}

function refusalText(identity: Identity | undefined, scope: string): string {
  if (!identity) return '请先登录统一账户；不再使用本地管理密钥登录。';
  const bindings = (identity.bindings ?? []).filter((binding) => binding.scope?.type === scope);
  const roles = bindings.flatMap((binding) => binding.roles ?? []);
  // A binding of the right scope without roles counts as none. For scope team, a team binding with
  // roles A and B beside a platform one with C gives "A / B".
  if (roles.length === 0) return '当前账户尚未绑定此业务角色，请联系本地管理员。';
  return `已绑定角色：${roles.join(' / ')}。原生业务服务尚未启用。`;
}

function showRightsPanel({ scope, heading }: ConsoleGate, identity: Identity | undefined): void {
  setMarkup(
    document.body,
    html`<section class="business-entry" data-business-entry="${scope}">
      <h1>${heading}</h1>
      <p>${refusalText(identity, scope)}</p>
      <div class="button-row">
        <a href="${RIGHTS_PAGE}">查看账户与业务权限</a>
        <a href="${signInAddress()}">统一账户中心</a>
      </div>
    </section>`,
  );
}

export function reportStartFailure(error: unknown): void {
  console.error(error instanceof Error ? `${error}\n${error.stack ?? ''}` : String(error));
  const line = findById('login-error') ?? findById('app');
  if (line) setText(line, '账户服务暂时不可用，请刷新重试。');
}

/** Binds the platform account, and starts a console only if the exchange is available to that account. */
export async function startBehindGate(gate: ConsoleGate, start: () => unknown): Promise<void> {
  try {
    await startAccountCache();
    const identity = await readIdentity();
    // Awaited, so that a start that rejects is also caught below.
    if (identity?.business?.available === true) await start();
    else showRightsPanel(gate, identity);
  } catch (error) {
    reportStartFailure(error);
  }
}
