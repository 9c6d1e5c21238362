/*
 * Takes a title given by the page into the store, and reports title changes in the store back to
 * the page.
 */
import {useEffect} from 'react';
import {useIntl} from 'react-intl';
import {defaultTitle} from '../../opening-and-saving/project-title';
import {useChange} from '../../../ui/hooks/use-change';
import {useAppDispatch, useAppSelector} from '../../base/reducers/app-state';
import {setProjectTitle} from '../../base/reducers/editor/project-title';
import type {EditorProps} from '../../base/editor-props';

/** Keeps the title in the store and the window's title in step. */
export function useProjectTitle({projectTitle, onUpdateProjectTitle}: EditorProps): void {
  const dispatch = useAppDispatch();
  const title = useAppSelector(state => state.scratchGui.projectTitle);
  const {formatMessage} = useIntl();

  useEffect(() => {
    if (projectTitle) dispatch(setProjectTitle(projectTitle));
  }, [projectTitle, dispatch]);

  useChange(title, newTitle => {
    // The page's own title isn't echoed to it. The second argument says whether the new title is
    // the default one in the current language.
    if (newTitle !== projectTitle) onUpdateProjectTitle?.(newTitle, newTitle === formatMessage(defaultTitle));
  });
}
