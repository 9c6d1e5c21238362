/*
 * Shows a full-screen cover with the host's progress while a collaboration project loads, and
 * holds back the keyboard for that time. `CollabLoader` reads the state from the store and mounts
 * `Cover` only while loading; mounting and unmounting `Cover` adds and removes the key listener.
 */
import {useEffect} from 'react';
import {FormattedMessage} from 'react-intl';
import {classes} from '../../ui/styles/classes';
import {BlockAnimation} from '../components/stage/block-animation';
import styles from '../components/stage/loader.module.css';
import {useAppSelector} from '../reducers/app-state';

/** Covers the editor while the room's project comes: what was done meanwhile would be done to another one. */
export function CollabLoader() {
  const {isCollabLoading, collabLoadingMessage, hostLoadingProgress} = useAppSelector(
    state => state.scratchGui.collaboration
  );
  return isCollabLoading && <Cover message={collabLoadingMessage} progress={hostLoadingProgress} />;
}

function Cover({message, progress}: {message: string | null; progress: number}) {
  useEffect(() => {
    // Keys wait like everything else.
    const swallow = (event: KeyboardEvent): void => {
      // Keys typed in an addon window still work. The target can also be the document, which has
      // no `closest`, hence the optional call.
      if ((event.target as Element).closest?.('.addon-window')) return;
      event.preventDefault();
      event.stopImmediatePropagation();
    };
    // Capturing on the window comes before listeners on the elements inside. Removal needs the
    // same `true`, or the listener would stay.
    window.addEventListener('keydown', swallow, true);
    return () => window.removeEventListener('keydown', swallow, true);
  }, []);
  // Until progress rises above 0, the text only asks to wait and no percentage is shown.
  return (
    <div className={classes(styles.background, styles.fullscreen)} role="status">
      <BlockAnimation />
      <h1 className={styles.title}>
        {message ?? <FormattedMessage id="vn.collabLoader.waitingForHost" defaultMessage="Waiting for host..." />}
      </h1>
      <p className={styles.status}>
        {progress > 0 ? (
          <FormattedMessage id="vn.collabLoader.hostLoading" defaultMessage="Host is loading project..." />
        ) : (
          <FormattedMessage id="vn.collabLoader.pleaseWait" defaultMessage="Please wait" />
        )}
      </p>
      <div className={classes('progress', styles.progress)}>
        <span style={{width: `${progress}%`}} />
      </div>
      <p className={styles.detail}>{progress > 0 && `${progress}%`}</p>
    </div>
  );
}
