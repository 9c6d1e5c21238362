/*
 * Offers a row of fixed colours and a free colour input, and keeps no state: a choice goes out
 * through `onChange`, and the pressed swatch changes only once the parent passes the new `color`
 * back in.
 */
import {useIntl} from 'react-intl';
import styles from './custom-procedures.module.css';

/** Blocks in this colour carry none of their own. */
export const DEFAULT_BLOCK_COLOR = '#FF6680';

/**
 * Values must be in capitals, because the current colour is converted to capitals before the
 * comparison. The browser's colour input reports small letters: '#4c97ff' becomes '#4C97FF' and
 * marks Motion as pressed.
 */
const blockColorSwatches = {
  'My Blocks': DEFAULT_BLOCK_COLOR,
  Motion: '#4C97FF',
  Looks: '#9966FF',
  Sound: '#CF63CF',
  Events: '#FFBF00',
  Control: '#FFAB19',
  Sensing: '#5CB1D6',
  Operators: '#59C059',
  Variables: '#FF8C1A',
  Lists: '#FF661A',
  Pen: '#0FBD8C',
  Red: '#FF4D4D'
};

export function BlockColorPicker({color, onChange}: {color: string; onChange: (color: string) => void}) {
  const intl = useIntl();
  const label = intl.formatMessage({id: 'gui.customProcedures.blockColor', defaultMessage: 'Block color'});
  return (
    <div className={styles.colors} role="group" aria-label={label}>
      <span>{label}</span>
      {Object.entries(blockColorSwatches).map(([name, swatch]) => (
        <button
          key={name}
          type="button"
          className={styles.swatch}
          style={{backgroundColor: swatch}}
          title={name}
          aria-label={name}
          aria-pressed={color.toUpperCase() === swatch}
          onClick={() => onChange(swatch)}
        />
      ))}
      <input
        type="color"
        className={styles['free-color']}
        title={intl.formatMessage({id: 'gui.customProcedures.customColor', defaultMessage: 'Custom color'})}
        value={color}
        onChange={event => onChange(event.target.value)}
      />
    </div>
  );
}
