/*
 * Offers the controls that the two ways of adding a font share: a list to pick the fallback from,
 * selectable rows and a text area to try a font in. The chosen family is not kept here; the caller
 * passes it in and gets a new one through a callback. The one piece of state is the playground's
 * sample text. Fonts reach the elements as CSS values: a row quotes a single family name, while
 * the playground takes a finished family list.
 */
import {Check} from 'lucide-react';
import {useState} from 'react';
import {defineMessages, FormattedMessage, useIntl} from 'react-intl';
import {classes} from '../../../ui/styles/classes';
import {inFont, inNamedFont} from './interface-font';
import styles from './fonts.module.css';

/** Those that every editor of projects has, by family name. */
const fallbackFonts = defineMessages({
  'Sans Serif': {id: 'zp.fonts.fallback.sansSerif', defaultMessage: 'Sans Serif'},
  Serif: {id: 'zp.fonts.fallback.serif', defaultMessage: 'Serif'},
  Handwriting: {id: 'zp.fonts.fallback.handwriting', defaultMessage: 'Handwriting'},
  Marker: {id: 'zp.fonts.fallback.marker', defaultMessage: 'Marker'},
  Curly: {id: 'zp.fonts.fallback.curly', defaultMessage: 'Curly'},
  Pixel: {id: 'zp.fonts.fallback.pixel', defaultMessage: 'Pixel'},
  Scratch: {id: 'zp.fonts.fallback.scratch', defaultMessage: 'Scratch'}
});
/**
 * Has to be one of the keys above, or the picker would open with no row marked.
 */
export const DEFAULT_FALLBACK = 'Sans Serif';

/**
 * The callback gets the family key, such as 'Handwriting', and never the translated label, so the
 * stored fallback does not depend on the language.
 */
export function FallbackFontPicker({fallback, onChange}: {fallback: string; onChange: (font: string) => void}) {
  const {formatMessage} = useIntl();
  return (
    <>
      <p className={styles.heading}>
        <FormattedMessage
          id="zp.fonts.fallback"
          defaultMessage="Choose a fallback font to use if the font fails to load or is deleted:"
        />
      </p>
      <div className={styles.list}>
        {Object.entries(fallbackFonts).map(([family, name]) => (
          <FontOption
            key={family}
            family={family}
            name={formatMessage(name)}
            isSelected={family === fallback}
            onClick={() => onChange(family)}
          />
        ))}
      </div>
    </>
  );
}

/**
 * The family sets the font of the label and the name its text. They can differ, as with the
 * translated fallbacks.
 */
export const FontOption = ({
  family,
  name,
  isSelected,
  onClick
}: {
  family: string;
  name: string;
  isSelected: boolean;
  onClick: () => void;
}) => (
  <button
    type="button"
    className={classes(styles.row, isSelected && styles.chosen)}
    aria-pressed={isSelected}
    onClick={onClick}
  >
    <span style={inNamedFont(family)}>{name}</span>
    {isSelected && <Check size={16} />}
  </button>
);

/** To try a font with any text. */
export function FontPlayground({family}: {family: string}) {
  // Typed text stays when another family is passed in, so fonts can be compared with the same
  // words.
  const [text, setText] = useState('The quick brown fox jumps over the lazy dog.');
  return (
    <div className={styles.playground} style={inFont(family)}>
      <textarea
        className="field"
        aria-label={text}
        placeholder="The quick brown fox jumps over the lazy dog."
        value={text}
        onChange={event => setText(event.target.value)}
      />
    </div>
  );
}
