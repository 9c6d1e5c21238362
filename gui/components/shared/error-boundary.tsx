/*
 * Catches errors thrown while the components below it render and puts a crash message in their
 * place, from which the user can save the project and reload. React needs a class for the
 * catching, while the store and the VM come from hooks, so a function component supplies the save
 * action to the class. hasFailed is never set back, so the message stays until the page is loaded
 * anew.
 */
import {Component, type ComponentType, type ErrorInfo, type ReactNode} from 'react';
import {downloadProject, watchChanges} from '../../lib/download';
import {guiLog} from '../../../ui/desktop/gui-log';
import {useAppDispatch, useAppSelector, useVm} from '../../reducers/app-state';
import {setProjectUnchanged} from '../../reducers/editor/project-changed';
import {CrashMessage} from './crash-message';

interface Props {
  /** The guarded area's name in the log. */
  action: string;
  children?: ReactNode;
}
interface BoundaryProps extends Props { onSaveProject: () => Promise<boolean> }
interface State { error: unknown; componentStack: string | null; hasFailed: boolean }

class Boundary extends Component<BoundaryProps, State> {
  override state: State = {error: null, componentStack: null, hasFailed: false};

  /**
   * Runs before the fallback is rendered, so the first crash screen has the error but no component
   * stack yet.
   */
  static getDerivedStateFromError(error: unknown): Partial<State> {
    return {error, hasFailed: true};
  }

  override componentDidCatch(error: Error | null, info: ErrorInfo | null): void {
    const componentStack = info?.componentStack ?? 'Unknown component stack';
    guiLog.error(`Unhandled Error with action='${this.props.action}': ${error?.stack ?? 'Unknown stack'}\n` +
      `Component stack: ${componentStack}`);
    // Keeps the first stack: a later error does not replace it, as returning null leaves the state
    // alone.
    this.setState(state => state.componentStack === null ? {componentStack} : null);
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
    // Keeps the two innermost components: the lines "at Dial", "at label", "at Popover" become "at
    // Dial at label ...".
    const lines = componentStack.trim().split('\n').slice(0, 2).map(line => line.trim());
    return `${text}\nComponent stack: ${lines.join(' ')} ...`;
  }
}

/** Shows a crash screen in place of the area below it when that fails to render, until the page reloads. */
export function ErrorBoundary(props: Props) {
  const vm = useVm();
  const projectTitle = useAppSelector(state => state.scratchGui.projectTitle);
  const dispatch = useAppDispatch();
  const save = async (): Promise<boolean> => {
    // Watching starts before the download, so an edit made while the file is being written can
    // keep the project marked as changed.
    const hasChanged = watchChanges(vm);
    const isSaved = await downloadProject(vm, projectTitle).finally(hasChanged);
    // The page then reloads without a question.
    if (isSaved && !hasChanged()) dispatch(setProjectUnchanged());
    return isSaved;
  };
  return <Boundary {...props} onSaveProject={save} />;
}

export const ErrorBoundaryHOC = (action: string) => <P extends object>(Inner: ComponentType<P>) =>
  function Guarded(props: P) {
    return <ErrorBoundary action={action}><Inner {...props} /></ErrorBoundary>;
  };
