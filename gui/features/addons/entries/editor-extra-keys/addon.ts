import type {Userscript} from '../../api';

type Option = [text: string, value: string];

const same = (key: string): Option => [key, key];
const characters = (keys: string): Option[] => [...keys].map(same);

const experimental = characters("`=[]\\;'/");
const withShift = characters('!@#$%^&*()_+{}|:"?<>~');
const further = [
  'backspace',
  'delete',
  'shift',
  'caps lock',
  'scroll lock',
  'control',
  'escape',
  'insert',
  'home',
  'end',
  'page up',
  'page down'
].map(same);

/** After the arrows. */
const PLACE_OF_ENTER = 5;

const run: Userscript = async ({addon, msg}) => {
  const {points} = await addon.tab.traps.getBlockly();
  const {get} = addon.settings;
  addon.self.whileOn(() =>
    points.fieldMenu.instead((goOn, field, options) => {
      const all = goOn(field, options);
      const type = field.getSourceBlock()?.type;
      const isHat = type === 'event_whenkeypressed';
      if (!isHat && type !== 'sensing_keyoptions') return all;
      return [
        ...all.toSpliced(PLACE_OF_ENTER, 0, [msg('enter-key'), 'enter']),
        ...characters('-,.'),
        ...(get('experimentalKeys') ? experimental : []),
        // A key that is held has no such name.
        ...(get('shiftKeys') && isHat ? withShift : []),
        ...(get('zpKeys') ? further : [])
      ];
    })
  );
};

export const resources = {'userscript.js': run};
