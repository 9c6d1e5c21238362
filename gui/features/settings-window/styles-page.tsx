/*
 * Draws a section of choices for each entry of a table, and in each choice a miniature of the tabs
 * or the window it stands for. The current values come from the theme in the app state, and a
 * click dispatches a theme with the new styles, so the page keeps no state of its own. React
 * renders each miniature into a hidden element, and an effect clones it into a shadow root beside
 * its style sheets. That border keeps the looks from styling one another or the rest of the page.
 */
import {Code, Paintbrush} from 'lucide-react';
import {useEffect, useRef} from 'react';
import {FormattedMessage, useIntl, type MessageDescriptor} from 'react-intl';
import {getAllStyleSettings, styleSheetOf, type LookId} from '../../../ui/themes/looks/tab-and-window-looks';
import windowSheet from '../../../ui/windows/window.css?inline';
import {useAppDispatch, useAppSelector} from '../../base/reducers/app-state';
import {setTheme} from '../../base/reducers/editor/theme';
import {Choice, Choices} from './choices';
import {SectionHeader} from './section-page';
import previewSheet from './look-preview.css?inline';
import styles from './settings.module.css';

interface Picker {
  id: LookId;
  label: MessageDescriptor;
  options: Array<{value: string; label: MessageDescriptor}>;
}

/**
 * An id is the key under which a choice stands in the theme's styles, and a value is both what is
 * stored there and what styleSheetOf receives. If one is renamed, a theme that holds the old value
 * shows no choice as selected.
 */
const pickers: Picker[] = [
  {
    id: 'tab-style',
    label: {id: 'vn.settingsModal.tabStyle', defaultMessage: 'Tab Style'},
    options: [
      {value: 'vantelle', label: {id: 'vn.settingsModal.tabStyle.vantelle', defaultMessage: 'Vantelle'}},
      {value: 'zepharion', label: {id: 'vn.settingsModal.tabStyle.zepharion', defaultMessage: 'Zepharion'}},
      {value: 'velloran', label: {id: 'vn.settingsModal.tabStyle.velloran', defaultMessage: 'Velloran'}}
    ]
  },
  {
    id: 'tab-looks',
    label: {id: 'vn.settingsModal.tabLooks', defaultMessage: 'Tab Looks'},
    options: [
      {value: 'default', label: {id: 'vn.settingsModal.tabLooks.default', defaultMessage: 'Default'}},
      {value: 'icon-only', label: {id: 'vn.settingsModal.tabLooks.iconOnly', defaultMessage: 'Icon Only'}},
      {value: 'text-only', label: {id: 'vn.settingsModal.tabLooks.textOnly', defaultMessage: 'Text Only'}}
    ]
  },
  {
    id: 'window-style',
    label: {id: 'vn.settingsModal.windowStyle', defaultMessage: 'Window Style'},
    options: [
      {value: 'vantelle', label: {id: 'vn.settingsModal.windowStyle.vantelle', defaultMessage: 'Vantelle'}},
      {value: 'macos', label: {id: 'vn.settingsModal.windowStyle.macos', defaultMessage: 'macOS'}},
      {value: 'windows10', label: {id: 'vn.settingsModal.windowStyle.windows10', defaultMessage: 'Windows 10'}}
    ]
  }
];

/** The shapes of tabs and windows. */
export default function StylesPage() {
  const theme = useAppSelector(state => state.scratchGui.theme.theme);
  const dispatch = useAppDispatch();
  const {formatMessage} = useIntl();
  // The theme's own styles come last and win; a look it does not name falls back to
  // getAllStyleSettings. A theme with only 'tab-style' thus takes 'tab-looks' and 'window-style'
  // from there. A click writes this merged set back with one value replaced, so the other looks
  // are then fixed in the theme too.
  const looks = {...getAllStyleSettings(), ...theme.appearance.styles};
  return (
    <>
      <SectionHeader title={{id: 'vn.settings.stylesHeader', defaultMessage: 'Styles'}} />
      {pickers.map(({id, label, options}) => (
        <section key={id} aria-label={formatMessage(label)}>
          <h3 className={styles.subheading}>{formatMessage(label)}</h3>
          <Choices>
            {options.map(option => (
              <Choice
                key={option.value}
                name={formatMessage(option.label)}
                isSelected={looks[id] === option.value}
                onClick={() => dispatch(setTheme(theme.setAppearance({styles: {...looks, [id]: option.value}})))}
              >
                <LookPreview id={id} choice={option.value} />
              </Choice>
            ))}
          </Choices>
        </section>
      ))}
    </>
  );
}

/** The editor's own elements, small, in a tree of their own in which only this look's sheet applies. */
function LookPreview({id, choice}: {id: LookId; choice: string}) {
  const host = useRef<HTMLSpanElement>(null);
  const template = useRef<HTMLSpanElement>(null);
  useEffect(() => {
    // An element takes only one shadow root and attachShadow throws on a second call, so a later
    // run of the effect fills the root that is already there.
    const root = host.current!.shadowRoot ?? host.current!.attachShadow({mode: 'open'});
    const style = document.createElement('style');
    // Between rules of equal weight the later one wins, so the sheet of the look has to come last.
    style.textContent = windowSheet + previewSheet + styleSheetOf(id, choice);
    // The nodes are cloned, not moved, because React still owns those in the template and would
    // fail to find them at its next update. Replacing all children also drops the sheet of the
    // former choice.
    root.replaceChildren(style, ...[...template.current!.children].map(child => child.cloneNode(true)));
  }, [id, choice]);
  // React sees the host as empty and so leaves the shadow tree alone. Both tab pickers share one
  // template and differ only in the sheet that is added.
  return (
    <>
      <span ref={host} aria-hidden />
      <span ref={template} hidden>
        {id === 'window-style' ? <Window /> : <Tabs />}
      </span>
    </>
  );
}

/**
 * One tab is selected and one is not, so that a look can show both states. The words have a span
 * of their own beside the icon, which lets a sheet hide either.
 */
const Tabs = () => (
  <span className="strip gui_tab-list">
    <span className="tab gui_tab_ gui_is-selected">
      <Code size={16} />
      <span>
        <FormattedMessage id="gui.gui.codeTab" defaultMessage="Code" />
      </span>
    </span>
    <span className="tab gui_tab_">
      <Paintbrush size={16} />
      <span>
        <FormattedMessage id="gui.gui.costumesTab" defaultMessage="Costumes" />
      </span>
    </span>
  </span>
);

/**
 * Paths on a grid of 12 by 12: 'M2 6h8' is a level line from 2 to 10 at half the height. The keys
 * end up in the class names, and their order is the order of the buttons.
 */
const windowButtons = {minimize: 'M2 6h8', maximize: 'M2 2h8v8H2z', close: 'M2 2l8 8M10 2l-8 8'};

const Window = () => (
  <span className="screen">
    <span className="addon-window fits-content">
      <span className="addon-window-header">
        <span className="addon-window-title">
          <FormattedMessage id="zp.settingsModal.title" defaultMessage="Settings" />
        </span>
        <span className="addon-window-controls">
          {Object.entries(windowButtons).map(([name, path]) => (
            <span key={name} className={`addon-window-btn addon-window-btn-${name}`}>
              <svg viewBox="0 0 12 12">
                <path d={path} />
              </svg>
            </span>
          ))}
        </span>
      </span>
      <span className="addon-window-content">
        <span className="text" />
        <span className="text" />
      </span>
    </span>
  </span>
);
