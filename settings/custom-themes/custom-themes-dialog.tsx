/*
 * Frames the custom themes panel: the row of tabs, a status line and an alert window around the
 * tab that is open. What must outlive a tab is kept here, namely the open tab, the edited theme
 * and both texts, and the tabs change it through callbacks they get as props. Moving between tabs
 * goes through open, and work that can fail goes through attempt.
 */
import {CircleCheck} from 'lucide-react';
import {useEffect, useState} from 'react';
import {FormattedMessage, useIntl, type MessageDescriptor} from 'react-intl';
import {useSetting} from '../../ui/preferences/setting';
import type {CustomTheme} from '../../ui/themes/custom-theme';
import {customThemes} from '../../ui/themes/theme-library';
import {endPreview} from '../../ui/themes/theme-preview';
import {SimpleDialog} from '../../ui/windows/simple-dialog';
import type {PanelProps} from '../community-settings-page';
import {CreateTab} from './create-tab';
import {ImportExportTab} from './import-export-tab';
import {LibraryTab} from './library-tab';
import styles from './custom-themes.module.css';

type TabId = 'library' | 'create' | 'import';

/**
 * In the order shown. Editing has no entry, as it is the create tab opened with a theme.
 */
const tabs: Array<{id: TabId; label: MessageDescriptor}> = [
  {id: 'library', label: {id: 'vn.customThemes.tab.library', defaultMessage: 'Library'}},
  {id: 'create', label: {id: 'vn.customThemes.tab.create', defaultMessage: 'Create'}},
  {id: 'import', label: {id: 'vn.customThemes.tab.importExport', defaultMessage: 'Import / Export'}}
];

/** What the tabs share. */
export interface TabProps extends PanelProps {
  /** By name. */
  themes: CustomTheme[];
  /** Runs what can fail, and says so. */
  attempt: (act: () => unknown, describe: (message: string) => string) => Promise<void>;
  /**
   * Shows a line above the open tab without leaving it; an empty text hides the line.
   */
  tell: (status: string) => void;
  /** In a window, until the user has seen it. */
  warn: (problem: string) => void;
  /** Back to the library, with a word about what was done. */
  finish: (status?: string) => void;
}

/** The user's own themes: to keep, make, change and share. */
export function CustomThemesDialog(props: PanelProps) {
  const [tab, setTab] = useState<TabId>('library');
  const [edited, setEdited] = useState<CustomTheme | null>(null);
  const [status, setStatus] = useState('');
  const [problem, setProblem] = useState('');
  const {formatMessage} = useIntl();
  // toSorted makes a copy, so the array held by the setting is not reordered.
  const themes = useSetting(customThemes).toSorted((a, b) => a.name.localeCompare(b.name));
  // However the panel goes away, the theme from before comes back.
  useEffect(() => {
    // Closing or leaving the page does not run React's clean-up, so the event covers that case and
    // the returned function covers unmounting.
    window.addEventListener('pagehide', endPreview);
    return () => {
      window.removeEventListener('pagehide', endPreview);
      endPreview();
    };
  }, []);

  // Calling it without a theme sets edited back to null. The uuid of edited is the key of
  // CreateTab, so going from one theme to another, or to none, starts with fresh fields.
  const open = (id: TabId, theme: CustomTheme | null = null): void => {
    endPreview();
    setTab(id);
    setEdited(theme);
    setStatus('');
  };
  const shared: TabProps = {
    ...props,
    themes,
    tell: setStatus,
    warn: setProblem,
    // Takes plain and async acts alike, since await passes other values through. The promise
    // resolves after a failed act too, so callers can tidy up behind it, as the import does with
    // its busy flag.
    async attempt(act, describe) {
      try {
        await act();
      } catch (error) {
        setProblem(describe((error as Error).message));
      }
    },
    finish(text = '') {
      // open clears the status, so the text has to be set after it.
      open('library');
      setStatus(text);
    }
  };
  return (
    <>
      <h2 className="section">
        <FormattedMessage id="vn.community.settings.customThemes" defaultMessage="Custom themes" />
      </h2>
      <div className={styles.tabs} role="tablist">
        {tabs.map(({id, label}) => (
          <button
            key={id}
            type="button"
            className={styles.tab}
            role="tab"
            aria-selected={id === tab}
            onClick={() => open(id)}
          >
            {formatMessage(label)}
            {id === 'library' && themes.length > 0 && <span className="count">{themes.length}</span>}
          </button>
        ))}
      </div>
      {status && (
        <p className={styles.status} role="status">
          <CircleCheck size={16} />
          {status}
        </p>
      )}
      {tab === 'library' && (
        <LibraryTab {...shared} onCreate={() => open('create')} onEdit={theme => open('create', theme)} />
      )}
      {tab === 'create' && <CreateTab key={edited?.uuid} {...shared} edited={edited} />}
      {tab === 'import' && <ImportExportTab {...shared} />}
      {problem && (
        <SimpleDialog
          type="alert"
          title={formatMessage({id: 'zp.alertWindowTitle', defaultMessage: 'Alert'})}
          message={problem}
          onOk={() => setProblem('')}
          onCancel={() => setProblem('')}
        />
      )}
    </>
  );
}
