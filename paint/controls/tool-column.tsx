/*
 * Shows the tools as a vertical toolbar, with a rule between groups. The format in the paint state
 * picks the list. A click only asks the editor to change the mode; the pressed look follows from
 * the mode in the state.
 */
import {Fragment} from 'react';
import {useIntl} from 'react-intl';
import {bitmapTools, vectorTools, type ToolButton} from './tool-buttons';
import styles from './tool-column.module.css';
import {isBitmap} from '../state/formats';
import {useEditor, usePaint} from '../view/context';

export function ToolColumn() {
  const intl = useIntl();
  const groups = usePaint(state => isBitmap(state.format)) ? bitmapTools : vectorTools;
  // Hides a single button. Its group keeps other tools, so no rule is left without buttons after
  // it.
  const hasRoundedRect = usePaint(state => state.addonUtil.showRoundedRectMode);
  return (
    <div
      className={styles.tools}
      role="toolbar"
      aria-orientation="vertical"
      aria-label={intl.formatMessage({id: 'paint.paintEditor.tools', defaultMessage: 'Tools'})}
    >
      {groups.map((group, i) => (
        <Fragment key={group[0].mode}>
          {i > 0 && <hr />}
          {group
            .filter(({mode}) => mode !== 'ROUNDED_RECT' || hasRoundedRect)
            .map(tool => (
              <ToolSelectButton key={tool.mode} {...tool} />
            ))}
        </Fragment>
      ))}
    </div>
  );
}

function ToolSelectButton({mode, label, icon: Icon, letter}: ToolButton) {
  const editor = useEditor();
  const isSelected = usePaint(state => state.mode === mode);
  const name = useIntl().formatMessage(label);
  // "Brush" with the letter B gives "Brush (B)", while a tool without a letter shows its bare
  // name.
  const title = letter ? `${name} (${letter})` : name;
  return (
    <button
      type="button"
      className="icon-button"
      title={title}
      aria-label={title}
      aria-pressed={isSelected}
      onClick={() => editor.changeMode(mode)}
    >
      <Icon size={20} aria-hidden />
    </button>
  );
}
