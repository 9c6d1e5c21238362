/*
 * Renders the row of gradient types and, unless the colour is solid, two buttons for its colours
 * with a swap button between them. The colour itself comes in as a property, and changes of its
 * type or order go back to the owner through callbacks. Which of the two colours is being edited
 * lives in the shared fill state, read and dispatched here directly.
 */
import {ArrowLeftRight} from 'lucide-react';
import {defineMessages, useIntl} from 'react-intl';
import {SwatchIcon} from './color-button';
import styles from './color-picker.module.css';
import {swatchBackground} from './color-values';
import * as actions from '../state/actions';
import type {ColorState, GradientType} from '../state/types';
import {useEditor, usePaint} from '../view/context';

/**
 * The upper-case keys are the gradient types themselves, so a type can be passed straight to the
 * function that names the buttons. A new type needs an entry here and among the icons.
 */
const messages = defineMessages({
  SOLID: {id: 'paint.colorPicker.solid', defaultMessage: 'One color'},
  HORIZONTAL: {id: 'paint.colorPicker.horizontal', defaultMessage: 'From left to right'},
  VERTICAL: {id: 'paint.colorPicker.vertical', defaultMessage: 'From top to bottom'},
  RADIAL: {id: 'paint.colorPicker.radial', defaultMessage: 'From the middle outwards'},
  first: {id: 'paint.colorPicker.first', defaultMessage: 'First color'},
  second: {id: 'paint.colorPicker.second', defaultMessage: 'Second color'},
  swap: {id: 'paint.colorPicker.swap', defaultMessage: 'Swap'}
});

/**
 * CSS backgrounds for the type buttons, in the order in which the buttons appear. They fade from
 * currentColor, so the icons follow the text colour around them.
 */
const icons: Record<GradientType, string> = {
  SOLID: 'currentColor',
  HORIZONTAL: 'linear-gradient(to right, currentColor, transparent)',
  VERTICAL: 'linear-gradient(currentColor, transparent)',
  RADIAL: 'radial-gradient(currentColor, transparent 75%)'
};

interface GradientToolsProps {
  color: ColorState;
  onChangeType: (type: GradientType) => void;
  onSwap: () => void;
}

/** One colour or a gradient, and of a gradient the colour to edit. */
export function GradientTools({color, onChangeType, onSwap}: GradientToolsProps) {
  const editor = useEditor();
  const intl = useIntl();
  const index = usePaint(state => state.fillMode.colorIndex);
  const {primary, secondary, gradientType} = color;
  // Gives title and accessible name together, to be spread onto buttons that hold only an icon.
  const named = (key: keyof typeof messages) => {
    const title = intl.formatMessage(messages[key]);
    return {title, 'aria-label': title};
  };
  // Position 0 stands for the primary colour and 1 for the secondary, the same numbers the state
  // keeps as its index.
  const stop = (at: 0 | 1) => {
    const value = at ? secondary : primary;
    return (
      <button
        type="button"
        className={styles.stop}
        aria-pressed={index === at}
        {...named(at ? 'second' : 'first')}
        style={{background: swatchBackground(value, null, 'SOLID')}}
        onClick={() => editor.dispatch(actions.changeColorIndex(at))}
      >
        <SwatchIcon primary={value} secondary={null} gradientType="SOLID" />
      </button>
    );
  };
  // With a solid colour the second colour has no effect, so the stops and the swap are left out.
  // The index is not reset here when that happens.
  return (
    <>
      <div className={`toggles ${styles.types}`} role="group">
        {(Object.keys(icons) as GradientType[]).map(type => (
          <button
            key={type}
            type="button"
            aria-pressed={type === gradientType}
            {...named(type)}
            onClick={() => onChangeType(type)}
          >
            <i style={{background: icons[type]}} />
          </button>
        ))}
      </div>
      {gradientType !== 'SOLID' && (
        <div className={styles.stops}>
          {stop(0)}
          <button type="button" className="icon-button" {...named('swap')} onClick={onSwap}>
            <ArrowLeftRight size={16} aria-hidden />
          </button>
          {stop(1)}
        </div>
      )}
      <hr />
    </>
  );
}
