import { Component, createContext, type ReactNode } from 'react';
import { Button } from './controls.tsx';
import { Messages } from './messages.tsx';

/**
 * What the last command on a screen has done. It outlasts the panel that sent it, whose reload may not be drawable. It is
 * drawn only after such a failure, so commands change it in place and nothing is drawn again for it.
 */
export const LastOutcome = createContext({ notice: '' });

interface Props {
  /** What is being shown. When it changes, the children get another try. */
  subject: string;
  /** Offers a way back, for a view that takes the page's own with it. */
  onLeave?: () => void;
  leaveLabel?: string;
  /** For children that do not read their data themselves, so that mounting them again is not enough. */
  onRetry?: () => void;
  children: ReactNode;
}

interface State {
  subject: string;
  failed: boolean;
  outcome: { notice: string };
}

const freshState = (subject: string): State => ({ subject, failed: false, outcome: { notice: '' } });

/** Keeps a record that cannot be drawn from taking the whole screen away. The renderer reports the error. */
export class FaultBoundary extends Component<Props, State> {
  override state = freshState(this.props.subject);

  static getDerivedStateFromError(): Partial<State> {
    return { failed: true };
  }

  static getDerivedStateFromProps({ subject }: Props, state: State): State | null {
    return subject === state.subject ? null : freshState(subject);
  }

  private readonly retry = () => {
    this.setState(freshState(this.props.subject));
    this.props.onRetry?.();
  };

  override render() {
    const { children, onLeave, leaveLabel = '返回项目列表' } = this.props;
    const { failed, outcome } = this.state;
    if (!failed) return <LastOutcome value={outcome}>{children}</LastOutcome>;
    return (
      <div className="stack fault">
        <Messages of={{ ...outcome, error: '服务端返回的数据无法显示，请稍后重试。' }} />
        <Button onClick={this.retry}>重试</Button>
        {onLeave && <Button onClick={onLeave}>{leaveLabel}</Button>}
      </div>
    );
  }
}
