/*
 * Draws the general settings' rows for framerate, cloud variable server, stage size and storing
 * settings in the project. The rows take their present values from the app's store and keep no
 * copy of their own. Where a change goes differs by row: a framerate is handed to the VM and
 * nothing is dispatched here, a cloud server goes into the page's query string and the store, and
 * a stage size goes to the VM, the store and then the project. Typed input is checked here before
 * it is passed on. The stage size and storing rows draw nothing when the editor is embedded.
 */
import {TriangleAlert} from 'lucide-react';
import {FormattedMessage, useIntl} from 'react-intl';
import {withUsualSigns} from '../../../common/full-width';
import {clamp} from '../../../common/numbers';
import {BufferedInput} from '../../../ui/controls/buffered-input';
import {Checkbox} from '../../../ui/controls/checkbox';
import {SettingRow, SwitchRow} from '../../../ui/controls/setting-row';
import {APP_NAME} from '../../../ui/desktop/brand';
import {useSetting} from '../../../ui/preferences/setting';
import {classes} from '../../../ui/styles/classes';
import {queuedPrompt} from '../../base/dialogs/page-dialogs';
import {useAppDispatch, useAppSelector, useVm} from '../../base/reducers/app-state';
import {isStandardStage, setCustomStageSize} from '../../base/reducers/editor/custom-stage-size';
import {FAST_FRAMERATE, setCloudHost, STANDARD_FRAMERATE} from '../../base/reducers/zp';
import {DocsLink} from './docs-link';
import {storesTheme, storeSettingsInProject, storeStageSizeSoon} from './project-options';
import {replaceQueryString} from './replace-query-string';
import styles from './settings.module.css';

/**
 * Inclusive, and a limit that refuses: 500 is accepted, while 501 is turned down and not lowered
 * to 500.
 */
const HIGHEST_FRAMERATE = 500;
/**
 * A limit that corrects: a side of 5000 becomes 4096.
 */
const LONGEST_SIDE = 4096;
/** From here on a stage costs more than full screen would show of it. */
const LARGE_SIDE = 1000;

/** Null for what is no framerate. */
export function readFramerate(answer: string | null): number | null {
  // parseFloat reads the number a text starts with, so "60 fps" gives 60 and "fast" gives NaN. A
  // null answer is read as empty text and gives NaN too.
  const framerate = parseFloat(withUsualSigns(answer ?? ''));
  // NaN fails both comparisons and so ends as null, as do 0, negative numbers and anything over
  // the limit. Fractions are kept: 29.97 stays 29.97.
  return framerate > 0 && framerate <= HIGHEST_FRAMERATE ? framerate : null;
}

/**
 * The switch is on for every framerate other than the standard one, so a custom 45 shows as on.
 * Turning it off sets the standard framerate, and turning it on again sets the fast one, not the
 * 45 from before.
 */
export function Framerate() {
  const vm = useVm();
  const framerate = useAppSelector(state => state.scratchGui.zp.framerate);
  const {formatMessage} = useIntl();
  // Offers the present framerate as the prompt's starting text. The click handler discards the
  // promise with void, since nothing waits for the answer.
  const customize = async (): Promise<void> => {
    const question = formatMessage({id: 'zp.menuBar.newFramerate', defaultMessage: 'New framerate:'});
    const chosen = readFramerate(await queuedPrompt(question, String(framerate)));
    // A null answer and one that is no valid framerate end the same way: the framerate stays as it
    // was and no message is shown.
    if (chosen !== null) vm.setFramerate(chosen);
  };
  return (
    <SwitchRow
      label={formatMessage({id: 'zp.settingsModal.fps', defaultMessage: '60 FPS (Custom FPS)'})}
      checked={framerate !== STANDARD_FRAMERATE}
      onChange={isFast => vm.setFramerate(isFast ? FAST_FRAMERATE : STANDARD_FRAMERATE)}
      help={
        <>
          <FormattedMessage
            id="zp.settingsModal.fpsHelp"
            defaultMessage="Runs scripts 60 times per second instead of 30. Most projects will not work properly with this enabled. You should try Interpolation with 60 FPS mode disabled if that is the case. {customFramerate}."
            values={{
              customFramerate: (
                <button type="button" className={styles.link} onClick={() => void customize()}>
                  <FormattedMessage
                    id="zp.settingsModal.fpsHelp.customFramerate"
                    defaultMessage="Click to use a framerate other than 30 or 60"
                  />
                </button>
              )
            }}
          />{' '}
          <DocsLink slug="custom-fps" />
        </>
      }
    />
  );
}

/**
 * The address is checked, written to the query string and then to the store, whose value the field
 * shows.
 */
