import { Component, type ReactNode } from 'react';
import { host } from '#runtime/bridge.ts';

/** Takes the place of a page that fails while it is drawn, until the next page change. */
export class PageErrorBoundary extends Component<{ children: ReactNode }, { failed: boolean }> {
  override state = { failed: false };

  static getDerivedStateFromError() {
    return { failed: true };
  }

  override componentDidCatch(error: unknown): void {
    host('error', { message: (error instanceof Error && error.stack) || String(error) });
  }

  override render(): ReactNode {
    return this.state.failed ? <p>页面加载未完成，请返回后重试。</p> : this.props.children;
  }
}
