/*
 * Keeps the browser's full screen mode and the stage's in step. A change of the stage's mode in
 * the store goes through `follow` to the browser, and leaving the browser's mode comes back
 * through `changed` to the store.
 */
import type {Userscript} from '../../api';
import {fullScreenBar} from '../../../../panes/stage/full-screen-bar';
import {setFullScreen} from '../../../../base/reducers/editor/mode';
import {AddonHooks} from '../../../../base/addon-hooks';
import style from './hideOverflow.css?inline';

const bars = {show: 'always', hover: 'hover', hide: 'never'} as const;

const run: Userscript = ({addon, console}) => {
  const {redux} = addon.tab;
  const isStageFull = (): boolean => redux.state.scratchGui.mode.isFullScreen;

  addon.settings.follow(() => fullScreenBar.set(bars[addon.settings.get('toolbar') as keyof typeof bars]));
  addon.self.whileOn(() => {
    let wasStageFull = false;
    const follow = (): void => {
      const isFull = isStageFull();
      // The store reports every change of state, so all but a switch of this mode ends here.
      if (isFull === wasStageFull) return;
      wasStageFull = isFull;
      document.body.classList.toggle('kq-fullscreen', isFull);
      // The menu bar has gone, or is back.
      window.dispatchEvent(new Event('resize'));
      // After Esc the browser has left already, and there is nothing to exit.
      if (!isFull && document.fullscreenElement) void document.exitFullscreen();
      if (!isFull || document.fullscreenElement || !addon.settings.get('browserFullscreen')) return;
      // When that is refused, the stage fills the window all the same.
      document.documentElement.requestFullscreen().catch(error => console.error(error));
    };
    const changed = (): void => {
      // Entering also fires this event, but then `fullscreenElement` is set.
      if (!document.fullscreenElement && isStageFull()) redux.dispatch(setFullScreen(false));
    };
    // The stage may be full already when the addon starts.
    follow();
    const unsubscribe = AddonHooks.appStateStore!.subscribe(follow);
    document.addEventListener('fullscreenchange', changed);
    return () => {
      unsubscribe();
      document.removeEventListener('fullscreenchange', changed);
      document.body.classList.remove('kq-fullscreen');
      // The toolbar setting must not outlast the addon.
      fullScreenBar.set('always');
    };
  });
};

export const resources = {'userscript.js': run, 'hideOverflow.css': style};
