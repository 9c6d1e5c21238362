/*
 * Draws the loading screen and turns the VM's progress events into what it displays. The loading
 * state in the store decides the styling and the busy bar, while useProgress folds asset and phase
 * events into one progress object with the functions of loader-progress. The quotes rotate on
 * timers of their own, apart from the progress.
 */
import {useEffect, useState} from 'react';
import {defineMessages, FormattedMessage, useIntl, type MessageDescriptor} from 'react-intl';
import {addresses} from '../../../ui/desktop/brand';
import {classes} from '../../../ui/styles/classes';
import {throttle} from '../../base/throttle';
import {useAppSelector, useVm} from '../../base/reducers/app-state';
import {BlockAnimation} from './block-animation';
import {afterAssets, afterPhase, noProgress, type PhaseReport} from './loader-progress';
import {loaderSettings} from './loader-settings';
import styles from './loader.module.css';

const titles = defineMessages({
  'gui.loader.headline': {id: 'gui.loader.headline', defaultMessage: 'Loading Project'},
  'gui.loader.creating': {id: 'gui.loader.creating', defaultMessage: 'Creating Project'}
});
const quotes = defineMessages({
  patience: {id: 'vn.loader.quote1', defaultMessage: 'Good things are being unpacked.'},
  sprites: {id: 'vn.loader.quote2', defaultMessage: 'The sprites are putting on their costumes.'},
  blocks: {id: 'vn.loader.quote3', defaultMessage: 'Every big game began with one small block.'},
  flag: {id: 'vn.loader.quote4', defaultMessage: 'The green flag can hardly wait.'}
});
/** Milliseconds: each change takes the page some time from what it is loading. */
const ASSETS_INTERVAL = 100;
const QUOTE_TIME = 5000;
const FADE_TIME = 400;

/** Covers the editor, or the player, while a project loads. */
export function Loader({
  isFullScreen = false,
  messageId = 'gui.loader.headline'
}: {
  isFullScreen?: boolean;
  messageId?: keyof typeof titles;
}) {
  // The getter serves as the initializer, so the settings are read when the screen mounts; a later
  // change does not alter a screen that already shows.
  const [settings] = useState(loaderSettings.get);
  const isFetching = useAppSelector(({scratchGui: {projectState}}) =>
    ['FETCHING_WITH_ID', 'FETCHING_NEW_DEFAULT'].includes(projectState.loadingState)
  );
  // True for a project that comes by id or from a file. In other states, such as
  // FETCHING_NEW_DEFAULT, the background gets the style of a new project.
  const isGiven = useAppSelector(({scratchGui: {projectState}}) =>
    ['FETCHING_WITH_ID', 'LOADING_VM_WITH_ID', 'LOADING_VM_FILE_UPLOAD'].includes(projectState.loadingState)
  );
  const {value, phase, status, detail} = useProgress();
  const Icon = phase?.icon;
  // During a fetch with the value still at 0 the bar has the busy class and no width of its own. A
  // value of 40 replaces that with a width of 40%.
  const isBusy = isFetching && value === 0;
  return (
    <div
      className={classes(styles.background, isFullScreen && styles.fullscreen, !isGiven && styles.new)}
      role="status"
    >
      {settings.showAnimation && <BlockAnimation />}
      {settings.showTitle && (
        <h1 className={styles.title}>
          <FormattedMessage {...titles[messageId]} />
        </h1>
      )}
      <p className={styles.status} hidden={!settings.showStatus}>
        {Icon && <Icon size={18} strokeWidth={2.25} />}
        {status}
      </p>
      <div className={classes('progress', styles.progress)} hidden={!settings.showProgress}>
        <span className={isBusy ? styles.busy : undefined} style={isBusy ? undefined : {width: `${value}%`}} />
      </div>
      <p className={styles.detail} hidden={!settings.showDetail}>
        {detail}
      </p>
      {settings.showQuotes && <Quote custom={settings.customQuotes} />}
      {settings.showGithub && addresses.sourceCode && (
        <a className={styles.link} href={addresses.sourceCode} target="_blank" rel="noreferrer">
          <FormattedMessage id="vn.loader.github" defaultMessage="Follow Ovelt on GitHub" />
        </a>
      )}
    </div>
  );
}

