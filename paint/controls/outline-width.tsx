/*
 * A number field for the stroke width in the state, disabled in the modes where outlines do not
 * matter, and absent for bitmaps. Without a width in the state it shows 0.
 */
import {useIntl} from 'react-intl';
import {LiveInput} from './live-input';
import {changeOutlineWidth, idleModes} from '../commands/colors';
import {isBitmap} from '../state/formats';
import {useEditor, usePaint} from '../view/context';

/** How wide the outlines of the selection and of new shapes are. */
export function OutlineWidth() {
  const editor = useEditor();
  const width = usePaint(state => state.color.strokeWidth);
  const isIdle = usePaint(({mode}) => idleModes.outline.includes(mode));
  const title = useIntl().formatMessage({id: 'paint.paintEditor.strokeWidth', defaultMessage: 'Outline width'});
  // Stands after the other hooks, so that their number stays the same when the format changes.
  if (usePaint(state => isBitmap(state.format))) return null;
  return (
    <LiveInput
      value={width ?? 0}
      min={0}
      max={100}
      disabled={isIdle}
      title={title}
      aria-label={title}
      onSubmit={value => changeOutlineWidth(editor, value)}
    />
  );
}
