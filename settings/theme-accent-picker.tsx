/*
 * Shows one button for each default look and one for each accent, and reports a click through
 * onChangeTheme. It keeps no state: the pressed buttons follow from the theme it is given. Looks
 * are compared by name but accents by their colour, so a theme with a colour that no accent has
 * shows no accent as pressed. Clicks pass an updater, which changes one property of the current
 * theme and not of the one last rendered.
 */
import {CloudMoon, Moon, Sun} from 'lucide-react';
import {FormattedMessage, useIntl, type MessageDescriptor} from 'react-intl';
import {ACCENT_GROUPS, ACCENTS} from '../ui/themes/accents';
import {Theme} from '../ui/themes/theme';
import type {PanelProps} from './community-settings-page';
import styles from './settings-window.module.css';

/**
 * Needs an entry for each key of Theme.defaults. Without one, Icon below would be undefined and
 * React would throw while rendering.
 */
const icons: Record<string, typeof Sun> = {light: Sun, dark: Moon, midnight: CloudMoon};

export function ThemeAccentPicker({theme, onChangeTheme}: PanelProps) {
  const {formatMessage} = useIntl();
  // A theme may have a colour of its own.
  const color = theme.getGuiColors()['looks-secondary'];
  return (
    <>
      <h2 className="section">
        <FormattedMessage id="vn.community.settings.section.theme" defaultMessage="Theme" />
      </h2>
      <div className={styles.modes}>
        {Object.entries(Theme.defaults).map(([gui, {name}]) => {
          // The capital letter matters: JSX takes a lower-case name for an HTML element.
          const Icon = icons[gui];
          return (
            <button
              key={gui}
              type="button"
              className={styles.mode}
              aria-pressed={theme.gui === gui}
              onClick={() => onChangeTheme(current => current.set('gui', gui))}
            >
              <Icon size={24} />
              {formatMessage(name as MessageDescriptor)}
            </button>
          );
        })}
      </div>
      <h2 className="section">
        <FormattedMessage id="zp.menuBar.accent" defaultMessage="Accent" />
      </h2>
      {ACCENT_GROUPS.map(({label, accents}) => (
        <section key={label.id} aria-label={formatMessage(label)}>
          <h3>{formatMessage(label)}</h3>
          <div className={styles.accents}>
            {accents.map(accent => (
              <button
                key={accent}
                type="button"
                className={styles.accent}
                aria-pressed={ACCENTS[accent].guiColors['looks-secondary'] === color}
                onClick={() => onChangeTheme(current => current.set('accent', accent))}
              >
                <span style={{background: ACCENTS[accent].guiColors['looks-secondary']}} />
                {formatMessage(ACCENTS[accent])}
              </button>
            ))}
          </div>
        </section>
      ))}
    </>
  );
}
