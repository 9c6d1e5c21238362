import {useState} from 'react';
import {lazyComponent} from '../../../../ui/controls/lazy-component';
import {useAppSelector} from '../../../base/reducers/app-state';
import {CollabLoader} from './collab-loader';

/** What connects people is fetched when somebody first opens its window, and then stays. */
const CollaborationManager = lazyComponent(() => import('./collaboration-manager'));

export function CollaborationOverlay() {
  const isOpen = useAppSelector(state => state.scratchGui.collaboration.modalVisible);
  const [isWanted, setIsWanted] = useState(false);
  if (isOpen && !isWanted) setIsWanted(true);
  return (
    <>
      {isWanted && <CollaborationManager />}
      <CollabLoader />
    </>
  );
}
