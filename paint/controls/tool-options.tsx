/*
 * Shows the settings that belong to the current mode. Two tables drive it: `numbers` lists numeric
 * fields, and `others` names a component for anything else; ToolOptions looks the mode up in both
 * and renders what it finds. The controls defined here read their values from the paint state and
 * dispatch an action on a change, so they keep no copy of their own. Text alignment goes a step
 * further, since it can concern items of the drawing and then has to report a new image to the
 * editor.
 */
import {Circle, Info, Square, TextAlignCenter, TextAlignEnd, TextAlignStart} from 'lucide-react';
import type {ComponentType} from 'react';
import {defineMessages, FormattedMessage, useIntl, type MessageDescriptor} from 'react-intl';
import {FigurePicker} from './figure-picker';
import {FontMenu} from './font-menu';
import {LiveInput} from './live-input';
import {BitSelectOptions, ReshapeOptions, SelectOptions} from './selection-commands';
import styles from './tool-options.module.css';
import {isPointTextItem} from '../drawing/items';
import {getStyleTargets} from '../drawing/style';
import type {Editor} from '../editor';
import * as actions from '../state/actions';
import type {Mode} from '../state/modes';
import type {PaintState, TextAlignment} from '../state/types';
import {useEditor, usePaint} from '../view/context';
import {ToggleButtons} from '../../ui/controls/toggle-buttons';

/**
 * Labels with equal texts, such as the three for "Smoothing", have separate ids, so their
 * translations can differ. The ids are also the React keys of the number fields, so two options of
 * one mode need different labels.
 */
const labels = defineMessages({
  size: {id: 'paint.modeTools.size', defaultMessage: 'Size'},
  thickness: {id: 'paint.modeTools.thickness', defaultMessage: 'Thickness'},
  brushSimplify: {id: 'paint.modeTools.brushSimplify', defaultMessage: 'Smoothing'},
  eraserSimplify: {id: 'paint.modeTools.eraserSimplify', defaultMessage: 'Smoothing'},
  penSimplify: {id: 'paint.modeTools.penSimplify', defaultMessage: 'Smoothing'},
  cornerSize: {id: 'paint.modeTools.roundedCornerSize', defaultMessage: 'Corner radius'},
  sides: {id: 'paint.modeTools.currentSideCount', defaultMessage: 'Sides'},
  spikes: {id: 'paint.modeTools.spikeRatio', defaultMessage: 'Spikes'},
  circleBrush: {id: 'paint.modeTools.brushCircle', defaultMessage: 'Circle Brush'},
  squareBrush: {id: 'paint.modeTools.brushSquare', defaultMessage: 'Square Brush'},
  outlined: {id: 'paint.modeTools.outlined', defaultMessage: 'Outlined'},
  filled: {id: 'paint.modeTools.filled', defaultMessage: 'Filled'},
  left: {id: 'cv.paint.modeTools.leftAlign', defaultMessage: 'Left'},
  center: {id: 'cv.paint.modeTools.centerAlign', defaultMessage: 'Center'},
  right: {id: 'cv.paint.modeTools.rightAlign', defaultMessage: 'Right'}
});

/**
 * A numeric field as data: `read` takes the value out of the state, and `change` wraps a new one
 * in an action. The members besides these and `label` go to LiveInput unchanged, so whatever is
 * added here must be a prop that it accepts.
 */
interface NumberOption {
  readonly label: MessageDescriptor;
  readonly min: number;
  readonly max: number;
  readonly step?: number;
  readonly read: (state: PaintState) => number;
  readonly change: (value: number) => actions.PaintAction;
}

/**
 * Shared by the bitmap brush, the line and the outlined shapes, so a size chosen in one of them
 * holds for the others too. It has to stand above `numbers`, which uses it while the module loads.
 */
const bitBrushSize: NumberOption = {
  label: labels.size,
  min: 1,
  max: 500,
  read: state => state.bitBrushSize,
  change: actions.changeBitBrushSize
};

