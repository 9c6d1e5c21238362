import {useEffect} from 'react';
import {AudioEngine} from '../../../platform/audio';
import {guiLog} from '../../../ui/desktop/gui-log';
import {finishLoading, loadProject} from '../../opening-and-saving/load-project';
import {useLatest} from '../../../ui/hooks/use-latest';
import type {VM} from '../../../vm/virtual-machine';
import {useAppDispatch, useAppSelector, useVm} from '../../base/reducers/app-state';
import type {LocalesState} from '../../base/reducers/locales';
import {isLoadingWithId, onLoadedProject, reportProjectError} from '../../base/reducers/project-state';
import type {EditorWrapper} from '../../base/editor-props';

/** Prepares the page's virtual machine, keeps it started, and loads into it every project that has been fetched. */
export const VMManagerHOC: EditorWrapper = Inner =>
  function VMManager(props) {
    const vm = useVm();
    const locales = useAppSelector(state => state.locales);
    const {loadingState, projectData} = useAppSelector(state => state.scratchGui.projectState);
    const mustStart = useAppSelector(({scratchGui: {mode, vmStatus}}) => !mode.isPlayerOnly && !vmStatus.started);
    const isLoading = isLoadingWithId(loadingState);
    const latest = useLatest({locales, loadingState, projectData, canSave: props.canSave ?? false});
    const dispatch = useAppDispatch();

    useEffect(() => prepare(vm, latest.current.locales), [vm, latest]);

    useEffect(() => {
      if (mustStart) vm.start();
    }, [vm, mustStart]);

    useEffect(() => {
      if (!isLoading || projectData === null) return;
      loadProject(vm, projectData, {cause: 'fetch'}).then(
        isLoaded => {
          const {loadingState: state, projectData: wanted, canSave} = latest.current;
          if (!isLoaded || wanted !== projectData) return;
          const loaded = onLoadedProject(state, canSave, true);
          if (!loaded) return;
          dispatch(loaded);
          finishLoading(vm, dispatch);
        },
        error => {
          guiLog.error('[VM Manager] Project loading failed:', error);
          dispatch(reportProjectError(error));
        }
      );
    }, [vm, isLoading, projectData, latest, dispatch]);

    return <Inner {...props} vm={vm} isLoading={isLoading} />;
  };

/** Fonts of the interface, which no font of a project may replace. */
const interfaceFonts = ['Helvetica Neue', 'Helvetica', 'Arial'];

/** Milliseconds after which the sounds' engine starts: by then the first blocks are shown. */
const AUDIO_DELAY = 5000;

function prepare(vm: VM, {locale, messages}: LocalesState): void {
  if (vm.initialized) return;
  vm.initialized = true;
  window.vm = vm;
  const audio = new AudioEngine();
  vm.attachAudioEngine(audio);
  // Else the first sound of a game would stop it while the browser starts its audio process.
  setTimeout(
    () =>
      requestIdleCallback(() => {
        try {
          void audio.audioContext;
        } catch (error) {
          guiLog.error('This page has no sound:', error);
        }
      }),
    AUDIO_DELAY
  );
  for (const font of interfaceFonts) vm.runtime.fontManager.restrictFont(font);
  vm.setLocale(locale, messages);
}
