/*
 * Shows the project's title from the store in a text field of the menu bar. What the user submits
 * goes back to the store as the new title, so the store holds the one value that counts.
 */
import type {InputHTMLAttributes} from 'react';
import {useIntl} from 'react-intl';
import {useAppDispatch, useAppSelector} from '../../base/reducers/app-state';
import {setProjectTitle} from '../../base/reducers/editor/project-title';
import {BufferedInputHOC} from '../../../ui/controls/buffered-input';
import styles from '../../base/menu-bar/menu-bar.module.css';

/**
 * Wrapped once, outside the component. Wrapping during a render would give React a new component
 * type each time, and the input would be remounted.
 */
const Field = BufferedInputHOC((props: InputHTMLAttributes<HTMLInputElement>) => <input {...props} />);

export function ProjectTitleField() {
  const title = useAppSelector(state => state.scratchGui.projectTitle);
  const dispatch = useAppDispatch();
  const label = useIntl().formatMessage({
    id: 'gui.gui.projectTitlePlaceholder',
    defaultMessage: 'Project title here',
    description: 'Placeholder for project title when blank'
  });
  return (
    <Field
      className={styles['project-title']}
      data-vn-item="project-title"
      maxLength={100}
      placeholder={label}
      aria-label={label}
      value={title}
      onSubmit={newTitle => dispatch(setProjectTitle(newTitle))}
    />
  );
}
