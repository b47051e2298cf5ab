/*
 * Shows one full panel in place of the private space while there are no holdings to display. The
 * state picks the fixed wording from a table and also decides which way forward is offered:
 * signing in, registering or trying again. Loading offers none.
 */
import { EmptyState } from '../../kit/blocks.tsx';
import { PRODUCT_MARK } from '../../kit/chrome.tsx';
import { Button, ButtonLink } from '../../kit/controls.tsx';
import type { WaitingState } from './account.ts';

const panels = {
  loading: {
    mark: PRODUCT_MARK,
    eyebrow: 'MY PAMU',
    title: ['正在只读取', '属于你的内容。'],
    text: '不读取钱包余额、卡号或原始消费描述。',
  },
  'signed-out': {
    mark: PRODUCT_MARK,
    eyebrow: '身份确认',
    title: ['这是你的', '私人使用空间。'],
    text: '使用可信身份网关继续，不需要新密码。',
  },
  unregistered: {
    mark: PRODUCT_MARK,
    eyebrow: '还没有PAMU账户',
    title: ['先使用。', '需要时再注册。'],
    text: '建立最小账户后，这里会安全放置你主动保存的任务和选择凭证。',
  },
  error: { mark: '!', eyebrow: '暂时没有读取成功', title: ['你的数据', '没有丢失。'], text: '' },
} as const;

interface Props {
  /**
   * Doubles as the key into the panel table, so a new waiting state needs an entry there.
   */
  state: WaitingState;
  /** Takes the place of the panel's own sentence. */
  message: string;
  onRetry(): void;
}

/**
 * The text attribute must follow the spread to override the panel's own. An empty message falls
 * back to the panel, and the error panel has no sentence to fall back on.
 */
export function AccountStatePanel({ state, message, onRetry }: Props) {
  const panel = panels[state];
  return (
    <EmptyState className="my-pamu-state" {...panel} text={message || panel.text}>
      {state === 'signed-out' && (
        <ButtonLink tone="primary" mark="→" href="/quelm/auth/sign-in?return_to=%2Fme">
          验证身份并继续
        </ButtonLink>
      )}
      {state === 'unregistered' && (
        <ButtonLink tone="primary" mark="→" href="/quelm/start">
          查看最小注册
        </ButtonLink>
      )}
      {state === 'error' && (
        <Button tone="primary" mark="↻" onClick={onRetry}>
          重新读取
        </Button>
      )}
    </EmptyState>
  );
}
