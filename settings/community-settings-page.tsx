/*
 * Shows a sidebar of settings sections beside the panel of the selected one. A fixed table
 * supplies the label, icon and component of each section, and the page keeps the selected entry in
 * its state. The theme is read once here and handed to whichever panel is shown, so a change made
 * in a panel returns through the page and redraws it.
 */
import {Gamepad2, Palette, PanelTop, SwatchBook, type LucideIcon} from 'lucide-react';
import {useState, type ComponentType} from 'react';
import {FormattedMessage, useIntl, type MessageDescriptor} from 'react-intl';
import type {Theme} from '../ui/themes/theme';
import {SidebarItem} from '../ui/windows/modal-sidebar';
import {useCurrentTheme, type ChangeTheme} from './current-theme';
import {CustomThemesDialog} from './custom-themes/custom-themes-dialog';
import {MenuBarPanel} from './menu-bar-panel';
import {ProjectThemesPanel} from './project-themes-panel';
import {ThemeAccentPicker} from './theme-accent-picker';
import styles from './settings-window.module.css';

/**
 * The contract for a component used as a section. A panel that needs neither value can ignore
 * them.
 */
export interface PanelProps {
  theme: Theme;
  onChangeTheme: ChangeTheme;
}

/**
 * The id serves as the React key in the sidebar and so must be unique. The label is a descriptor,
 * translated only when the page is drawn.
 */
interface Section {
  id: string;
  label: MessageDescriptor;
  icon: LucideIcon;
  Panel: ComponentType<PanelProps>;
}

/**
 * The order here is the order in the sidebar, and the first entry is open at the start. The table
 * stays outside the component so that its objects keep their identity between renders, on which
 * the comparison with the selected section relies.
 */
const sections: readonly Section[] = [
  {
    id: 'theme',
    icon: Palette,
    Panel: ThemeAccentPicker,
    label: {id: 'vn.community.settings.section.theme', defaultMessage: 'Theme'}
  },
  {
    id: 'project-themes',
    icon: Gamepad2,
    Panel: ProjectThemesPanel,
    label: {id: 'vn.community.settings.section.project-themes', defaultMessage: 'Project themes'}
  },
  {
    id: 'custom-themes',
    icon: SwatchBook,
    Panel: CustomThemesDialog,
    label: {id: 'vn.community.settings.section.custom-themes', defaultMessage: 'Custom themes'}
  },
  {
    id: 'menu-bar',
    icon: PanelTop,
    Panel: MenuBarPanel,
    label: {id: 'vn.community.settings.section.menu-bar', defaultMessage: 'Menu bar'}
  }
];

/** The settings that hold in every window of the application. */
export function CommunitySettingsPage() {
  const [theme, onChangeTheme] = useCurrentTheme();
  // Holds the table entry itself and not its id. Choosing another section changes the component
  // type, so React unmounts the old panel and its local state is lost.
  const [shown, setShown] = useState(sections[0]);
  // Gives plain strings, which an attribute such as aria-label needs, where FormattedMessage would
  // give an element.
  const {formatMessage} = useIntl();
  return (
    <div className={styles.page}>
      <header>
        <h1>
          <FormattedMessage id="vn.community.settings.title" defaultMessage="Settings" />
        </h1>
        <p>
          <FormattedMessage
            id="vn.community.settings.lead"
            defaultMessage="These settings apply across all of Ovelt, including the editor and site."
          />
        </p>
      </header>
      <nav aria-label={formatMessage({id: 'vn.community.settings.ariaLabel', defaultMessage: 'Settings sections'})}>
        {sections.map(section => (
          <SidebarItem
            key={section.id}
            icon={section.icon}
            label={formatMessage(section.label)}
            selected={section === shown}
            onClick={() => setShown(section)}
          />
        ))}
      </nav>
      <main className={`card ${styles.panel}`}>
        <shown.Panel theme={theme} onChangeTheme={onChangeTheme} />
      </main>
    </div>
  );
}
