import {memo} from 'react';

export type AddonSlotName =
  | 'tab-strip'
  | 'dialog-body'
  | 'stage-header'
  | 'after-stop-button'
  | 'stage-size-toggles'
  | 'sprite-tile'
  | 'sprite-selector'
  | 'paint-zoom-controls';

/** A place where addons put elements of their own. No component ever renders into it. */
export const AddonSlot = memo(({name}: {name: AddonSlotName}) => <div data-addon-slot={name} />);
