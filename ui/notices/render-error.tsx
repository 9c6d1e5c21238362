/*
 * Wraps a component so that a failure to render gives a readable report. React first calls
 * getDerivedStateFromError, which switches render to the report, and then componentDidCatch, which
 * removes the splash, logs the error and adds the component stack. The report therefore has to
 * work without a stack at first.
 */
import {Component, type ComponentType, type ErrorInfo, type ReactNode} from 'react';
import {addresses} from '../desktop/brand';
import {guiLog} from '../desktop/gui-log';
import {hideSplash} from '../styles/splash';

interface State {
  error: unknown;
  componentStack: string | null;
  /**
   * Kept apart from error because code can also throw null or undefined, which would look like no
   * failure.
   */
  hasFailed: boolean;
}

/** The last resort, for when nothing else of the page works. It needs neither a store nor style sheets. */
class RenderErrorBoundary extends Component<{children: ReactNode}, State> {
  override state: State = {error: null, componentStack: null, hasFailed: false};

  static getDerivedStateFromError(error: unknown): Partial<State> {
    return {error, hasFailed: true};
  }

  override componentDidCatch(error: unknown, {componentStack = null}: ErrorInfo): void {
    hideSplash();
    guiLog.error('Ovelt desktop render error:', error, componentStack);
    this.setState({componentStack});
  }

  override render(): ReactNode {
    const {hasFailed, error, componentStack} = this.state;
    if (!hasFailed) return this.props.children;
    const {issueTracker, supportEmail} = addresses;
    // An address that is not set drops out, so the list holds up to two links. With the mail
    // address alone, ways[0] is the mail link and the part with "or" is left out.
    const ways = [
      issueTracker && (
        <a key="issue" href={issueTracker} target="_blank" rel="noreferrer">
          open a GitHub issue
        </a>
      ),
      supportEmail && (
        <a key="mail" href={`mailto:${supportEmail}`}>
          email us
        </a>
      )
    ].filter(Boolean);
    return (
      <div style={{position: 'fixed', inset: 0, padding: 24, overflow: 'auto', color: 'black', background: 'white'}}>
        <h2>Render error in the desktop interface</h2>
        {ways.length > 0 && (
          <p>
            If you can see this page, please {ways[0]}
            {ways[1] && <> or {ways[1]}</>} with all the information below.
          </p>
        )}
        <pre style={{whiteSpace: 'pre-wrap'}}>{report(error, componentStack)}</pre>
      </div>
    );
  }
}

/**
 * Copes with thrown values that are not errors: for the string 'boom' the message is "boom" and
 * the stack stays empty.
 */
const report = (error: unknown, componentStack: string | null): string => `Message: ${String(error)}

Stack: ${(error as Error | null)?.stack ?? ''}
${componentStack ? `\nComponent tree:\n${componentStack.trim()}\n` : ''}
URL: ${location.href}
User-Agent: ${navigator.userAgent}`;

/** Shows what went wrong in place of a page that fails to render. */
export const withErrorBoundary = <P extends object>(Inner: ComponentType<P>) =>
  function Guarded(props: P) {
    // The boundary has to sit around Inner, since React boundaries catch errors from the
    // components below them and not their own.
    return (
      <RenderErrorBoundary>
        <Inner {...props} />
      </RenderErrorBoundary>
    );
  };
