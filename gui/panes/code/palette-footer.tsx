/*
 * Draws two buttons below the palette. One runs the find command with the current editor; the
 * other dispatches the action that opens the extension library to the editor's store. It keeps no
 * state, so what follows a click is up to the command and the store.
 */
import {Blocks, Search} from 'lucide-react';
import {FormattedMessage} from 'react-intl';
import {runCommand} from '../../base/commands/all-commands';
import {useEditor} from '../../base/commands/use-editor';
import {openExtensionLibrary} from '../../base/reducers/modals';
import gui from './gui.module.css';

/** Below the palette. */
export function PaletteFooter() {
  const editor = useEditor();
  return (
    <div className={gui['extension-button-container']} data-palette-footer="">
      <button type="button" className={`button ${gui['extension-button']}`} onClick={() => runCommand('find', editor)}>
        <Search size={16} />
        <FormattedMessage id="gui.gui.findBlocks" defaultMessage="Find Blocks" />
      </button>
      <button
        type="button"
        className={`button ${gui['extension-button']}`}
        data-extension-button=""
        onClick={() => editor.store.dispatch(openExtensionLibrary())}
      >
        <Blocks size={16} />
        <FormattedMessage id="gui.gui.addExtension" defaultMessage="Add Extension" />
      </button>
    </div>
  );
}
