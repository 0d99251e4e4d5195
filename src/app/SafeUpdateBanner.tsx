import { Component, type ReactNode } from 'react';

import { UpdateBanner } from './UpdateBanner';

/** A banner that fails to draw must not take the screens with it. */
export class SafeUpdateBanner extends Component<object, { failed: boolean }> {
  override state = { failed: false };

  static getDerivedStateFromError() {
    return { failed: true };
  }

  override componentDidCatch(error: Error): void {
    console.error('[UpdateBanner] crashed, hiding:', error.message);
  }

  override render(): ReactNode {
    return this.state.failed ? null : <UpdateBanner />;
  }
}
