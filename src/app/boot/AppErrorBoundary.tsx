/*
 * Catches errors thrown while the tree below it renders and shows CrashScreen in its place. React
 * first asks getDerivedStateFromError for the state that switches the screen, then calls
 * componentDidCatch, which tells the monitor, if there is one, and keeps the component stack. The
 * record and the report form carry the same correlation id.
 */
import { Component, type ComponentType, type ErrorInfo, type ReactNode } from 'react';
import { CrashScreen } from './CrashScreen.tsx';

interface CrashMonitor {
  enabled: boolean;
  start(): void;
  trackError(name: string, error: unknown, details: Record<string, unknown>): void;
  flush(): void;
}

export interface CrashReportFormProps {
  mode: 'crash';
  correlationId: string;
  technicalContext: { related_error_name: string; has_component_stack: boolean };
  compact: true;
}

interface AppErrorBoundaryProps {
  children: ReactNode;
  /** For an application that records crashes and asks what the person did. Ours doesn't. */
  monitorStore?: CrashMonitor;
  ReportForm?: ComponentType<CrashReportFormProps>;
}

interface CrashState {
  hasError: boolean;
  error: unknown;
  errorInfo: ErrorInfo | null;
  showReport: boolean;
}

const calm: CrashState = { hasError: false, error: null, errorInfo: null, showReport: false };

/** Lets a person's own words be found beside the technical record of the same crash. */
function crashCorrelationId(): string {
  // Browsers offer randomUUID only in secure contexts; elsewhere the time and a random suffix make
  // an id that is merely unlikely to repeat.
  return (
    globalThis.crypto?.randomUUID?.() ??
    `crash-${Date.now()}-${Math.random().toString(36).slice(2)}`
  );
}

/** The outermost net: a screen that fails while rendering becomes a page with a way out. */
export class AppErrorBoundary extends Component<AppErrorBoundaryProps, CrashState> {
  override state = calm;
  /**
   * Made once per boundary and kept outside the state, so rendering again, or going back to calm,
   * doesn't change it between the record and the report.
   */
  private readonly correlationId = crashCorrelationId();

  /**
   * Runs while React renders, so it may only return state; calls to the monitor belong in
   * componentDidCatch. The component stack is not known yet.
   */
  static getDerivedStateFromError(error: unknown): Partial<CrashState> {
    return { hasError: true, error };
  }

  override componentDidCatch(error: unknown, errorInfo: ErrorInfo): void {
    const { monitorStore } = this.props;
    if (monitorStore) {
      if (!monitorStore.enabled) monitorStore.start();
      monitorStore.trackError('app_render_crash', error, {
        source: 'app_error_boundary',
        category: 'render_crash',
        severity: 'critical',
        payload: {
          component_stack: errorInfo.componentStack ?? null,
          report_correlation_id: this.correlationId,
        },
      });
      // Asked for at once, since the person may reload or leave the page next.
      monitorStore.flush();
    }
    // Renders again with the stack, which turns has_component_stack true in the form's context
    // when React has given one.
    this.setState({ error, errorInfo });
  }

  override render(): ReactNode {
    const { children, monitorStore, ReportForm } = this.props;
    const { hasError, error, errorInfo, showReport } = this.state;
    if (!hasError) return children;
    return (
      <CrashScreen
        monitored={Boolean(monitorStore)}
        onReload={() => location.reload()}
        onHome={() => {
          // Clears the crash before the browser loads the start page anew.
          this.setState(calm);
          location.assign('/');
        }}
        onToggleReport={() => this.setState({ showReport: !showReport })}
        showReport={showReport}
        report={
          ReportForm && (
            <ReportForm
              mode="crash"
              correlationId={this.correlationId}
              technicalContext={{
                related_error_name: error instanceof Error ? error.name : 'Error',
                has_component_stack: Boolean(errorInfo?.componentStack),
              }}
              compact
            />
          )
        }
      />
    );
  }
}
