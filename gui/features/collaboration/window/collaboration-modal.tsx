/*
 * Shows the collaboration window and picks what stands in it: the room once the store says we are
 * connected, otherwise a wait for approval, a connection in progress or the entrance form. The
 * connection comes from the store, the two waiting states are local. One follows the promise of a
 * join or create, the other follows the service's events.
 */
import {UsersRound} from 'lucide-react';
import {useEffect, useState} from 'react';
import {FormattedMessage, useIntl} from 'react-intl';
import {classes} from '../../../../ui/styles/classes';
import {WindowedModal} from '../../../../ui/windows/windowed-modal';
import {useAppDispatch, useAppSelector} from '../../../base/reducers/app-state';
import {closeCollaborationModal} from '../../../base/reducers/collaboration';
import {AlphaBanner} from './alpha-banner';
import type {Collaboration} from '../../../base/rooms/collaboration';
import styles from './collaboration-modal.module.css';
import {EntranceStep} from './entrance-step';
import {messages} from '../messages';
import type {RoomOperations} from './room-operations';
import {RoomStep} from './room-step';

/** Of the page above and below the window. */
const MARGIN = 40;
/** In a public room, the host's answer is there sooner. */
const PATIENCE = 300;

/**
 * The order of the choices matters. While a host decides, the promise of the join can still be
 * pending, so isConnecting may be true as well; isWaiting is asked first to show the more exact
 * text. The height leaves a margin on small pages: an innerHeight of 600 gives 560, one of 900
 * gives 720.
 */
export function CollaborationModal({service, operations}: {service: Collaboration; operations: RoomOperations}) {
  const {formatMessage} = useIntl();
  const dispatch = useAppDispatch();
  const {modalVisible, isConnected} = useAppSelector(state => state.scratchGui.collaboration);
  const [isConnecting, setIsConnecting] = useState(false);
  const isWaiting = useApproval(service);
  // finally() brings the form back after success and failure alike. The reason for a failure is
  // read from the store, not from this promise.
  const enter = (work: Promise<void>): void => {
    setIsConnecting(true);
    void work.finally(() => setIsConnecting(false));
  };
  return (
    <WindowedModal
      id="collaborationModal"
      contentLabel={formatMessage(messages.title)}
      visible={modalVisible}
      width={600}
      height={Math.min(720, innerHeight - MARGIN)}
      resizable
      centered
      onRequestClose={() => void dispatch(closeCollaborationModal())}
    >
      <div className={styles.modalContent}>
        {isConnected ? (
          <RoomStep service={service} operations={operations} />
        ) : (
          <div className={styles.body}>
            <AlphaBanner />
            {isWaiting ? (
              <Waiting onCancel={operations.cancel} />
            ) : isConnecting ? (
              <Connecting onCancel={operations.cancel} />
            ) : (
              <EntranceStep
                onJoin={code => enter(operations.join(code))}
                onCreate={code => enter(operations.create(code))}
              />
            )}
          </div>
        )}
      </div>
    </WindowedModal>
  );
}

/** Whether the host is thinking about us. */
function useApproval(service: Collaboration): boolean {
  // Turns true only if the approval is still open after PATIENCE: an answer after 100 ms cancels
  // the timer, and the waiting view never flashes up.
  const [isWaiting, setIsWaiting] = useState(false);
  useEffect(() => {
    let timer: ReturnType<typeof setTimeout> | undefined;
    const end = (): void => {
      // Setting the state alone would not do: a timer still running would bring up the waiting
      // view after the answer.
      clearTimeout(timer);
      setIsWaiting(false);
    };
    const stops = [
      service.listen('awaiting-approval', () => {
        // A second event restarts the delay. Otherwise the first timer would be forgotten and
        // end() could no longer stop it.
        clearTimeout(timer);
        timer = setTimeout(() => setIsWaiting(true), PATIENCE);
      }),
      ...(['approval-resolved', 'disconnected', 'connection-failed'] as const).map(event => service.listen(event, end))
    ];
    return () => {
      // Stops a running timer too, so that nothing fires for a service no longer listened to.
      end();
      for (const stop of stops) stop();
    };
  }, [service]);
  return isWaiting;
}

/**
 * Cancelling does not close this view by itself; it goes when the promise given to enter()
 * settles.
 */
const Connecting = ({onCancel}: {onCancel: () => void}) => (
  <div className={classes('empty', styles.calm)} role="status">
    <span className={styles.spinner} />
    <b>
      <FormattedMessage id="gui.collaboration.connecting" defaultMessage="Connecting to room..." />
    </b>
    <button type="button" className="button" onClick={onCancel}>
      <FormattedMessage id="gui.collaboration.cancel" defaultMessage="Cancel" />
    </button>
  </div>
);

const Waiting = ({onCancel}: {onCancel: () => void}) => (
  <div className={classes('empty', styles.calm)} role="status">
    <UsersRound aria-hidden />
    <b>
      <FormattedMessage id="gui.collaboration.waitingApproval" defaultMessage="Waiting for Host Approval" />
    </b>
    <p>
      <FormattedMessage
        id="gui.collaboration.pendingApprovalDescription"
        defaultMessage="Your request to join this private room has been sent to the host. Please wait for approval."
      />
    </p>
    <button type="button" className="button" onClick={onCancel}>
      <FormattedMessage id="gui.collaboration.cancelRequest" defaultMessage="Cancel Request" />
    </button>
  </div>
);
