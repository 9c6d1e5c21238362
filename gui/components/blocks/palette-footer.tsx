/*
 * Draws two buttons, one that expands the find bar and one that opens the extension library. The
 * first asks the find bar's registry for its controls at the moment of the click, and does nothing
 * when there are none. The second goes through the store, as a dispatched action.
 */
import {Blocks, Search} from 'lucide-react';
import {FormattedMessage} from 'react-intl';
import {useAppDispatch} from '../../reducers/app-state';
import {openExtensionLibrary} from '../../reducers/modals';
import {getFindBarControls} from '../find-bar/registry';
import gui from '../editor/gui.module.css';

/** Below the palette. */
export function PaletteFooter() {
  const dispatch = useAppDispatch();
  return (
    <div className={gui['extension-button-container']} data-palette-footer="">
      <button
        type="button"
        className={`button ${gui['extension-button']}`}
        onClick={() => getFindBarControls()?.expand()}
      >
        <Search size={16} />
        <FormattedMessage id="gui.gui.findBlocks" defaultMessage="Find Blocks" />
      </button>
      <button
        type="button"
        className={`button ${gui['extension-button']}`}
        data-extension-button=""
        onClick={() => dispatch(openExtensionLibrary())}
      >
        <Blocks size={16} />
        <FormattedMessage id="gui.gui.addExtension" defaultMessage="Add Extension" />
      </button>
    </div>
  );
}
