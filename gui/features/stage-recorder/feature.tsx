/*
 * Puts the video recorder into the menu bar as a button with a window behind it. The component
 * makes one recorder, hands it to the window and follows its phase and the menu bar setting to
 * choose whether and how the button is shown. When the component goes, it disposes of the
 * recorder.
 */
import {Square, Video} from 'lucide-react';
import {useEffect, useState, useSyncExternalStore} from 'react';
import {defineMessages, useIntl} from 'react-intl';
import {useStore} from 'react-redux';
import {lazyComponent} from '../../../ui/controls/lazy-component';
import {getMenuBarSetting, subscribeMenuBarSettings} from '../../../ui/preferences/menu-bar-settings';
import {tellNotLoaded} from '../../base/dialogs/not-loaded';
import type {Feature} from '../../base/feature';
import {useVm, type AppState} from '../../base/reducers/app-state';
import barStyles from '../../base/menu-bar/menu-bar.module.css';
import {canRecord} from './capture';
import {StageRecorder} from './recorder';

const RecorderWindow = lazyComponent(() => import('./recorder-window'));

const messages = defineMessages({
  status: {id: 'vn.mediaRecorder.recordingStatus', defaultMessage: 'Recording status'},
  recordVideo: {id: 'vn.mediaRecorder.recordProjectVideo', defaultMessage: 'Record project video'},
  recording: {id: 'vn.mediaRecorder.recording', defaultMessage: 'Recording'},
  record: {id: 'vn.mediaRecorder.record', defaultMessage: 'Record'}
});

/**
 * Asked once when the module loads, since what the browser can record does not change while the
 * page is open.
 */
const isPossible = canRecord();

/** The recorder goes on while its window is closed, and even when its button is no longer wanted. */
function BarItem() {
  const {formatMessage} = useIntl();
  const vm = useVm();
  const store = useStore<AppState>();
  // The initializer keeps one recorder across renders. The title is read from the store when the
  // recorder asks for it, so a later rename counts.
  const [recorder] = useState(() => new StageRecorder(vm, () => store.getState().scratchGui.projectTitle));
  const [isOpen, setIsOpen] = useState(false);
  // The snapshot is a boolean, so progress within a phase does not render the button anew. The
  // phase "asking" already counts as busy here.
  const isIdle = useSyncExternalStore(recorder.subscribe, () => recorder.state.phase === 'options');
  const isWanted = useSyncExternalStore(subscribeMenuBarSettings, () => getMenuBarSetting('show_media_recorder'));
  useEffect(() => () => recorder.dispose(), [recorder]);
  // Only after the hooks, which React needs in the same order on each render.
  if (!isPossible || (!isWanted && isIdle)) return null;
  const Icon = isIdle ? Video : Square;
  const tooltip = formatMessage(isIdle ? messages.recordVideo : messages.status);
  return (
    <div className={barStyles['menu-bar-item']} data-vn-item="media-recorder">
      <button type="button" className={barStyles.opener} title={tooltip} onClick={() => setIsOpen(true)}>
        <Icon size={16} />
        <span className={barStyles.label}>{formatMessage(isIdle ? messages.record : messages.recording)}</span>
      </button>
      {isOpen && (
        <RecorderWindow
          recorder={recorder}
          onClose={() => setIsOpen(false)}
          onNotLoaded={error => {
            tellNotLoaded(error);
            setIsOpen(false);
          }}
        />
      )}
    </div>
  );
}

export const stageRecorder: Feature = {BarItem};
