/*
 * Lets the user add one of the computer's fonts to the project by name. The installed families are
 * queried once when the form opens and then filtered by the typed text. Selecting one whose name
 * the font manager accepts opens the playground and the choice of a fallback, and Add passes both
 * names on. No font file is read on this path.
 */
import {CircleAlert} from 'lucide-react';
import {useEffect, useState} from 'react';
import {defineMessages, FormattedMessage, useIntl} from 'react-intl';
import {EmptySearch} from '../../../ui/controls/empty-state';
import {SearchField} from '../../../ui/controls/search-field';
import {Spinner} from '../../../ui/controls/spinner';
import {cssString} from '../../../common/css-string';
import {useVm} from '../../base/reducers/app-state';
import {DEFAULT_FALLBACK, FallbackFontPicker, FontOption, FontPlayground} from './font-fields';
import {ScreenButtons} from './screen-buttons';
import styles from './fonts.module.css';

const messages = defineMessages({
  search: {id: 'zp.fonts.searchPlaceholder', defaultMessage: 'Search fonts...'}
});

/** One that the user's computer has. The project only knows its name. */
export function AddSystemFont({onClose}: {onClose: () => void}) {
  const {fontManager} = useVm().runtime;
  const {formatMessage} = useIntl();
  const installed = useInstalledFonts();
  const [query, setQuery] = useState('');
  // The field shows the chosen font, too, while the list stays as it was searched.
  const [fieldText, setFieldText] = useState('');
  // Typing sets both texts, while selecting a row sets only the field's. After typing 'ari' and
  // selecting Arial, the field says Arial and the list still holds every family with 'ari' in it.
  const search = (typed: string): void => {
    setQuery(typed);
    setFieldText(typed);
  };
  // Typing does not clear it, so the selected font can be filtered out of the list and still be
  // added.
  const [selected, setSelected] = useState<string | null>(null);
  const [fallback, setFallback] = useState(DEFAULT_FALLBACK);
  const text = query.toLowerCase();
  // Matches anywhere in the name, in capitals or small letters. While the fonts are being listed
  // this is empty too, so the messages below look at installed to tell loading, no fonts and no
  // match apart.
  const shown = installed?.filter(family => family.toLowerCase().includes(text)) ?? [];
  // Counts as usable while nothing is selected, so the form does not open with a complaint. Add
  // therefore tests for null separately.
  const isNameUsable = selected === null || fontManager.isValidSystemFont(selected);
  return (
    <>
      <p className={styles.heading}>
        <FormattedMessage id="zp.fonts.system.select" defaultMessage="Select a font from your computer:" />
      </p>
      <SearchField placeholder={formatMessage(messages.search)} value={fieldText} onChange={search} />
      {!installed && (
        <p className="hint">
          <Spinner small />
          <FormattedMessage id="zp.fonts.loading" defaultMessage="Loading fonts..." />
        </p>
      )}
      {shown.length > 0 && (
        <div className={`${styles.list} ${styles.scrolls}`}>
          {shown.map(family => (
            <FontOption
              key={family}
              family={family}
              name={family}
              isSelected={family === selected}
              onClick={() => {
                setSelected(family);
                setFieldText(family);
              }}
            />
          ))}
        </div>
      )}
      {installed?.length === 0 && (
        <p className="hint">
          <FormattedMessage
            id="zp.fonts.noApi"
            defaultMessage="Font list is not available in this browser. Try using Chrome."
          />
        </p>
      )}
      {installed !== null && installed.length > 0 && shown.length === 0 && (
        <EmptySearch query={query} onClear={() => search('')} />
      )}
      {!isNameUsable && (
        <p className="field-message" role="alert">
          <CircleAlert size={16} />
          <FormattedMessage
            id="vn.fonts.nameRefused"
            defaultMessage="Projects can only name fonts in Latin letters, digits, blanks, - and _. Add the font from its file instead."
          />
        </p>
      )}
      {selected !== null && isNameUsable && (
        <>
          <FontPlayground family={`${cssString(selected)}, ${cssString(fallback)}`} />
          <FallbackFontPicker fallback={fallback} onChange={setFallback} />
        </>
      )}
      <ScreenButtons
        onClose={onClose}
        disabled={selected === null || !isNameUsable}
        onAdd={() => {
          // A selection exists here, because Add is disabled without one.
          fontManager.addSystemFont(selected!, fallback);
          onClose();
        }}
      />
    </>
  );
}

/**
 * Optional, as not every browser offers the query, and the call below has to allow for that.
 */
interface LocalFonts {
  queryLocalFonts?(): Promise<Array<{family: string}>>;
}

/** Null while they are being listed. */
function useInstalledFonts(): string[] | null {
  const [families, setFamilies] = useState<string[] | null>(null);
  useEffect(() => {
    // The query can outlast the form, for example while the browser asks for permission. Its
    // answer is then dropped.
    let isShown = true;
    const list = async (): Promise<void> => {
      // Both a missing function and a failed query leave this undefined. That becomes an empty
      // list below and not null, so the form goes on to its hint about the browser and does not
      // keep showing the spinner.
      const fonts = await (window as LocalFonts).queryLocalFonts?.().catch(error => {
        console.warn('Could not query local fonts:', error);
      });
      // The browser reports each style separately, so a family with a regular and a bold style
      // comes twice. The set keeps one of each: Arial, Arial, Verdana becomes Arial, Verdana. This
      // also keeps the row keys unique.
      if (isShown) setFamilies([...new Set(fonts?.map(({family}) => family))].sort());
    };
    void list();
    return () => {
      isShown = false;
    };
  }, []);
  return families;
}
