/*
 * Mounts the collaboration manager when its window is first opened and keeps it after closing, so
 * a room outlives its window. The loader is mounted from the start.
 */
import {useState} from 'react';
import {lazyComponent} from '../../../../ui/controls/lazy-component';
import {tellNotLoaded} from '../../../base/dialogs/not-loaded';
import {useAppDispatch, useAppSelector} from '../../../base/reducers/app-state';
import {closeCollaborationModal} from '../../../base/reducers/collaboration';
import {CollabLoader} from './collab-loader';

/** What connects people is fetched when somebody first opens its window, and then stays. */
const CollaborationManager = lazyComponent(() => import('./collaboration-manager'));

export function CollaborationOverlay() {
  const dispatch = useAppDispatch();
  const isOpen = useAppSelector(state => state.scratchGui.collaboration.modalVisible);
  const [isWanted, setIsWanted] = useState(false);
  // React allows a component to set its own state while rendering; the check for isWanted prevents
  // a loop.
  if (isOpen && !isWanted) setIsWanted(true);
  return (
    <>
      {isWanted && (
        <CollaborationManager
          onNotLoaded={error => {
            // The window must be closed as well: with isOpen still true, the next render would set
            // isWanted again.
            tellNotLoaded(error);
            dispatch(closeCollaborationModal());
            setIsWanted(false);
          }}
        />
      )}
      <CollabLoader />
    </>
  );
}
