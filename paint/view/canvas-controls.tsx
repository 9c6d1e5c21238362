/*
 * Renders the bar with the switch between vector and bitmap, the button for the background and
 * those for the zoom. Format and theme go as actions to the editor's state, and the shown format
 * is read back from there. The zoom changes paper's view directly, so each zoom button has to tell
 * the editor afterwards.
 */
import {Crosshair, Grid3x3, Minus, Plus, Spline, SunMoon, type LucideIcon} from 'lucide-react';
import {defineMessages, useIntl, type MessageDescriptor} from 'react-intl';
import {useEditor, useEditorStatus, usePaint} from './context';
import styles from './paint-editor.module.css';
import {resetZoom, zoomBy} from '../drawing/view';
import {paper} from '../graphics';
import {AddonSlot} from '../../ui/controls/addon-slot';
import * as actions from '../state/actions';
import {isBitmap} from '../state/formats';

const ZOOM_INCREMENT = 0.5;
/**
 * Steps of 0.5 do not meet this level. Leaving it takes 0.5 - 0.333 = 0.167, which leads to 0.5.
 */
const OUTERMOST_ZOOM = 0.333;

const messages = defineMessages({
  format: {id: 'paint.paintEditor.format', defaultMessage: 'Kind of costume'},
  vector: {id: 'paint.paintEditor.vector', defaultMessage: 'Vector'},
  bitmap: {id: 'paint.paintEditor.bitmap', defaultMessage: 'Bitmap'},
  theme: {id: 'paint.paintEditor.theme', defaultMessage: 'Light or dark background'},
  zoomOut: {id: 'paint.paintEditor.zoomOut', defaultMessage: 'Zoom out'},
  zoomReset: {id: 'paint.paintEditor.zoomReset', defaultMessage: 'Show the whole stage'},
  zoomIn: {id: 'paint.paintEditor.zoomIn', defaultMessage: 'Zoom in'}
});

/** Below the canvas: the costume's format, the background, the zoom. */
export function CanvasControls({theme, hostTheme}: {theme: 'light' | 'dark'; hostTheme: 'light' | 'dark'}) {
  const editor = useEditor();
  const intl = useIntl();
  // Holds back the format buttons alone; zoom and background can be used meanwhile.
  const isReady = useEditorStatus() === 'ready';
  const isBitmapCostume = usePaint(state => isBitmap(state.format));
  // Wraps a change of the view into a click handler. The editor is told after the change, since it
  // would otherwise publish the old view.
  const zoom = (change: () => void) => () => {
    change();
    editor.publishView();
    editor.setSelectedItems();
  };
  // From the outermost level, the first step leads back to halves.
  const zoomIn = () =>
    zoomBy(Math.abs(paper.view.zoom - OUTERMOST_ZOOM) < 1e-6 ? ZOOM_INCREMENT - OUTERMOST_ZOOM : ZOOM_INCREMENT);
  // A choice that equals the host's theme is stored as "default". With a light canvas in a dark
  // host, the next theme is dark and so becomes "default".
  const toggleTheme = () => {
    const next = theme === 'light' ? 'dark' : 'light';
    editor.dispatch(actions.setTheme(next === hostTheme ? 'default' : next));
  };
  // The state is compared with the button's own format: for a bitmap costume the bitmap button is
  // pressed and the other is not. A click on the pressed one does nothing, so no conversion is
  // dispatched without need.
  const formatButton = (format: 'VECTOR' | 'BITMAP', label: MessageDescriptor, Icon: LucideIcon) => (
    <button
      type="button"
      disabled={!isReady}
      aria-pressed={isBitmapCostume === (format === 'BITMAP')}
      onClick={() => {
        if (isBitmapCostume !== (format === 'BITMAP')) editor.dispatch(actions.changeFormat(format));
      }}
    >
      <Icon size={16} aria-hidden />
      {intl.formatMessage(label)}
    </button>
  );
  return (
    <div className={styles['canvas-controls']}>
      <span className={`toggles ${styles.formats}`} role="group" aria-label={intl.formatMessage(messages.format)}>
        {formatButton('VECTOR', messages.vector, Spline)}
        {formatButton('BITMAP', messages.bitmap, Grid3x3)}
      </span>
      <span className={styles['zoom-controls']}>
        <IconButton label={messages.theme} icon={SunMoon} onClick={toggleTheme} />
        <hr />
        <IconButton label={messages.zoomOut} icon={Minus} onClick={zoom(() => zoomBy(-ZOOM_INCREMENT))} />
        <IconButton label={messages.zoomReset} icon={Crosshair} onClick={zoom(resetZoom)} />
        <IconButton label={messages.zoomIn} icon={Plus} onClick={zoom(zoomIn)} />
        <AddonSlot name="paint-zoom-controls" />
      </span>
    </div>
  );
}

function IconButton({label, icon: Icon, onClick}: {label: MessageDescriptor; icon: LucideIcon; onClick: () => void}) {
  // The icon is hidden from screen readers, so the label has to name the button; the same text
  // serves as the tooltip.
  const title = useIntl().formatMessage(label);
  return (
    <button type="button" className="icon-button" title={title} aria-label={title} onClick={onClick}>
      <Icon size={20} aria-hidden />
    </button>
  );
}