/**
 * The order within an array is the order on screen. RECT and ROUNDED_RECT have the same label and
 * limits but read and change separate radii.
 */
const numbers: Partial<Record<Mode, readonly NumberOption[]>> = {
  BRUSH: [
    {label: labels.size, min: 1, max: 500, read: state => state.brushMode.brushSize, change: actions.changeBrushSize},
    {
      label: labels.brushSimplify,
      min: 0,
      max: 100,
      read: state => state.brushMode.simplifySize,
      change: actions.changeSimplifySize
    }
  ],
  ERASER: [
    {label: labels.size, min: 1, max: 500, read: state => state.eraserMode.brushSize, change: actions.changeEraserSize},
    {
      label: labels.eraserSimplify,
      min: 0,
      max: 100,
      read: state => state.eraserMode.simplifySize,
      change: actions.changeEraserSimplifySize
    }
  ],
  PEN: [
    {
      label: labels.penSimplify,
      min: 0,
      max: 100,
      read: state => state.penMode.simplifySize,
      change: actions.changePenSimplifySize
    }
  ],
  RECT: [
    {
      label: labels.cornerSize,
      min: 0,
      max: 1000,
      read: state => state.rectMode.roundedCornerSize,
      change: actions.changeRoundedCornerSize
    }
  ],
  ROUNDED_RECT: [
    {
      label: labels.cornerSize,
      min: 0,
      max: 1000,
      read: state => state.roundedRectMode.roundedCornerSize,
      change: actions.changeRoundedRectCornerSize
    }
  ],
  TRIANGLE: [
    {
      label: labels.sides,
      min: 3,
      max: 100,
      read: state => state.triangleMode.trianglePolyCount,
      change: actions.changeTriangleSideCount
    },
    {
      label: labels.spikes,
      min: 0.01,
      max: 10,
      step: 0.1,
      // Despite its name this is no whole count: it is the ratio labelled "Spikes", and fractions
      // down to 0.01 are valid.
      read: state => state.triangleMode.trianglePointCount,
      change: actions.changeTrianglePointCount
    }
  ],
  BIT_BRUSH: [bitBrushSize],
  BIT_LINE: [bitBrushSize],
  BIT_ERASER: [
    {label: labels.size, min: 1, max: 500, read: state => state.bitEraserSize, change: actions.changeBitEraserSize}
  ]
};

/**
 * ToolOptions renders these without props, so they get what they need from hooks. A mode may be in
 * both tables: BRUSH shows its number fields first, then the shape picker. Those declared further
 * down can be named here because function declarations are hoisted, which arrow functions in
 * constants would not be.
 */
const others: Partial<Record<Mode, ComponentType>> = {
  SELECT: SelectOptions,
  RESHAPE: ReshapeOptions,
  BIT_SELECT: BitSelectOptions,
  BRUSH: BrushShapePicker,
  TEXT: TextOptions,
  BIT_TEXT: TextOptions,
  ARROW: ArrowHint,
  SUSSY: FigurePicker,
  BIT_OVAL: BitmapShapeOptions,
  BIT_RECT: BitmapShapeOptions
};

/** What the current tool lets the user choose. */
export function ToolOptions() {
  const mode = usePaint(state => state.mode);
  // The capital matters, since JSX takes a lower-case name for an HTML element.
  const Other = others[mode];
  // Leaves out the rule as well when there is nothing to set, as for FILL.
  if (!numbers[mode] && !Other) return null;
  return (
    <>
      <hr />
      {numbers[mode]?.map(option => (
        <NumberField key={option.label.id} {...option} />
      ))}
      {Other && <Other />}
    </>
  );
}

/**
 * `limits` gathers min, max and, where given, step. Going from BRUSH to ERASER keeps the size
 * field mounted, since both have the same key; `read` and `change` are then swapped under it, so
 * neither may be remembered from the first render.
 */
