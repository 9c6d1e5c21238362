/*
 * Shows a project as editable text and ties one `Workbench` to the life of the component. Effects
 * open and dispose that workbench, pass the theme on to Monaco, and offer the code search while
 * the tab is visible. The parts inside reach the workbench through the provider instead of through
 * props. Leaving takes one path, whether the back button or the parent asks for it: the workbench
 * decides, and then exactly one of the two callbacks runs.
 */
import {ArrowLeft} from 'lucide-react';
import {useCallback, useEffect, useState} from 'react';
import {FormattedMessage} from 'react-intl';
import {Spinner} from '../../../ui/controls/spinner';
import {useLatest} from '../../../ui/hooks/use-latest';
import type {Theme} from '../../../ui/themes/theme';
import type {VM} from '../../../vm/virtual-machine';
import {setCodeSearchProvider} from '../find-bar/registry';
import {createCodeSearch} from './code-search';
import {installConflicts} from './conflicts/conflict-lenses';
import {Explorer} from './explorer/explorer';
import {EditorGroups} from './groups/editor-groups';
import {MergeBanner} from './merge-banner';
import {messages} from './messages';
import {loadMonaco} from './monaco';
import {StatusBar} from './status-bar';
import {TerminalPanel} from './terminal-panel';
import {useBench, WorkbenchProvider} from './use-workbench';
import {Workbench} from './workbench';
import styles from './source-editor.module.css';

interface PlinkenEditorProps {
  vm: VM;
  theme: Theme;
  /** The Code tab is shown. */
  isVisible: boolean;
  /** Turns true to have the text saved, and then `onExit` called. */
  exitRequested: boolean;
  onExit: () => void;
  /** The user stays after all. */
  onStay: () => void;
}

/** The project as text, in place of its blocks. Every save makes it the running project. */
export function PlinkenEditor({vm, theme, isVisible, exitRequested, onExit, onStay}: PlinkenEditorProps) {
  // The initializer runs for the first render only, so the workbench and its unsaved state survive
  // every later render. Another `vm` passed to the same mounted component is not taken up.
  const [workbench] = useState(() => new Workbench(vm));
  const isDark = theme.isDark();

  useEffect(() => {
    // The workbench receives the promise, not the loaded editor, so it can start before Monaco has
    // arrived.
    void workbench.open(loadMonaco().then(installConflicts));
    return () => workbench.dispose();
  }, [workbench]);
  useEffect(() => {
    // All editors of the page have one theme.
    void loadMonaco().then(({editor}) => editor.setTheme(isDark ? 'vs-dark' : 'vs'));
  }, [isDark]);
  useEffect(() => {
    if (!isVisible) return undefined;
    const search = createCodeSearch(workbench);
    setCodeSearchProvider(search);
    return () => {
      // The search is emptied before it is withdrawn, while the provider is still registered.
      search.search('', false);
      setCodeSearchProvider(null);
    };
  }, [workbench, isVisible]);

  // Parents often pass new functions with each render. Reading them through the ref keeps `leave`
  // the same, so the effect below does not leave a second time while `exitRequested` stays true.
  const leaving = useLatest({onExit, onStay});
  const leave = useCallback(async (): Promise<void> => {
    // The callbacks are read after this wait, so the ones of the latest render are called.
    const isLeft = await workbench.leave();
    if (isLeft) leaving.current.onExit();
    else leaving.current.onStay();
  }, [workbench, leaving]);
  useEffect(() => {
    if (exitRequested) void leave();
  }, [exitRequested, leave]);

  return (
    <WorkbenchProvider value={workbench}>
      <div className={styles['plinken-workspace']}>
        <MergeBanner />
        <aside className={styles.explorer}>
          <button type="button" className={styles.back} onClick={() => void leave()}>
            <ArrowLeft size={16} />
            <FormattedMessage {...messages.backToBlocks} />
          </button>
          <Explorer />
        </aside>
        <div className={styles.groups}>
          <EditorGroups />
          <TerminalPanel themeId={theme.id} />
        </div>
        <StatusBar />
        <Loading />
      </div>
    </WorkbenchProvider>
  );
}

function Loading() {
  const isLoading = useBench(state => state.isLoading);
  return (
    isLoading && (
      <div className={styles.loading} role="status">
        <Spinner />
        <FormattedMessage {...messages.preparing} />
      </div>
    )
  );
}
