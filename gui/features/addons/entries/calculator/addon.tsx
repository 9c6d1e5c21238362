/*
 * Puts a calculator into a floating window that is opened by a button above the stage or by
 * Ctrl+Shift+C. One state object, held outside React, says whether the window is open and what has
 * been calculated; the button and the window both subscribe to it. Key presses go through press,
 * whose result replaces the calculation and tells the subscribers.
 */
import {Calculator} from 'lucide-react';
import {useSyncExternalStore} from 'react';
import {Listeners} from '../../../../../common/listeners';
import {IconButton} from '../../../../../ui/controls/icon-button';
import {jsonSetting} from '../../../../../ui/preferences/setting';
import {AddonWindow} from '../../../../../ui/windows/addon-window';
import type {Userscript} from '../../api';
import {useAddonSetting} from '../../use-addon-setting';
import {cleared, press, type Calculation} from './calculation';
import {Keys} from './keys';
import style from './style.css?inline';

const WIDTH = 280;
const HEIGHT = 450;
/**
 * Least distance from the left and top edges when the window is centred. In a page 1280 wide it
 * starts at (1280 - 280) / 2 = 500; in one 300 wide the sum gives 10, so 50 is used.
 */
const NEAREST = 50;

interface Position {
  x: number;
  y: number;
}
/**
 * A stored place without two finite numbers is read as null, which leads to the centred position.
 */
const position = jsonSetting<Position | null>('kq-calculator-position', null, ({x, y}) =>
  Number.isFinite(x) && Number.isFinite(y) ? {x, y} : null
);

const run: Userscript = ({addon, msg}) => {
  /** Outlives the window. */
  let state: {isOpen: boolean; calculation: Calculation} = {isOpen: false, calculation: cleared};
  const listeners = new Listeners();
  // Makes a new object instead of altering the old one, because useSyncExternalStore compares
  // snapshots by identity and would otherwise see no change. The calculation is left alone when
  // only isOpen changes, so closing the window keeps the sum.
  const change = (changes: Partial<typeof state>): void => {
    state = {...state, ...changes};
    listeners.tell();
  };
  const useNow = (): typeof state => useSyncExternalStore(listeners.subscribe, () => state);
  const toggle = (): void => change({isOpen: !state.isOpen});

  addon.self.whileOn(() => {
    const key = (event: KeyboardEvent): void => {
      if (!event.ctrlKey || !event.shiftKey || event.altKey || event.code !== 'KeyC') return;
      event.preventDefault();
      // The same keys open the costume library otherwise.
      event.stopImmediatePropagation();
      toggle();
    };
    // The capture phase lets this listener run before those on elements inside the page.
    window.addEventListener('keydown', key, true);
    return () => {
      window.removeEventListener('keydown', key, true);
      change({isOpen: false});
    };
  });
  addon.tab.show(
    function Button() {
      const {isOpen} = useNow();
      return (
        useAddonSetting(addon, 'show_button') && (
          <IconButton icon={Calculator} title={msg('window-title')} size={20} isPressed={isOpen} onClick={toggle} />
        )
      );
    },
    {slot: 'stage-header', order: 2}
  );
  addon.tab.show(function Window() {
    // The hook has to run before the early return, since React needs the same hooks in each
    // render.
    const {isOpen, calculation} = useNow();
    if (!isOpen) return null;
    const isKept = addon.settings.get('remember_position');
    const kept = isKept ? position.get() : null;
    return (
      <AddonWindow
        id="calculator"
        title={msg('window-title')}
        className="kq-calculator"
        width={WIDTH}
        height={HEIGHT}
        x={kept?.x || Math.max(NEAREST, (innerWidth - WIDTH) / 2)}
        y={kept?.y || Math.max(NEAREST, (innerHeight - HEIGHT) / 2)}
        resizable={false}
        minimizable={false}
        maximizable={false}
        onMove={(x, y) => addon.settings.get('remember_position') && position.set({x, y})}
        onClose={() => change({isOpen: false})}
      >
        <Keys
          calculation={calculation}
          memory={msg('memory')}
          onPress={key => change({calculation: press(state.calculation, key)})}
        />
      </AddonWindow>
    );
  });
};

export const resources = {'userscript.js': run, 'style.css': style};
