import type {Stop} from '../../../common/event-emitter';
import type {Feature} from '../../base/feature';
import {openAddonChannels} from './channels';

export const addons: Feature = {
  /** The addons' own code loads when there is an editor for them. */
  start(editor) {
    let isOver = false;
    const ends: Stop[] = [openAddonChannels()];
    void import('./runtime')
      .then(({startAddons}) => startAddons(editor))
      .then(end => {
        if (isOver) end();
        else ends.push(end);
      });
    return () => {
      isOver = true;
      for (const end of ends) end();
    };
  }
};
