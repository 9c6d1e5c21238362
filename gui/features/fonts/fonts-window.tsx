/*
 * Builds the window where the font of the interface is picked from the web, the history or the
 * computer, with the project's own fonts below. Interface choices go through useInterfaceFont into
 * the theme, and the line with the selected font reads them back from there. The web search is the
 * asynchronous part: typing changes the query, a delayed request fetches names, and the answer is
 * stored together with its query, which tells a current answer from an old one.
 */
import {useEffect, useState} from 'react';
import {defineMessages, FormattedMessage, useIntl} from 'react-intl';
import {EmptySearch} from '../../../ui/controls/empty-state';
import {SearchField} from '../../../ui/controls/search-field';
import {guiLog} from '../../../ui/desktop/gui-log';
import {popularWebFonts, searchWebFonts} from '../../../ui/themes/web-fonts';
import {AddonWindow} from '../../../ui/windows/addon-window';
import {useAppDispatch} from '../../base/reducers/app-state';
import {closeModal} from '../../base/reducers/modals';
import {FontRow, RecentFonts, SelectedFont} from './font-lists';
import {useInterfaceFont} from './interface-font';
import {ProjectFonts} from './project-fonts';
import styles from './fonts.module.css';

const messages = defineMessages({
  title: {id: 'vn.fonts.windowTitle', defaultMessage: 'Fonts'},
  reset: {id: 'vn.fonts.resetToDefault', defaultMessage: 'Reset to default font'},
  searchWeb: {id: 'zp.fonts.googleFontsSearch', defaultMessage: 'Search Google Fonts...'},
  localName: {id: 'vn.fonts.systemFontSearch', defaultMessage: 'Enter font name...'}
});

/**
 * Also the key of this window in the feature's table and the name given to closeModal. The three
 * must agree, or the window could not be opened or closed.
 */
export const FONTS_WINDOW = 'vn-fonts-window';
/**
 * In pixels. The window starts in the middle of the page, but its top never starts above 1: with a
 * page 600 high, (600 - 650) / 2 is -25, and 1 is used, which keeps the title bar in reach.
 */
const [WIDTH, HEIGHT] = [520, 650];
/**
 * Milliseconds without a change of the query before the search is sent.
 */
const SEARCH_DELAY = 300;
/**
 * How many popular fonts stand in for results while nothing is searched.
 */
const MOST_POPULAR = 5;

/** Where the fonts of the interface and of the project are chosen. Stays open when the settings close. */
export default function FontsWindow() {
  const dispatch = useAppDispatch();
  return (
    <AddonWindow
      id={FONTS_WINDOW}
      className={FONTS_WINDOW}
      title={useIntl().formatMessage(messages.title)}
      width={WIDTH}
      height={HEIGHT}
      x={(innerWidth - WIDTH) / 2}
      y={Math.max((innerHeight - HEIGHT) / 2, 1)}
      minWidth={420}
      minHeight={360}
      onClose={() => dispatch(closeModal(FONTS_WINDOW))}
      onMinimize={() => dispatch(closeModal(FONTS_WINDOW))}
    >
      <FontsManager />
    </AddonWindow>
  );
}

/**
 * Reset is offered even when no font is selected; it then writes the same empty choice again.
 */
function FontsManager() {
  const {reset} = useInterfaceFont();
  return (
    <div className={styles.manager}>
      <h2 className="section">
        <FormattedMessage id="zp.fonts.selectedFont" defaultMessage="Selected font" />
      </h2>
      <div className={styles.line}>
        <SelectedFont />
        <button type="button" className="button" title={useIntl().formatMessage(messages.reset)} onClick={reset}>
          <FormattedMessage id="zp.fonts.reset" defaultMessage="Reset" />
        </button>
      </div>
      <h2 className="section">
        <FormattedMessage id="zp.fonts.recentlyUsed" defaultMessage="Recently used" />
      </h2>
      <RecentFonts />
      <h2 className="section">
        <FormattedMessage id="zp.fonts.googleFonts" defaultMessage="Google Fonts" />
      </h2>
      <WebFonts />
      <h2 className="section">
        <FormattedMessage id="vn.fonts.localFonts" defaultMessage="Local Fonts" />
      </h2>
      <LocalFont />
      <ProjectFonts />
    </div>
  );
}

