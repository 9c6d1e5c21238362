/*
 * Lays a full-screen cover over the editor for as long as the shared state says that a room's
 * project is loading. The same state decides what it shows: the host's progress, or a notice that
 * the host is out of reach. While the cover is mounted it also holds back key presses, and its
 * button leaves the room.
 */
import {useEffect, useRef} from 'react';
import {FormattedMessage} from 'react-intl';
import {classes} from '../../../../ui/styles/classes';
import {BlockAnimation} from '../../../panes/stage/block-animation';
import styles from '../../../panes/stage/loader.module.css';
import {useAppSelector} from '../../../base/reducers/app-state';
import {getInstance} from '../../../base/rooms/current';
import {messages} from '../messages';

/**
 * Covers the editor while the room's project comes: what was done meanwhile would be done to another one. The host decides
 * how long that takes, so the way out stays open.
 */
export function CollabLoader() {
  const {isCollabLoading, collabLoadingMessage, hostLoadingProgress, isReconnecting} = useAppSelector(
    state => state.scratchGui.collaboration
  );
  // When loading ends, the cover is unmounted, which also takes its key listener away.
  return (
    isCollabLoading && <Cover message={collabLoadingMessage} progress={hostLoadingProgress} isCutOff={isReconnecting} />
  );
}

function Cover({message, progress, isCutOff}: {message: string | null; progress: number; isCutOff: boolean}) {
  const cover = useRef<HTMLDivElement>(null);
  useEffect(() => {
    // Keys wait like everything else.
    const swallow = (event: KeyboardEvent): void => {
      const target = event.target as Element;
      // Keys inside the cover still work, so the leave button can be reached without a mouse. The
      // target may be the document, which has no closest, hence the optional call.
      if (cover.current?.contains(target) || target.closest?.('.addon-window')) return;
      event.preventDefault();
      event.stopImmediatePropagation();
    };
    // Listening in the capture phase on the window comes before handlers further down. Removal
    // needs the same function and the same flag.
    window.addEventListener('keydown', swallow, true);
    return () => window.removeEventListener('keydown', swallow, true);
  }, []);
  return (
    <div ref={cover} className={classes(styles.background, styles.fullscreen)} role="status">
      <BlockAnimation />
      {isCutOff ? <HostIsAway /> : <Progress message={message} progress={progress} />}
      <button type="button" className="button" onClick={() => getInstance()?.disconnect()}>
        <FormattedMessage {...messages.leaveRoom} />
      </button>
    </div>
  );
}

/** The host may be back in a moment, or never. */
const HostIsAway = () => (
  <>
    <h1 className={styles.title}>
      <FormattedMessage {...messages.reconnecting} />
    </h1>
    <p className={styles.status}>
      <FormattedMessage id="gui.collaboration.hostAway" defaultMessage="The host cannot be reached." />
    </p>
  </>
);

/**
 * At 40 the bar is 40% wide with the number below it. At 0 the text only asks to wait and no
 * number appears, since React renders nothing for false.
 */
function Progress({message, progress}: {message: string | null; progress: number}) {
  return (
    <>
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
    </>
  );
}