/**
 * The updaters work on the state before them, so several events between two renders build on one
 * another instead of on a value that this effect captured.
 */
function useProgress() {
  const vm = useVm();
  const intl = useIntl();
  const isRemote = useAppSelector(({scratchGui: {projectState}}) =>
    ['LOADING_VM_WITH_ID', 'LOADING_VM_NEW_DEFAULT'].includes(projectState.loadingState)
  );
  const [progress, setProgress] = useState(noProgress);
  useEffect(() => {
    const {runtime} = vm;
    // The throttled function is kept in a constant because off must get the same function as on; a
    // fresh wrapper would leave the old listener attached.
    const onAssets = throttle(
      (finished: number, total: number): void =>
        setProgress(before => afterAssets(before, finished, total, isRemote, intl)),
      ASSETS_INTERVAL
    );
    const onPhase = (report: PhaseReport): void => setProgress(before => afterPhase(before, report, intl));
    const onLoaded = (): void => {
      // The phase and the texts of the last report stay while the bar goes to 100.
      setProgress(before => ({...before, value: 100, isLoaded: true}));
      runtime.resetProgress();
    };
    // Finished ones are of what was loaded before.
    const {finishedAssetRequests: finished, totalAssetRequests: total} = runtime;
    // Events sent before this effect ran were missed, so the counters are read once here: 3 of 10
    // goes in as it is, but 10 of 10 as 0 of 0.
    if (finished < total) onAssets(finished, total);
    else onAssets(0, 0);
    vm.on('ASSET_PROGRESS', onAssets);
    vm.on('LOAD_PROGRESS', onPhase);
    runtime.on('PROJECT_LOADED', onLoaded);
    return () => {
      vm.off('ASSET_PROGRESS', onAssets);
      vm.off('LOAD_PROGRESS', onPhase);
      runtime.off('PROJECT_LOADED', onLoaded);
    };
  }, [vm, intl, isRemote]);
  return progress;
}

/** One after the other, in an order of its own each time. */
function Quote({custom}: {custom: string[]}) {
  // Gives each quote one random key and sorts by it, since a comparator that draws a new number at
  // every call would contradict itself. As state, the order survives each new render.
  const [shuffled] = useState(() => {
    const all: Array<string | MessageDescriptor> = custom.length ? custom : Object.values(quotes);
    return all.map(quote => ({quote, order: Math.random()})).sort((a, b) => a.order - b.order);
  });
  const [shown, setShown] = useState(0);
  const [isLeaving, setIsLeaving] = useState(false);
  useEffect(() => {
    let fade: ReturnType<typeof setTimeout>;
    // A quote begins to leave at 5000 ms and is replaced at 5400, the next one at 10400. FADE_TIME
    // has to stay below QUOTE_TIME, because the cleanup knows only the latest fade.
    const rotation = setInterval(() => {
      setIsLeaving(true);
      fade = setTimeout(() => {
        // After the last quote the remainder leads back to the first; with a single one, (0 + 1) %
        // 1 stays 0.
        setShown(before => (before + 1) % shuffled.length);
        setIsLeaving(false);
      }, FADE_TIME);
    }, QUOTE_TIME);
    return () => {
      clearInterval(rotation);
      clearTimeout(fade);
    };
  }, [shuffled]);
  const {quote} = shuffled[shown];
  return (
    <p className={classes(styles.quote, isLeaving && styles.leaving)}>
      {typeof quote === 'string' ? quote : <FormattedMessage {...quote} />}
    </p>
  );
}
