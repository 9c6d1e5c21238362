import {clearPasteOffset, incrementPasteOffset} from '../../../../../paint/state/actions';
import type {Userscript} from '../../api';

const SHIFTING = ['scratch-paint/clipboard/SET', 'scratch-paint/clipboard/INCREMENT_PASTE_OFFSET'];

const run: Userscript = ({addon}) => {
  const {redux} = addon.tab;
  redux.initialize();
  const clear = (): unknown => redux.dispatch(clearPasteOffset());
  const follow = ({detail}: CustomEvent<{action: {type: string}}>): void => {
    if (SHIFTING.includes(detail.action.type)) clear();
  };
  addon.self.whileOn(() => {
    clear();
    redux.addEventListener('statechanged', follow);
    return () => {
      redux.removeEventListener('statechanged', follow);
      // As after a copy.
      clear();
      redux.dispatch(incrementPasteOffset());
    };
  });
};

export const resources = {'userscript.js': run};
