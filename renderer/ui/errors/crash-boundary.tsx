import '../notices/notice.css';
import './crash-boundary.css';
import { Component, type ErrorInfo, type ReactNode } from 'react';
import { inspireMessages } from '../../messages/inspire/inspire-messages.ts';
import { Button } from '../controls/button.tsx';
import { Fold } from '../controls/fold.tsx';
import { currentT } from '../language/locale.ts';
import { reportError } from './report-errors.ts';

/** Shows a way back instead of an empty window when drawing the interface failed. */
export class CrashBoundary extends Component<{ children: ReactNode }, { error?: Error }> {
  override state: { error?: Error } = {};

  static getDerivedStateFromError(error: unknown) {
    return { error: error instanceof Error ? error : new Error(String(error)) };
  }

  override componentDidCatch(error: Error, { componentStack }: ErrorInfo) {
    reportError({
      message: error.message || String(error),
      stack: error.stack,
      context: { kind: 'render', componentStack: (componentStack ?? '').slice(0, 1500) },
    });
  }

  override render() {
    return this.state.error ? <CrashScreen error={this.state.error} /> : this.props.children;
  }
}

function CrashScreen({ error }: { error: Error }) {
  const t = currentT(inspireMessages);
  return (
    <div className="crash" role="alert">
      <div className="water" />
      <h1>{t('crash.title')}</h1>
      <p>{t('crash.body')}</p>
      <Button look="primary" onClick={() => location.reload()}>
        {t('crash.reload')}
      </Button>
      <Fold className="muted small" summary={t('crash.details')}>
        <p className="error">{error.message}</p>
      </Fold>
    </div>
  );
}
