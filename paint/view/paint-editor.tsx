/*
 * Puts the paint editor on the page in two layers. The outer one waits until the state has its
 * slice and gives the inner one a key made of the stage size, so another size builds everything
 * anew. The inner one owns a single `Editor`, ties it to the canvas and the text area, passes it
 * the page's props and hands both down by context to the controls. Effects run in the order they
 * are written, so the editor is mounted before anything is dispatched to it.
 */
import {ImageOff} from 'lucide-react';
import {useEffect, useLayoutEffect, useRef, useState} from 'react';
import {FormattedMessage, useIntl} from 'react-intl';
import {useSelector, useStore} from 'react-redux';
import {CanvasControls} from './canvas-controls';
import {CanvasScroller} from './canvas-scroller';
import {EditorContext, PropsContext, useDrawingTheme, useEditorStatus, usePaint} from './context';
import {listenToPage} from './page-events';
import styles from './paint-editor.module.css';
import {places} from '../controls/places';
import {toolMessages} from '../controls/tool-buttons';
import {ToolColumn} from '../controls/tool-column';
import {applyTheme} from '../drawing/layers';
import {Editor} from '../editor';
import type {PaintEditorProps} from '../props';
import * as actions from '../state/actions';
import type {PaintState} from '../state/types';
import {useChange} from '../../ui/hooks/use-change';

/** Edits one costume. Another stage size takes a new drawing, since the art board is the stage. */
export function PaintEditor(props: PaintEditorProps) {
  // The defaults serve the key here; the inner editor gets the props as they came.
  const {width = 480, height = 360} = props;
  const store = useStore<{scratchPaint?: Partial<PaintState>}>();
  const hasState = useSelector((state: {scratchPaint?: Partial<PaintState>}) => Boolean(state.scratchPaint?.mode));
  useLayoutEffect(() => {
    // The slice comes with the editor's code, at the next action.
    if (!hasState) store.dispatch({type: 'scratch-paint/START'});
  }, [store, hasState]);
  const size = `${width}x${height}`;
  // Starts with the first size, so mounting resets nothing; only a later change, such as 480x360
  // to 640x360, does.
  const shownSize = useRef(size);
  useLayoutEffect(() => {
    if (shownSize.current !== size) store.dispatch(actions.resetZoomLevels());
    shownSize.current = size;
  }, [store, size]);
  return hasState && <SizedPaintEditor key={size} {...props} />;
}

function SizedPaintEditor(props: PaintEditorProps) {
  const store = useStore<{scratchPaint?: PaintState}>();
  // Made once for the life of this component. The store and the first props go in here, and later
  // props arrive through `update`.
  const [editor] = useState(() => new Editor(store, props));
  const canvas = useRef<HTMLCanvasElement>(null);
  const textArea = useRef<HTMLTextAreaElement>(null);
  const {rtl, customFonts, addUndoOwner, theme: hostTheme = 'light'} = props;
  const theme = useDrawingTheme(hostTheme);

  // What `mount` returns is the cleanup. The refs are filled by now, as React sets them before
  // layout effects run.
  useLayoutEffect(() => editor.mount(canvas.current!, textArea.current!), [editor]);
  // Has no dependency list on purpose: the editor gets the props of every render, the first one
  // included, right after mounting.
  useLayoutEffect(() => editor.update(props));
  useLayoutEffect(() => applyTheme(theme), [theme]);
  useEffect(() => listenToPage(editor), [editor]);
  // Lets the page's undo reach the drawing. The page may leave `addUndoOwner` out; what it returns
  // takes the owner away again. The editor's functions are handed over detached, so they must not
  // rely on being called on the editor.
  useEffect(
    () =>
      addUndoOwner?.({
        // A function, so that the canvas is looked up when asked for.
        element: () => editor.canvas,
        canUndo: editor.hasWork,
        canRedo: editor.canRedo,
        undo: editor.undo,
        redo: editor.redo,
        subscribe(listener) {
          // Listens to both the store and the editor, and the returned function has to end both.
          const ends = [store.subscribe(listener), editor.subscribe(listener)];
          return () => ends.forEach(end => end());
        }
      }),
    [editor, store, addUndoOwner]
  );
  useLayoutEffect(() => editor.dispatch(actions.setLayout(rtl ? 'rtl' : 'ltr')), [editor, rtl]);
  // The empty list is made inside the effect. As a default among the props it would be a new array
  // on each render, and the effect would dispatch each time.
  useLayoutEffect(() => editor.dispatch(actions.setCustomFonts(customFonts ?? [])), [editor, customFonts]);
  // The page's new theme counts for the drawing too.
  useChange(hostTheme, () => editor.dispatch(actions.setTheme('default')));

  const cursor = usePaint(state => state.cursor);
  const text = useIntl().formatMessage(toolMessages.text);
  return (
    <EditorContext value={editor}>
      <PropsContext value={props}>
        <div className={styles['paint-editor']}>
          <div className={styles['editor-container-top']}>
            <div className={styles.bar}>
              {places.costumeBar.map((Control, i) => (
                <Control key={i} />
              ))}
            </div>
            <div className={`${styles.bar} ${styles['style-bar']}`}>
              {places.styleBar.map((Control, i) => (
                <Control key={i} />
              ))}
            </div>
          </div>
          <div className={styles.work}>
            <ToolColumn />
            <CanvasScroller canvas={canvas}>
              <canvas ref={canvas} className={styles.canvas} style={{cursor}} data-paper-resize="true" tabIndex={-1} />
              <textarea ref={textArea} className={styles['text-area']} aria-label={text} spellCheck={false} />
              {places.overlays.map((Overlay, i) => (
                <Overlay key={i} />
              ))}
              <DamagedNotice />
            </CanvasScroller>
            <CanvasControls theme={theme} hostTheme={hostTheme} />
          </div>
        </div>
      </PropsContext>
    </EditorContext>
  );
}

/**
 * Has to stand inside `EditorContext`, from which the status comes. It is laid beside the canvas
 * instead of replacing it, so the canvas stays mounted for the editor.
 */
function DamagedNotice() {
  if (useEditorStatus() !== 'damaged') return null;
  return (
    <div className={styles.notice} role="status">
      <ImageOff size={28} aria-hidden />
      <strong>
        <FormattedMessage id="paint.damaged.title" defaultMessage="This costume cannot be read" />
      </strong>
      <FormattedMessage
        id="paint.damaged.hint"
        defaultMessage="Its file is damaged, or has parts that cannot be edited here. It stays in the project as it is."
      />
    </div>
  );
}
