/*
 * Fetches a project whenever the store enters a fetching state with an id, and passes the result
 * on to the store. Props for hosts, token and id go into guiStorage and the store first. The fetch
 * runs in an effect that may be overtaken by a newer request, so it compares itself with the
 * latest state after each long wait before it replaces anything. Work that would be lost is kept
 * first, and a failed fetch is explained once a project is showing.
 */
import {useEffect, useRef} from 'react';
import {defineMessages, useIntl} from 'react-intl';
import {useStore} from 'react-redux';
import {restorePointAPI} from '../../storage/restore-point-api';
import {addresses} from '../../ui/desktop/brand';
import {guiLog} from '../../ui/desktop/gui-log';
import {NotificationSystem} from '../../ui/notices/notification-system';
import {confirmDeletion} from '../base/dialogs/simple-dialogs';
import {hasWorkToLose, keepSafe, whenShowing} from './load-project';
import {guiStorage} from '../base/page-vm';
import {defaultTitle} from './project-title';
import {useChange} from '../../ui/hooks/use-change';
import {useLatest} from '../../ui/hooks/use-latest';
import {useAppDispatch, useAppSelector, useVm, type AppState} from '../base/reducers/app-state';
import {activateTab, BLOCKS_TAB_INDEX} from '../base/reducers/editor/editor-tab';
import {setProjectTitle} from '../base/reducers/editor/project-title';
import {openRestorePointModal} from '../base/reducers/modals';
import {
  isCreatingNew,
  isFetchingWithId,
  isLoading,
  isShowingProject,
  onFetchedProjectData,
  reportProjectError,
  setProjectId
} from '../base/reducers/project-state';
import type {EditorWrapper} from '../base/editor-props';
import {clearOneShotParams, fetchProject} from './address-sources';

const messages = defineMessages({
  replaceTitle: {id: 'vn.git.replaceHistory.title', defaultMessage: 'Replace the history?'},
  replaceYes: {id: 'vn.git.replaceHistory.yes', defaultMessage: 'Replace it'},
  replaceRepository: {
    id: 'zp.projectFetcher.replaceRepository',
    defaultMessage: 'This address clones a repository, which replaces the one that the editor keeps. Replace it?'
  },
  notFetched: {
    id: 'vn.projectFetcher.notFetched',
    defaultMessage: 'The project could not be fetched from Ovelt. What you last did here is in the restore points.'
  },
  notReached: {
    id: 'vn.projectFetcher.notReached',
    defaultMessage: 'The project could not be fetched from Ovelt. Check your connection, then open it again.'
  }
});

/** Fetches the project that the store asks for by its id, or the page's address by other means. */
export const ProjectFetcherHOC: EditorWrapper = Inner =>
  function ProjectFetcher(props) {
    const {projectHost = addresses.scratchProjects, assetHost = addresses.ownAssetMirror, projectToken = ''} = props;
    const {projectId: givenId} = props;
    const dispatch = useAppDispatch();
    const store = useStore<AppState>();
    const vm = useVm();
    const intl = useIntl();
    const {loadingState, projectId} = useAppSelector(state => state.scratchGui.projectState);
    const isEmbedded = useAppSelector(state => state.scratchGui.mode.isEmbedded);
    /** The title of a project that would be lost. */
    const changedTitle = useAppSelector(state => (hasWorkToLose(state) ? state.scratchGui.projectTitle : null));
    // Lets the fetch below read present values after its waits without having them as
    // dependencies; a new title or language would otherwise start the fetch again.
    const latest = useLatest({intl, isEmbedded, changedTitle, loadingState, projectId});
    const hasFetched = useRef(false);
    const isFetching = isFetchingWithId(loadingState);

    // React runs a component's effects in the order of their declaration, so these settings are in
    // place before the fetch effect of the same commit starts.
    useEffect(() => guiStorage.setProjectHost(projectHost), [projectHost]);
    useEffect(() => guiStorage.setProjectToken(projectToken), [projectToken]);
    useEffect(() => guiStorage.setAssetHost(assetHost), [assetHost]);
    useEffect(() => {
      guiStorage.setTranslatorFunction((message, values) =>
        intl.formatMessage(message, values as Record<string, string>)
      );
    }, [intl]);
    useEffect(() => {
      if (givenId) dispatch(setProjectId(String(givenId)));
    }, [givenId, dispatch]);

    // The address tells where the shown project comes from, as long as that one is shown.
    useEffect(
      () =>
        vm.listen('PROJECT_LOADED', () => {
          if (vm.lastLoad.cause !== 'fetch') clearOneShotParams();
        }),
      [vm]
    );

    useEffect(() => {
      if (!isFetching || projectId === null) return;
      const {
        intl: {formatMessage},
        isEmbedded: isInFrame
      } = latest.current;
      // The user wants a new project, not that of the address again.
      if (hasFetched.current && loadingState === 'FETCHING_NEW_DEFAULT') clearOneShotParams();
      // Both must still match. If id 7 is asked for while id 5 is being fetched, the latest id is
      // 7, and the result for 5 is dropped.
      const isWanted = (): boolean =>
        latest.current.loadingState === loadingState && latest.current.projectId === projectId;
      const load = async (): Promise<void> => {
        const {data, title, failure} = await fetchProject(projectId, isInFrame, () =>
          confirmDeletion(
            formatMessage(messages.replaceTitle),
            formatMessage(messages.replaceRepository),
            undefined,
            formatMessage(messages.replaceYes)
          )
        );
        // Read after the fetch, so that edits made while it ran count too. The test is against
        // null because an empty title can still belong to work worth keeping.
        if (isWanted() && latest.current.changedTitle !== null) await keepSafe(vm, latest.current.changedTitle);
        // Keeping the work takes time as well, and the request may have been overtaken in between.
        if (!isWanted()) return;
        // Set once a result is accepted, so the first default project still gets the address with
        // its parameters.
        hasFetched.current = true;
        dispatch(setProjectTitle(title ?? formatMessage(defaultTitle)));
        dispatch(onFetchedProjectData(data, loadingState, projectId)!);
        // A failure comes along with data, which has been passed on by now; what follows just
        // tells the user about it.
        if (failure === undefined) return;
        guiLog.error('The project could not be fetched from the platform:', failure);
        await whenShowing(store);
        // A list of restore points that cannot be read counts as empty, so the user still gets a
        // message, the one about the connection.
        const {restorePoints} = await restorePointAPI.getAllRestorePoints().catch(() => ({restorePoints: []}));
        const hasPoints = restorePoints.length > 0;
        NotificationSystem.error(formatMessage(hasPoints ? messages.notFetched : messages.notReached), 0);
        if (hasPoints) dispatch(openRestorePointModal());
      };
      // Whatever load throws ends up in the project state as an error for this id, not as an
      // unhandled rejection.
      load().catch(error => {
        guiLog.error(error);
        dispatch(reportProjectError(error, projectId));
      });
    }, [isFetching, loadingState, projectId, vm, latest, dispatch, store]);

    // Looks at the step from loading or creating to showing, so a tab that the user picks later is
    // left alone.
    useChange(loadingState, (state, before) => {
      const isNew = isShowingProject(state) && (isLoading(before) || isCreatingNew(before));
      // Whoever gets a new copy of the project works on where they are.
      if (isNew && vm.lastLoad.project === vm.lastLoad.number) dispatch(activateTab(BLOCKS_TAB_INDEX));
    });

    return <Inner {...props} fetchingProject={isFetching} />;
  };