function NumberField({label, read, change, ...limits}: NumberOption) {
  const editor = useEditor();
  const value = usePaint(read);
  return (
    <label className={`labelled ${styles.number}`}>
      <FormattedMessage {...label} />
      <LiveInput {...limits} value={value} onSubmit={number => editor.dispatch(change(number))} />
    </label>
  );
}

const Disc = ({size}: {size?: number}) => <Circle size={size} fill="currentColor" />;
const Block = ({size}: {size?: number}) => <Square size={size} fill="currentColor" />;
/**
 * Thicker than the icon's usual stroke of 2, and unfilled, in contrast to `Block`.
 */
const Frame = ({size}: {size?: number}) => <Square size={size} strokeWidth={3} />;

function BrushShapePicker() {
  const editor = useEditor();
  const intl = useIntl();
  const shape = usePaint(state => state.brushMode.brushType);
  const button = (value: string, label: MessageDescriptor, icon: typeof Disc) => ({
    title: intl.formatMessage(label),
    icon,
    isSelected: value === shape,
    handleClick: () => editor.dispatch(actions.changeBrushType(value))
  });
  return (
    <ToggleButtons
      className={styles.toggles}
      buttons={[button('CIRCLE', labels.circleBrush, Disc), button('SQUARE', labels.squareBrush, Block)]}
    />
  );
}

function BitmapShapeOptions() {
  const editor = useEditor();
  const intl = useIntl();
  const isFilled = usePaint(state => state.fillBitmapShapes);
  const button = (value: boolean, label: MessageDescriptor, icon: typeof Disc) => ({
    title: intl.formatMessage(label),
    icon,
    isSelected: value === isFilled,
    handleClick: () => editor.dispatch(actions.setShapesFilled(value))
  });
  // The thickness is the bitmap brush size under another name; `label` must follow the spread to
  // win over "Size". Choosing filled shapes removes the field, but the size stays in the state.
  return (
    <>
      <ToggleButtons
        className={styles.toggles}
        buttons={[button(false, labels.outlined, Frame), button(true, labels.filled, Block)]}
      />
      {!isFilled && <NumberField {...bitBrushSize} label={labels.thickness} />}
    </>
  );
}

/**
 * The order of the keys is the order of the buttons. Each key must be a TextAlignment and have an
 * entry in `labels`, as TextOptions looks both up by it.
 */
const alignments = {left: TextAlignStart, center: TextAlignCenter, right: TextAlignEnd};

function TextOptions() {
  const editor = useEditor();
  const intl = useIntl();
  const current = usePaint(state => state.textAlignment.alignment);
  return (
    <>
      <FontMenu />
      <ToggleButtons
        className={styles.toggles}
        buttons={(Object.keys(alignments) as TextAlignment[]).map(alignment => ({
          title: intl.formatMessage(labels[alignment]),
          icon: alignments[alignment],
          isSelected: alignment === current,
          handleClick: () => align(editor, alignment)
        }))}
      />
    </>
  );
}

/** The text tool aligns the selected text. */
function align(editor: Editor, alignment: TextAlignment): void {
  // Compared before the dispatch, because afterwards the items may already have the new alignment
  // and the difference would be missed. Choosing "center" for text that is already centred gives
  // false, so no image update follows.
  const hasChanged = getStyleTargets(editor.state.textEditTarget).some(
    item => isPointTextItem(item) && !item.guide && item.justification !== alignment
  );
  // Dispatched even if no item differs, so that the state takes the choice without any text to
  // align.
  editor.dispatch(actions.setTextAlignment(alignment));
  if (hasChanged) editor.onUpdateImage();
}

function ArrowHint() {
  return (
    <span className={styles.hint}>
      <Info size={16} aria-hidden />
      <FormattedMessage
        id="paint.modeTools.arrowTipResize"
        defaultMessage="Hold Alt and Shift to resize the arrow head."
      />
    </span>
  );
}
