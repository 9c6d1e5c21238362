import {Component, type ErrorInfo, type ReactNode} from 'react';
import {guiLog} from '../desktop/gui-log';
import {hideSplash} from '../styles/splash';
import {CrashMessage} from './crash-message';

export interface ErrorBoundaryProps {
  /** The guarded area's name in the log. */
  action: string;
  children?: ReactNode;
  /** Where the page has a project: resolves to whether it was saved. */
  onSaveProject?: () => Promise<boolean>;
}
interface State {
  error: unknown;
  componentStack: string | null;
  hasFailed: boolean;
}

/** Shows a crash screen in place of the area below it when that fails to render, until the page reloads. */
export class ErrorBoundary extends Component<ErrorBoundaryProps, State> {
  override state: State = {error: null, componentStack: null, hasFailed: false};

  static getDerivedStateFromError(error: unknown): Partial<State> {
    return {error, hasFailed: true};
  }

  override componentDidCatch(error: Error | null, info: ErrorInfo | null): void {
    hideSplash();
    const componentStack = info?.componentStack ?? 'Unknown component stack';
    guiLog.error(
      `Unhandled Error with action='${this.props.action}': ${error?.stack ?? 'Unknown stack'}\n` +
        `Component stack: ${componentStack}`
    );
    this.setState(state => (state.componentStack === null ? {componentStack} : null));
  }

  override render(): ReactNode {
    if (!this.state.hasFailed) return this.props.children;
    return (
      <CrashMessage
        errorMessage={this.#message()}
        onReload={() => location.replace(location.origin + location.pathname)}
        onSaveProject={this.props.onSaveProject}
      />
    );
  }

  #message(): string {
    const {error, componentStack} = this.state;
    const text = error == null ? 'Unknown error' : String(error);
    if (componentStack === null) return text;
    const lines = componentStack
      .trim()
      .split('\n')
      .slice(0, 2)
      .map(line => line.trim());
    return `${text}\nComponent stack: ${lines.join(' ')} ...`;
  }
}
