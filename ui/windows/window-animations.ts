import {switchSetting} from '../preferences/setting';

/** The user's choice for windows and menus, also for the other pages. */
export const windowAnimations = switchSetting('vn:window-animation', true, {
  event: 'vn:window-animation-change',
  detail: enabled => ({enabled})
});

const calm = globalThis.matchMedia?.('(prefers-reduced-motion: reduce)');

/** Whether windows and menus move: the user's system may ask all programs for calm. */
export const isAnimated = (): boolean => windowAnimations.get() && !calm?.matches;

/** Calls the listener whenever that may have changed. */
export function onAnimatedChange(listener: () => void): () => void {
  const end = windowAnimations.subscribe(listener);
  calm?.addEventListener('change', listener);
  return () => {
    end();
    calm?.removeEventListener('change', listener);
  };
}
