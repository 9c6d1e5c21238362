/*
 * Shows the names of interface fonts, each written in its own font, as the current choice, as
 * clickable rows and as the history. Selecting and resetting go through useInterfaceFont, and the
 * history comes from a stored setting, so these components hold no state and follow changes made
 * elsewhere.
 */
import {X} from 'lucide-react';
import {useEffect} from 'react';
import {defineMessages, FormattedMessage, useIntl} from 'react-intl';
import {IconButton} from '../../../ui/controls/icon-button';
import {useSetting} from '../../../ui/preferences/setting';
import {fontHistory} from '../../../ui/themes/histories';
import {loadWebFont, popularWebFonts} from '../../../ui/themes/web-fonts';
import {inNamedFont, useInterfaceFont} from './interface-font';
import styles from './fonts.module.css';

const messages = defineMessages({
  remove: {id: 'vn.settings.removeFont', defaultMessage: 'Remove font'}
});

/** The font's name, written in it. */
export function FontName({name}: {name: string}) {
  // Only popular web fonts are fetched just to draw their names. Another name is drawn with
  // whatever the page or the computer already has under it.
  useEffect(() => {
    // Where it cannot be had, the name stands in the usual font.
    if (popularWebFonts().includes(name)) loadWebFont(name).catch(() => {});
  }, [name]);
  return (
    <span style={inNamedFont(name)} title={name}>
      {name}
    </span>
  );
}

export const FontRow = ({name, onClick}: {name: string; onClick: () => void}) => (
  <button type="button" className={styles.row} onClick={onClick}>
    <FontName name={name} />
  </button>
);

/**
 * Without a selection there is nothing to remove, so the button is left out and the default is
 * named instead.
 */
export function SelectedFont() {
  const {selected, reset} = useInterfaceFont();
  const remove = useIntl().formatMessage(messages.remove);
  if (!selected) {
    return (
      <p className={styles.selected}>
        <FormattedMessage id="zp.fonts.default" defaultMessage="Default" />
      </p>
    );
  }
  return (
    <div className={styles.selected}>
      <FontName name={selected} />
      <IconButton icon={X} title={remove} onClick={reset} />
    </div>
  );
}

/**
 * The history holds bare names, without a note of whether a font came from the web or the
 * computer. The click therefore goes to selectRecent, which finds that out, and not to one of the
 * two direct selections.
 */
export function RecentFonts() {
  const {selectRecent} = useInterfaceFont();
  const history = useSetting(fontHistory);
  if (history.length === 0) {
    return (
      <p className="hint">
        <FormattedMessage id="zp.fonts.noRecent" defaultMessage="No recent fonts" />
      </p>
    );
  }
  return history.map(name => <FontRow key={name} name={name} onClick={() => void selectRecent(name)} />);
}
