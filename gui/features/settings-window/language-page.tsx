/*
 * Lets the user pick the editor's language from a menu. A choice is saved as the chosenLanguage
 * preference and dispatched to the store, and the menu shows the store's locale.
 */
import {useIntl} from 'react-intl';
import {SelectMenu} from '../../../ui/controls/select-menu';
import {chosenLanguage, supportedLocales} from '../../../ui/locales/languages';
import {useAppDispatch, useAppSelector} from '../../base/reducers/app-state';
import {selectLocale} from '../../base/reducers/locales';
import {SectionHeader} from './section-page';
import styles from './settings.module.css';

const title = {id: 'gui.menuBar.language', defaultMessage: 'Language'};
/**
 * Built once when the module loads. The locale's key is the value and its own name the label, so
 * the names do not change with the interface language.
 */
const options = Object.entries(supportedLocales).map(([value, {name}]) => ({value, label: name}));

export function LanguagePage() {
  const locale = useAppSelector(state => state.locales.locale);
  const dispatch = useAppDispatch();
  const {formatMessage} = useIntl();
  return (
    <>
      <SectionHeader title={title} />
      <SelectMenu
        ariaLabel={formatMessage(title)}
        options={options}
        value={locale}
        onChange={chosen => {
          // Both steps are needed: the dispatch alone would leave the preference at the old
          // language.
          chosenLanguage.set(chosen);
          dispatch(selectLocale(chosen));
        }}
      />
      <p className={`hint ${styles.below}`}>
        {formatMessage({
          id: 'vn.settings.languageHelp',
          defaultMessage: 'Changes the language of the editor interface.'
        })}
      </p>
    </>
  );
}
