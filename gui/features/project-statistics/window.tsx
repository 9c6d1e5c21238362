/*
 * Draws a window with a sidebar of pages that share one snapshot of the project's statistics. The
 * snapshot is taken on mount and replaced when the VM reports a change or when the refresh item is
 * clicked. One table of pages feeds both the sidebar and the content next to it. Choosing a script
 * runs the other way: the page hands the script up, the window closes, the code is brought up, and
 * then the workspace scrolls to the block. The page to open with is kept outside the component, so
 * it outlives the window.
 */
import {Award, Blocks, LayoutDashboard, RefreshCw, ScrollText, Shapes, type LucideIcon} from 'lucide-react';
import {useCallback, useEffect, useState, type ComponentType} from 'react';
import {FormattedMessage, useIntl, type MessageDescriptor} from 'react-intl';
import {Sidebar, SidebarContent, SidebarFooter, SidebarItem, SidebarLayout} from '../../../ui/windows/modal-sidebar';
import {WindowedModal} from '../../../ui/windows/windowed-modal';
import {settingsStore} from '../../base/addon-settings/settings-store';
import {ScratchBlocksLoader} from '../../base/workspace/scratch-blocks-loader';
import type {VM} from '../../../vm/virtual-machine';
import {WorkspaceNavigator} from '../../base/workspace/workspace-navigator';
import {useAppDispatch, useVm} from '../../base/reducers/app-state';
import {closeModal} from '../../base/reducers/modals';
import {showBlocks} from '../../base/code-tab';
import {statisticsPages, type StatisticsPage} from './first-page';
import {MarksPage} from './marks-page';
import {Code, Overview, Scripts, Sprites, type PageProps} from './pages';
import {collectProjectStatistics, type ProjectStatistics, type ScriptStatistics} from './statistics';
import {texts} from './texts';
import styles from './project-statistics.module.css';

/**
 * Milliseconds without a new event before the project is counted again. Events at 0, 100 and 200
 * ms restart the wait twice and lead to one count at 500 ms.
 */
const PAUSE = 300;

interface Page {
  id: StatisticsPage;
  /** It is part of this addon. */
  addon?: string;
  icon: LucideIcon;
  label: MessageDescriptor;
  /**
   * It has to name a number, because the sidebar casts the value without checking it. A count of 0
   * is turned into undefined, so the item is then given no count.
   */
  count?: keyof ProjectStatistics;
  Content: ComponentType<PageProps>;
}

/**
 * The order here is the order in the sidebar. The first entry also stands in for a page that is
 * not offered, so it must not depend on an addon.
 */
const pages: Page[] = [
  {id: 'overview', icon: LayoutDashboard, label: texts.overview, Content: Overview},
  {id: 'code', icon: Blocks, label: texts.code, count: 'blockCount', Content: Code},
  {id: 'scripts', icon: ScrollText, label: texts.scripts, count: 'scriptCount', Content: Scripts},
  {id: 'sprites', icon: Shapes, label: texts.sprites, count: 'spriteCount', Content: Sprites},
  {id: 'marks', addon: 'simple-project-analyzer', icon: Award, label: texts.marks, Content: MarksPage}
];
/** How large and how complex the project's code is. */
export default function ProjectStatisticsWindow() {
  const vm = useVm();
  const dispatch = useAppDispatch();
  const {formatMessage} = useIntl();
  const [statistics, refresh] = useStatistics(vm);
  const offered = pages.filter(({addon}) => !addon || settingsStore.getAddonEnabled(addon));
  // Read on mount only. Writing to statisticsPages.first later affects the next opening, not this
  // one.
  const [shown, setShown] = useState(statisticsPages.first);
  // The remembered page may be missing: with 'marks' kept and its addon turned off since, the
  // overview is drawn instead.
  const {Content, label} = offered.find(({id}) => id === shown) ?? offered[0];
  const title = formatMessage(texts.title);
  // An ordinary close passes no page, so the next opening starts at the overview. Only showScript
  // passes one.
  const close = (page: StatisticsPage = 'overview'): void => {
    // Whoever looks at a script comes back to where it was listed.
    statisticsPages.first = page;
    dispatch(closeModal('project-complexity'));
  };
  const showScript = async ({targetId, id}: ScriptStatistics): Promise<void> => {
    close(shown);
    // The window is already closed here, so without the blocks there is nothing left to do.
    if (!(await showBlocks())) return;
    // The window has gone and the code is there.
    setTimeout(() => {
      // Asked inside the timer, so that the answer still holds when get() is called right after
      // it.
      if (ScratchBlocksLoader.isLoaded()) {
        new WorkspaceNavigator(vm, ScratchBlocksLoader.get()).scrollBlockIntoView({targetId, id});
      }
    }, 120);
  };
  return (
    <WindowedModal
      id="project-complexity"
      contentLabel={title}
      width={860}
      height={620}
      minWidth={640}
      minHeight={420}
      maxWidth={1100}
      maxHeight={900}
      centered
      onRequestClose={() => close()}
    >
      <SidebarLayout>
        <Sidebar
          ariaLabel={title}
          footer={
            <SidebarFooter>
              <SidebarItem
                icon={RefreshCw}
                label={formatMessage({id: 'block-count/refresh', defaultMessage: 'Refresh'})}
                onClick={refresh}
              />
            </SidebarFooter>
          }
        >
          {offered.map(page => (
            <SidebarItem
              key={page.label.id}
              icon={page.icon}
              label={formatMessage(page.label)}
              count={(page.count && (statistics[page.count] as number)) || undefined}
              selected={page.id === shown}
              onClick={() => setShown(page.id)}
            />
          ))}
        </Sidebar>
        <SidebarContent>
          <h2 className={styles.heading}>
            <FormattedMessage {...label} />
          </h2>
          <Content statistics={statistics} onShowScript={showScript} />
        </SidebarContent>
      </SidebarLayout>
    </WindowedModal>
  );
}

function useStatistics(vm: VM): [ProjectStatistics, () => void] {
  // Passed as a function, so the project is counted once on mount and not on every render.
  const [statistics, setStatistics] = useState(() => collectProjectStatistics(vm.runtime));
  // Keeps its identity while the VM stays the same. Otherwise the effect below would unsubscribe
  // and subscribe again after each render.
  const refresh = useCallback(() => setStatistics(collectProjectStatistics(vm.runtime)), [vm]);
  useEffect(() => {
    let timer: ReturnType<typeof setTimeout>;
    const refreshSoon = (): void => {
      clearTimeout(timer);
      timer = setTimeout(refresh, PAUSE);
    };
    vm.on('PROJECT_CHANGED', refreshSoon);
    vm.on('PROJECT_LOADED', refreshSoon);
    // Clearing the timer keeps a waiting count from running after the window has gone. The
    // listeners are removed by the same function reference they were added with.
    return () => {
      clearTimeout(timer);
      vm.off('PROJECT_CHANGED', refreshSoon);
      vm.off('PROJECT_LOADED', refreshSoon);
    };
  }, [vm, refresh]);
  return [statistics, refresh];
}
