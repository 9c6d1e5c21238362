/*
 * Names the platform that a project was made with and holds back the way on for a second, so that
 * a stray click does not accept it. The platform and a callback come from the store. A timer sets
 * canClose, and from then on the button and the window's own close request do the same thing: run
 * the callback, then close. Closing the window therefore counts as agreement.
 */
import {useEffect, useState} from 'react';
import {FormattedMessage, useIntl} from 'react-intl';
import {APP_NAME} from '../../../ui/desktop/brand';
import {useAppDispatch, useAppSelector} from '../../base/reducers/app-state';
import {closeUnknownPlatformModal} from '../../base/reducers/modals';
import {WindowedModal} from '../../../ui/windows/windowed-modal';
import styles from '../project-windows.module.css';

/** Time to see what is being agreed to. */
const READING_TIME = 1000;

/** Holds a project of another program until the user has read that it may not work here. */
export default function PlatformWarningWindow() {
  const {platform, callback} = useAppSelector(state => state.scratchGui.zp.platformMismatchDetails);
  const dispatch = useAppDispatch();
  // State and not a plain variable, because the button has to be drawn again once it may be used.
  const [canClose, setCanClose] = useState(false);
  useEffect(() => {
    const timer = setTimeout(() => setCanClose(true), READING_TIME);
    // A window that goes before the second is over takes its timer with it. One that is mounted
    // anew starts with a full wait.
    return () => clearTimeout(timer);
  }, []);
  const close = (): boolean => {
    // The disabled button does not cover the window's own close request; this does. A request
    // after 400 ms ends here, with neither callback nor dispatch.
    if (!canClose) return false;
    // Comes before the closing: if the callback throws, the window stays.
    callback?.();
    dispatch(closeUnknownPlatformModal());
    return true;
  };
  // Either part may be missing. "A" and "b" give "A (b)", one alone stands by itself, and without
  // both "(?)" is shown.
  const {name, url} = platform ?? {};
  return (
    <WindowedModal
      id="unknownPlatformModal"
      contentLabel={useIntl().formatMessage({id: 'zp.unknownPlatform.title', defaultMessage: 'Unknown Platform'})}
      width={480}
      height={280}
      minHeight={240}
      centered
      minimizable={false}
      maximizable={false}
      onRequestClose={close}
    >
      <div className={styles.page}>
        <p>
          <FormattedMessage
            id="zp.unknownPlatform.1"
            defaultMessage="The project was made using a different platform:"
          />
        </p>
        <p className={styles.platform}>{name && url ? `${name} (${url})` : name || url || '(?)'}</p>
        <p>
          <FormattedMessage
            id="zp.unknownPlatform.2"
            defaultMessage={
              'Compatibility with {APP_NAME} is not guaranteed. You can continue at your own risk, but ' +
              'we may not be able to help if you encounter any problems.'
            }
            values={{APP_NAME}}
          />
        </p>
        <div className={styles.buttons}>
          <button type="button" className="button button-primary" disabled={!canClose} onClick={close}>
            <FormattedMessage id="zp.unknownPlatform.continue" defaultMessage="I understand" />
          </button>
        </div>
      </div>
    </WindowedModal>
  );
}
