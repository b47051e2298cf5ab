import { reportsAccountChange } from '#runtime/account/network.ts';

export interface RoleBinding {
  scopeId: string;
  scope: { label: string; type: string; externalId?: string };
  roles: string[];
  revision: number | string;
  /** "*" stands for all. */
  permissions: string[];
  projects?: { id: string; label: string }[];
  /** "ALL" when the binding covers every project of the tenant. */
  projectScope: string;
  applications?: { externalId: string }[];
}

interface IdentityAnswer {
  userId: string;
  displayName: string;
  canManageBindings: boolean;
  bound: boolean;
  consumer: boolean;
  bindings: RoleBinding[];
}

export interface PermissionCheck {
  scopeId: string;
  permission: string;
  projectId?: string;
}

export interface IdentityState {
  identity: IdentityAnswer | null;
  message: string;
  /** The account has changed; only a reload or a new visit to the page checks again. */
  invalid: boolean;
}

export const CHECKING: IdentityState = { identity: null, message: '', invalid: false };

const API_ROOT = '/api/apps/business-model';
const REQUEST_TIMEOUT_MS = 10_000;
const CHECK_FAILED = '权限检查失败';

function messageOf(error: unknown): string {
  return error instanceof Error ? error.message : String(error);
}

async function readBody(response: Response): Promise<object | null> {
  try {
    const body: unknown = await response.json();
    return typeof body === 'object' ? body : null;
  } catch {
    return null;
  }
}

/** One visit to the identity page: it belongs to the first account that it sees, and ends when that account goes. */
export class IdentitySession {
  private state = CHECKING;
  private owner = '';
  private revision = 0;
  private checking = false;
  private open = true;
  private readonly show: (state: IdentityState) => void;

  constructor(show: (state: IdentityState) => void) {
    this.show = show;
  }

  async refresh(): Promise<void> {
    if (this.checking || this.state.invalid) return;
    this.checking = true;
    try {
      const identity = (await this.request('/identity')) as IdentityAnswer;
      if (this.owner && identity.userId !== this.owner) return this.invalidate();
      this.owner = identity.userId;
      this.update({ identity, message: '' });
    } catch (error) {
      this.update({ identity: null, message: messageOf(error) });
    } finally {
      this.checking = false;
    }
  }

  /** Asks whether a permission would be granted; no business operation runs. */
  async checkPermission(check: PermissionCheck): Promise<void> {
    try {
      await this.request('/identity/check', { method: 'POST', body: JSON.stringify(check) });
      this.update({ message: '权限校验通过；未执行业务操作。' });
    } catch (error) {
      this.update({ message: messageOf(error) });
    }
  }

  close(): void {
    this.open = false;
    this.revision += 1;
  }

  private async request(path: string, options: { method?: string; body?: string } = {}): Promise<object> {
    const revision = this.revision;
    const response = await fetch(API_ROOT + path, {
      ...options,
      headers: { 'Content-Type': 'application/json' },
      signal: AbortSignal.timeout(REQUEST_TIMEOUT_MS),
    });
    // A body that is not JSON must not hide a sign-out, so it reads as none.
    const body = await readBody(response);
    if (revision !== this.revision) throw new Error('会话已失效');
    if (response.status === 401 || reportsAccountChange(response)) {
      this.invalidate();
      throw new Error('请登录统一账户');
    }
    if (response.ok && body) return body;
    throw new Error(body && 'error' in body && body.error ? String(body.error) : CHECK_FAILED);
  }

  private invalidate(): void {
    this.revision += 1;
    this.update({ identity: null, invalid: true });
  }

  private update(change: Partial<IdentityState>): void {
    if (!this.open) return;
    this.state = { ...this.state, ...change };
    this.show(this.state);
  }
}