function WebFonts() {
  const {selectWebFont} = useInterfaceFont();
  const {formatMessage} = useIntl();
  const [query, setQuery] = useState('');
  const {found, isSearching} = useWebFontSearch(query.trim());
  // Blanks alone count as no search, so they show the popular fonts and not an empty result.
  const shown = query.trim() ? found : popularWebFonts().slice(0, MOST_POPULAR);
  // The field is cleared only once the font has loaded and been selected. After a failure the
  // query and its results stay, so another font can be tried at once.
  const add = (name: string): void => {
    selectWebFont(name).then(
      () => setQuery(''),
      error => guiLog.error('Error loading Google Font:', error)
    );
  };
  return (
    <>
      <SearchField
        placeholder={formatMessage(messages.searchWeb)}
        value={query}
        onChange={setQuery}
        onKeyDown={event => {
          // An input method uses Enter to confirm the text being composed, and that press must not
          // pick a font. With no names to choose from, Enter does nothing.
          if (event.key === 'Enter' && !event.nativeEvent.isComposing && shown.length > 0) add(shown[0]);
        }}
      />
      {isSearching && (
        <p className="hint">
          <FormattedMessage id="zp.fonts.searching" defaultMessage="Searching…" />
        </p>
      )}
      {!isSearching && shown.length === 0 && <EmptySearch query={query} onClear={() => setQuery('')} />}
      {!isSearching && shown.map(name => <FontRow key={name} name={name} onClick={() => add(name)} />)}
    </>
  );
}

/** Searches when the user has stopped typing. */
function useWebFontSearch(query: string): {found: string[]; isSearching: boolean} {
  // Holds the names together with the query they answer, which makes a separate loading flag
  // needless. With 'rob' answered and 'robo' typed, the two queries differ and isSearching is true
  // until the answer for 'robo' is stored.
  const [answer, setAnswer] = useState<{query: string; found: string[]}>({query: '', found: []});
  useEffect(() => {
    // An empty query sends nothing. The last answer stays stored, but isSearching is false and the
    // caller shows the popular fonts.
    if (!query) return undefined;
    // Clearing the timer stops a search that has not been sent. This flag covers one already under
    // way, whose late answer would otherwise replace that of a newer query.
    let isWanted = true;
    const delay = setTimeout(async () => {
      const found = await searchWebFonts(query);
      if (isWanted) setAnswer({query, found});
    }, SEARCH_DELAY);
    return () => {
      isWanted = false;
      clearTimeout(delay);
    };
  }, [query]);
  return {found: answer.found, isSearching: query !== '' && answer.query !== query};
}

/**
 * The name is not compared with the fonts on the computer. It goes into the theme as typed,
 * without the blanks around it.
 */
function LocalFont() {
  const {selectSystemFont} = useInterfaceFont();
  const {formatMessage} = useIntl();
  const [name, setName] = useState('');
  return (
    <form
      className={styles.line}
      onSubmit={event => {
        // Without this the browser would submit the form itself and load the page anew.
        event.preventDefault();
        if (!name.trim()) return;
        selectSystemFont(name.trim());
        setName('');
      }}
    >
      <input
        className={`field ${styles.wide}`}
        aria-label={formatMessage(messages.localName)}
        placeholder={formatMessage(messages.localName)}
        value={name}
        onChange={event => setName(event.target.value)}
      />
      <button className="button" disabled={!name.trim()}>
        <FormattedMessage id="vn.fonts.useLocalFont" defaultMessage="Use" />
      </button>
    </form>
  );
}
