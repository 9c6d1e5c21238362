/*
 * Puts together the window of project details: a sidebar of five pages in two groups, and the page
 * that is selected. It takes one snapshot of the project's sizes and one answer about its last
 * upload, and hands them to the pages that need them, so these agree with each other. The other
 * two pages read the project's record themselves.
 */
import {ChartBarDecreasing, Cpu, FileText, HardDrive, Shapes, type LucideIcon} from 'lucide-react';
import {useMemo, useState} from 'react';
import {defineMessages, useIntl} from 'react-intl';
import {
  Sidebar,
  SidebarContent,
  SidebarGroup,
  SidebarGroupHeader,
  SidebarItem,
  SidebarLayout
} from '../../../ui/windows/modal-sidebar';
import {WindowedModal} from '../../../ui/windows/windowed-modal';
import {useAppDispatch, useAppSelector, useVm} from '../../base/reducers/app-state';
import {closeModal} from '../../base/reducers/modals';
import {BreakdownPage} from './breakdown-page';
import {ContentsPage, OverviewPage, TechnicalPage} from './project-pages';
import {buildSizeReport} from './size-report';
import {StoragePage} from './storage-page';
import {useUpload} from './upload';

export {buildSizeReport, LIMITS} from './size-report';

/**
 * The names of groups and views are also keys here, because the sidebar looks up
 * messages[group.name] and messages[id]. A new view needs an entry under its own name.
 */
const messages = defineMessages({
  title: {id: 'vn.projectMeta.contentLabel', defaultMessage: 'Project details'},
  sections: {id: 'vn.projectMeta.sectionsAriaLabel', defaultMessage: 'Project details sections'},
  about: {id: 'vn.projectMeta.groupProject', defaultMessage: 'Project'},
  analysis: {id: 'vn.projectMeta.groupAnalysis', defaultMessage: 'Analysis'},
  project: {id: 'vn.projectMeta.overview', defaultMessage: 'Overview'},
  contents: {id: 'vn.projectMeta.contents', defaultMessage: 'Contents'},
  technical: {id: 'vn.projectMeta.technical', defaultMessage: 'Technical metadata'},
  optimiser: {id: 'vn.projectMeta.storage', defaultMessage: 'Ovelt storage'},
  breakdown: {id: 'vn.projectMeta.breakdown', defaultMessage: 'Size breakdown'},
  stage: {id: 'gui.stageSelector.stage', defaultMessage: 'Stage'}
});

type View = 'project' | 'contents' | 'technical' | 'optimiser' | 'breakdown';
const groups: Array<{name: 'about' | 'analysis'; views: Array<[View, LucideIcon]>}> = [
  {
    name: 'about',
    views: [
      ['project', FileText],
      ['contents', Shapes],
      ['technical', Cpu]
    ]
  },
  {
    name: 'analysis',
    views: [
      ['optimiser', HardDrive],
      ['breakdown', ChartBarDecreasing]
    ]
  }
];
/**
 * The names alone, to check the view that was asked for.
 */
const views = groups.flatMap(group => group.views.map(([view]) => view));

/** What is known about the shown project. */
export default function ProjectDetails() {
  const {formatMessage} = useIntl();
  const dispatch = useAppDispatch();
  const vm = useVm();
  const asked = useAppSelector(state => state.scratchGui.modals.projectMetadataView);
  // The store may hold no view or a name unknown here; both lead to 'project'. The function runs
  // only when the window mounts, so a later change of asked does not move the user to another
  // page.
  const [view, setView] = useState<View>(() => views.find(one => one === asked) ?? 'project');
  // Raised by the refresh button of the storage page. It is a dependency of the report and the
  // argument of useUpload, so one click renews both.
  const [refreshes, setRefreshes] = useState(0);
  // A snapshot: counting a large project on every change would hold it up.
  // oxlint-disable-next-line react-hooks/exhaustive-deps
  const report = useMemo(() => buildSizeReport(vm, formatMessage(messages.stage)), [vm, refreshes]);
  const upload = useUpload(refreshes);
  // These are only elements; a page's component runs once it is rendered below, where just the
  // selected one is. The type demands a page for each View.
  const pages: Record<View, React.ReactNode> = {
    project: <OverviewPage />,
    contents: <ContentsPage contents={report.contents} />,
    technical: <TechnicalPage />,
    optimiser: <StoragePage report={report} upload={upload} onRefresh={() => setRefreshes(refreshes + 1)} />,
    breakdown: <BreakdownPage report={report} />
  };
  // The key on SidebarContent makes a change of view mount it anew, so no state of the former page
  // carries over.
  return (
    <WindowedModal
      id="projectMetadataModal"
      centered
      contentLabel={formatMessage(messages.title)}
      width={880}
      height={550}
      onRequestClose={() => dispatch(closeModal('projectMetadataModal'))}
    >
      <SidebarLayout>
        <Sidebar ariaLabel={formatMessage(messages.sections)} width="wide">
          {groups.map(group => (
            <SidebarGroup key={group.name}>
              <SidebarGroupHeader label={formatMessage(messages[group.name])} />
              {group.views.map(([id, icon]) => (
                <SidebarItem
                  key={id}
                  icon={icon}
                  label={formatMessage(messages[id])}
                  selected={id === view}
                  onClick={() => setView(id)}
                />
              ))}
            </SidebarGroup>
          ))}
        </Sidebar>
        <SidebarContent key={view}>{pages[view]}</SidebarContent>
      </SidebarLayout>
    </WindowedModal>
  );
}
