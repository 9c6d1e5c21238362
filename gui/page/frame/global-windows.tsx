/*
 * Starts the services that live as long as the editor and shows the windows that the store asks
 * for. On mount the restore points and each feature with a start function get the store, and their
 * cleanups run on unmount. After that the modal flags drive the rest: a set flag mounts the
 * matching lazy window, wrapped so that it can read what it was asked for. A window whose code
 * fails to load is reported and closed again.
 */
import {useEffect} from 'react';
import {useStore} from 'react-redux';
import {features} from '../features';
import {useAppSelector, useVm, type AppState} from '../../base/reducers/app-state';
import {InlineAlertToasts} from '../alerts/alerts-list';
import {AskedFor} from '../../../ui/windows/asked-for';
import {tellNotLoaded} from '../../base/dialogs/not-loaded';
import {closeModal} from '../../base/reducers/modals';
import {NotificationContainer} from '../../../ui/notices/notification-stack';
import {SimpleDialogContainer} from '../../base/dialogs/simple-dialog';
import {ProjectThemePrompt} from '../overlays/project-theme-prompt';
import {useExtensionProblems, useMissingBlocks, useMissingFiles} from '../../opening-and-saving/recovery/load-problems';
import {restorePoints} from '../../opening-and-saving/restore-points/controller';
import {lazyWindows} from './lazy-windows';

/** Notices, questions, and every window whose flag in the store is set. */
export function GlobalWindows() {
  // Besides the flags by window id this holds lastAsked, which belongs to one window. The others
  // get null, so none reads a question meant for another.
  const flags = useAppSelector(state => state.scratchGui.modals);
  const store = useStore<AppState>();
  const vm = useVm();
  useEffect(() => restorePoints.start(store), [store]);
  useEffect(() => {
    // A feature may have no start, or one that returns nothing, a single cleanup or a list of
    // them. flatMap makes one flat list of all that.
    const ends = features.flatMap(feature => feature.start?.({vm, store}) ?? []);
    return () => {
      for (const end of ends) end();
    };
  }, [vm, store]);
  useExtensionProblems();
  useMissingFiles();
  useMissingBlocks();
  return (
    <>
      <NotificationContainer />
      <InlineAlertToasts />
      {lazyWindows
        .filter(({id}) => flags[id])
        .map(({id, Window}) => (
          <AskedFor key={id} value={flags.lastAsked?.id === id ? flags.lastAsked : null}>
            <Window
              onNotLoaded={error => {
                tellNotLoaded(error);
                // The flag has to be cleared as well, or the store would go on counting the window
                // as open although nothing could be shown.
                store.dispatch(closeModal(id));
                // The load of a project waits until its warning has been read.
                if (id === 'unknownPlatformModal') {
                  store.getState().scratchGui.zp.platformMismatchDetails.callback?.();
                }
              }}
            />
          </AskedFor>
        ))}
      <ProjectThemePrompt />
      <SimpleDialogContainer />
    </>
  );
}