export function CloudServer() {
  const host = useAppSelector(state => state.scratchGui.zp.cloudHost);
  const dispatch = useAppDispatch();
  const {formatMessage} = useIntl();
  const label = formatMessage({id: 'zp.settingsModal.cloudVariableServer', defaultMessage: 'Cloud Variable Server'});
  const change = (address: string): void => {
    if (address && !/^wss?:\/\//.test(address)) return;
    // Starting from the present query keeps the page's other parameters, and set replaces an
    // earlier cloud_host where append would add a second.
    const query = new URLSearchParams(location.search);
    query.set('cloud_host', address);
    replaceQueryString(query);
    dispatch(setCloudHost(address));
  };
  return (
    <SettingRow
      label={label}
      help={formatMessage({
        id: 'zp.settingsModal.cloudVariableServerHelp',
        defaultMessage: 'Changes the server used for cloud variables. The URL must start with ws:// or wss://.'
      })}
    >
      <BufferedInput
        className={classes('field', styles.address)}
        aria-label={label}
        placeholder={formatMessage({id: 'vn.settings.cloudServerPlaceholder', defaultMessage: 'ws://localhost:8000'})}
        value={host}
        onSubmit={change}
      />
    </SettingRow>
  );
}

/**
 * Each field submits its own side together with the stored value of the other. With 480 by 360
 * stored, entering 640 as the width calls change(640, 360).
 */
export function StageSize() {
  const vm = useVm();
  const {width, height} = useAppSelector(state => state.scratchGui.customStageSize);
  const isEmbedded = useAppSelector(state => state.scratchGui.mode.isEmbedded);
  const dispatch = useAppDispatch();
  const {formatMessage} = useIntl();
  // This has to stay below the hooks: React needs them called in the same order on every render,
  // even if isEmbedded changes.
  if (isEmbedded) return null;
  const change = (...sides: [number, number]): void => {
    // An emptied field is no side.
    if (!sides.every(side => Number.isFinite(side) && side > 0)) return;
    // Rounding comes first, so 0.3 becomes 0 and is then raised to 1, while 640.6 becomes 641. The
    // check above has to run before this, or a side of -5 would be turned into 1 when it should be
    // ignored.
    const [newWidth, newHeight] = sides.map(side => clamp(Math.round(side), 1, LONGEST_SIDE));
    // The VM gets the size first, because storeStageSizeSoon is handed the VM and not the numbers.
    // The dispatch updates the store, from which the fields and the large stage warning are drawn.
    vm.setStageSize(newWidth, newHeight);
    dispatch(setCustomStageSize(newWidth, newHeight));
    storeStageSizeSoon(vm);
  };
  // Shared by both fields so that they stay alike. These are only properties of the input; change
  // applies its own bounds to what is submitted.
  const field = {type: 'number', min: 0, max: 1024, step: 1, className: `field field-number ${styles.side}`};
  return (
    <>
      <SettingRow
        label={formatMessage({id: 'zp.settingsModal.customStageSize', defaultMessage: 'Custom Stage Size:'})}
        isOn={!isStandardStage({width, height})}
        help={
          <>
            <FormattedMessage
              id="zp.settingsModal.customStageSizeHelp"
              defaultMessage="Changes the size of the Scratch stage from 480x360 to something else. Try 640x360 to make the stage widescreen. Very few projects will handle this properly."
            />{' '}
            <DocsLink slug="custom-stage-size" />
          </>
        }
      >
        <BufferedInput
          {...field}
          aria-label={formatMessage({id: 'vn.settings.stageWidth', defaultMessage: 'Stage width'})}
          value={width}
          onSubmit={side => change(side, height)}
        />
        ×
        <BufferedInput
          {...field}
          aria-label={formatMessage({id: 'vn.settings.stageHeight', defaultMessage: 'Stage height'})}
          value={height}
          onSubmit={side => change(width, side)}
        />
      </SettingRow>
      {(width >= LARGE_SIDE || height >= LARGE_SIDE) && (
        <p className={classes(styles.note, styles.warning)}>
          <TriangleAlert size={16} />
          <span>
            <FormattedMessage
              id="zp.settingsModal.largeStageWarning"
              defaultMessage="Using a custom stage size this large is not recommended! Instead, use a lower size with the same aspect ratio and let fullscreen mode upscale it to match the user's display."
            />{' '}
            <DocsLink slug="custom-stage-size" />
          </span>
        </p>
      )}
    </>
  );
}

/**
 * The button hands over the VM and the present theme whatever the checkbox says. The checkbox
 * writes only the storesTheme preference, and ticking it stores nothing in the project by itself.
 */
export function StoreSettings() {
  const vm = useVm();
  const theme = useAppSelector(state => state.scratchGui.theme.theme);
  const isEmbedded = useAppSelector(state => state.scratchGui.mode.isEmbedded);
  const hasTheme = useSetting(storesTheme);
  if (isEmbedded) return null;
  return (
    <div className={styles.store}>
      <button type="button" className="button button-primary" onClick={() => void storeSettingsInProject(vm, theme)}>
        <FormattedMessage id="zp.settingsModal.storeProjectOptions" defaultMessage="Store settings in project" />
      </button>
      <p className="hint">
        <FormattedMessage
          id="zp.settingsModal.storeProjectOptionsHelp"
          defaultMessage="Stores the selected settings in the project so they will be automatically applied when {APP_NAME} loads this project. Warp timer and disable compiler will not be saved."
          values={{APP_NAME}}
        />
      </p>
      <label className="labelled">
        <Checkbox checked={hasTheme} onChange={event => storesTheme.set(event.target.checked)} />
        <FormattedMessage id="zp.settingsModal.storeThemeInProject" defaultMessage="Store theme in project" />
      </label>
      <p className="hint">
        <FormattedMessage
          id="vn.settingsModal.storeThemeInProjectHelp"
          defaultMessage={
            'When enabled, clicking "Store settings in project" will also store the current {APP_NAME} theme so it can be applied when this project is loaded.'
          }
          values={{APP_NAME}}
        />
      </p>
    </div>
  );
}
