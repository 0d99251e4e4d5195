import { Component, type ErrorInfo, type ReactNode } from 'react';

import { RootErrorScreen } from './RootErrorScreen';
import { SafeUpdateBanner } from './SafeUpdateBanner';

interface State {
  error: Error | null;
  componentStack: string | null;
}

const NO_ERROR: State = { error: null, componentStack: null };

/**
 * Shows the root error screen in place of its children when one of them fails to render. A newer version of the app may have
 * repaired the error, so it is offered there, too.
 */
export class ErrorBoundary extends Component<{ children: ReactNode }, State> {
  override state = NO_ERROR;

  static getDerivedStateFromError(error: unknown): Partial<State> {
    return { error: error instanceof Error ? error : new Error(String(error)) };
  }

  override componentDidCatch(error: Error, info: ErrorInfo): void {
    console.error('[ErrorBoundary] Caught error:', error);
    console.error('[ErrorBoundary] Error info:', info);
    this.setState({ componentStack: info.componentStack ?? null });
  }

  handleRetry = (): void => this.setState(NO_ERROR);

  override render(): ReactNode {
    const { error, componentStack } = this.state;
    if (!error) return this.props.children;
    return (
      <>
        <RootErrorScreen error={error} componentStack={componentStack} onRetry={this.handleRetry} />
        <SafeUpdateBanner />
      </>
    );
  }
}
