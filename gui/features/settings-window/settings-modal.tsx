/*
 * Draws the settings dialog, with the groups of pages in a sidebar and the chosen page next to it.
 * The id in `shown` marks the sidebar item and selects the page, and it changes through a click
 * there or a request that comes in by `followPageRequests`. A second state says whether the list
 * or the page is in front, which the style sheet gets as a class. The back button returns to the
 * list without giving up the chosen page.
 */
import {ArrowLeft} from 'lucide-react';
import {useEffect, useState} from 'react';
import {FormattedMessage, useIntl} from 'react-intl';
import {
  Sidebar,
  SidebarContent,
  SidebarGroup,
  SidebarGroupHeader,
  SidebarItem,
  SidebarLayout
} from '../../../ui/windows/modal-sidebar';
import {WindowedModal} from '../../../ui/windows/windowed-modal';
import {useAppDispatch} from '../../base/reducers/app-state';
import {closeSettingsModal} from '../../base/reducers/modals';
import {ErrorBoundary} from '../../opening-and-saving/error-boundary';
import {followPageRequests, takeSettingsModalInitialView} from './first-page';
import {settingsGroups} from './pages';
import styles from './settings.module.css';

/**
 * Used only when the window is higher than 600: at 800 the dialog is 550 high, at 600 it is 600 -
 * 2 * 50 = 500.
 */
const HEIGHT = 550;
/** A low page, such as one that has the editor in it, keeps this much free above and below. */
const LOW_PAGE = 600;
const FREE = 50;

/** Every preference of the editor. The pages keep their values where the features have them. */
export default function SettingsModal() {
  const dispatch = useAppDispatch();
  const {formatMessage} = useIntl();
  // Passed as a function, so that later renders do not take the request again.
  const [asked] = useState(takeSettingsModalInitialView);
  const [shown, setShown] = useState(asked ?? 'general');
  const [collapsed, setCollapsed] = useState<Readonly<Record<string, boolean>>>({});
  // Without a request the list comes first, although `general` is already chosen behind it.
  const [isListShown, setIsListShown] = useState(asked === undefined);
  const open = (id: string): void => {
    setShown(id);
    setIsListShown(false);
  };
  // The `open` of the first render can stay in use, because it calls nothing but state setters.
  useEffect(() => followPageRequests(open), []);
  const groups = settingsGroups.filter(group => group.isOffered?.() ?? true);
  // Undefined when the id is unknown or its group is not offered; the content then has just the
  // back button.
  const page = groups.flatMap(group => group.pages).find(({id}) => id === shown);
  return (
    <WindowedModal
      id="settingsModal"
      centered
      contentLabel={formatMessage({id: 'zp.settingsModal.title', defaultMessage: 'Settings'})}
      width={880}
      height={innerHeight > LOW_PAGE ? HEIGHT : innerHeight - 2 * FREE}
      onRequestClose={() => dispatch(closeSettingsModal())}
    >
      <SidebarLayout className={isListShown ? styles.listShown : styles.pageShown}>
        <Sidebar
          width="wide"
          className={styles.sidebar}
          ariaLabel={formatMessage({id: 'vn.settings.ariaLabel', defaultMessage: 'Settings sections'})}
        >
          {groups.map(({id: group, title, pages}) => (
            <SidebarGroup key={group}>
              <SidebarGroupHeader
                collapsible
                collapsed={collapsed[group]}
                label={formatMessage(title)}
                onClick={() => setCollapsed({...collapsed, [group]: !collapsed[group]})}
              />
              {!collapsed[group] &&
                pages.map(({id, title: name, icon}) => (
                  <SidebarItem
                    key={id}
                    icon={icon}
                    label={formatMessage(name)}
                    selected={id === shown}
                    onClick={() => open(id)}
                  />
                ))}
            </SidebarGroup>
          ))}
        </Sidebar>
        {/* Each page begins at its top. */}
        <SidebarContent key={shown} className={styles.page}>
          <button type="button" className={styles.back} onClick={() => setIsListShown(true)}>
            <ArrowLeft size={18} />
            <FormattedMessage id="vn.settingsModal.back" defaultMessage="Back" />
          </button>
          <ErrorBoundary action="Settings">{page && <page.Page />}</ErrorBoundary>
        </SidebarContent>
      </SidebarLayout>
    </WindowedModal>
  );
}
