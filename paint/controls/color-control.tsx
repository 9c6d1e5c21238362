/*
 * Ties a colour button to its picker, once for the fill and once for the outline. The colour and
 * the open state come from the editor's store, and the picker's callbacks run the colour commands.
 * Each command returns whether it changed something, and that goes to useUnreported, which gathers
 * the changes of one opening into a single edit.
 */
import {useCallback, useEffect, useRef} from 'react';
import {defineMessages, useIntl} from 'react-intl';
import {ColorButton} from './color-button';
import styles from './color-control.module.css';
import {ColorPicker} from './color-picker';
import {changeColor, changeGradientType, idleModes, readStyle, swapColors, type StyleName} from '../commands/colors';
import * as actions from '../state/actions';
import {isBitmap} from '../state/formats';
import type {ColorModal} from '../state/types';
import {useCostumeId, useEditor, usePaint} from '../view/context';
import {Popover} from '../../ui/controls/popover';
import {useChange} from '../../ui/hooks/use-change';

const labels = defineMessages({
  fill: {id: 'paint.paintEditor.fill', defaultMessage: 'Fill'},
  outline: {id: 'paint.paintEditor.stroke', defaultMessage: 'Outline'}
});
/**
 * Keys of state.modals, where each picker's open state is kept.
 */
const modals: Record<StyleName, ColorModal> = {fill: 'fillColor', outline: 'strokeColor'};

export const FillColorControl = () => <ColorControl style="fill" />;

/** Pixels have one colour. */
export const OutlineColorControl = () =>
  usePaint(state => isBitmap(state.format)) ? null : <ColorControl style="outline" />;

function ColorControl({style}: {style: StyleName}) {
  const editor = useEditor();
  const costumeId = useCostumeId();
  const button = useRef<HTMLButtonElement>(null);
  const color = usePaint(readStyle(style));
  const isOpen = usePaint(state => state.modals[modals[style]]);
  // In these modes the button is disabled.
  const isIdle = usePaint(state => idleModes[style].includes(state.mode));
  const report = useUnreported(isOpen);
  const label = useIntl().formatMessage(labels[style]);

  const close = useCallback(() => {
    // The press that picks a colour from the drawing is none beside the picker.
    if (editor.state.color.eyeDropper.active) return;
    editor.dispatch(actions.closeModal(modals[style]));
    // The next picker to open begins with the primary colour again.
    editor.dispatch(actions.changeColorIndex(0));
  }, [editor, style]);
  // A picker left open would go on with the colours of another costume.
  useChange(costumeId, () => {
    if (isOpen) close();
  });
  // Whoever comes back to the costumes wants to see them.
  useEffect(() => close, [close]);
  return (
    <span className="labelled">
      <span className={styles.caption} aria-hidden>
        {label}
      </span>
      <ColorButton
        ref={button}
        title={label}
        color={color}
        outline={style === 'outline'}
        open={isOpen}
        disabled={isIdle}
        onClick={() => (isOpen ? close() : editor.dispatch(actions.openModal(modals[style])))}
      />
      {isOpen && (
        <Popover anchor={button} onClose={close}>
          <ColorPicker
            label={label}
            color={color}
            onChangeColor={value => report(changeColor(editor, style, value))}
            onChangeGradientType={type => report(changeGradientType(editor, style, type))}
            onSwap={() => report(swapColors(editor, style))}
          />
        </Popover>
      )}
    </span>
  );
}

/** Many changes are one edit: it is reported when the picker closes, or when the costume is left or saved. */
function useUnreported(isOpen: boolean): (changed: boolean) => void {
  const editor = useEditor();
  // A ref, since a change here needs no new render and the effect's cleanup must see the latest
  // value.
  const hasChanged = useRef(false);
  useEffect(() => {
    if (!isOpen) return undefined;
    const report = (): void => {
      // The editor may have called this before the picker closes. The flag is cleared first, so
      // the second call reports nothing.
      if (!hasChanged.current) return;
      hasChanged.current = false;
      editor.onUpdateImage();
    };
    const done = editor.addUnfinished(report);
    // Runs when the picker closes and also when the control goes away while open.
    return () => {
      done();
      report();
    };
  }, [editor, isOpen]);
  // Commands that changed nothing leave no trace. The others tell the host at once that an edit is
  // under way, long before it is reported.
  return changed => {
    if (!changed) return;
    hasChanged.current = true;
    editor.props.onUnfinishedEdit?.();
  };
}
