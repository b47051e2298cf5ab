import { Component, type ReactNode } from 'react';
import { Button } from './controls.tsx';
import { ErrorLine } from './messages.tsx';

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
}

/** Keeps a record that cannot be drawn from taking the whole screen away. The renderer reports the error. */
export class FaultBoundary extends Component<Props, State> {
  override state = { subject: this.props.subject, failed: false };

  static getDerivedStateFromError(): Partial<State> {
    return { failed: true };
  }

  static getDerivedStateFromProps({ subject }: Props, state: State): State | null {
    return subject === state.subject ? null : { subject, failed: false };
  }

  private readonly retry = () => {
    this.setState({ failed: false });
    this.props.onRetry?.();
  };

  override render() {
    const { children, onLeave, leaveLabel = '返回项目列表' } = this.props;
    if (!this.state.failed) return children;
    return (
      <div className="stack fault">
        <ErrorLine text="服务端返回的数据无法显示，请稍后重试。" />
        <Button onClick={this.retry}>重试</Button>
        {onLeave && <Button onClick={onLeave}>{leaveLabel}</Button>}
      </div>
    );
  }
}
