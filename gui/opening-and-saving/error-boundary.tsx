/*
 * Lets the crash screen of the general error boundary download the project under its current
 * title. A successful save marks the project as unchanged only if nothing changed while it ran.
 * The higher-order form puts the same boundary around a whole component.
 */
import type {ComponentType} from 'react';
import {ErrorBoundary as Boundary, type ErrorBoundaryProps} from '../../ui/notices/error-boundary';
import {downloadProject, watchChanges} from './write-file';
import {useAppDispatch, useAppSelector, useVm} from '../base/reducers/app-state';
import {setProjectUnchanged} from '../base/reducers/editor/project-changed';

/** From its crash screen the user can save the project. */
export function ErrorBoundary(props: Omit<ErrorBoundaryProps, 'onSaveProject'>) {
  const vm = useVm();
  const projectTitle = useAppSelector(state => state.scratchGui.projectTitle);
  const dispatch = useAppDispatch();
  const save = async (): Promise<boolean> => {
    const hasChanged = watchChanges(vm);
    // Called also when the download rejects; that result is dropped, and the question is asked
    // again below.
    const isSaved = await downloadProject(vm, projectTitle).finally(hasChanged);
    // The page then reloads without a question.
    if (isSaved && !hasChanged()) dispatch(setProjectUnchanged());
    return isSaved;
  };
  return <Boundary {...props} onSaveProject={save} />;
}

export const ErrorBoundaryHOC =
  (action: string) =>
  <P extends object>(Inner: ComponentType<P>) =>
    function Guarded(props: P) {
      return (
        <ErrorBoundary action={action}>
          <Inner {...props} />
        </ErrorBoundary>
      );
    };
