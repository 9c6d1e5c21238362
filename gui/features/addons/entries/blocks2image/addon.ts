/*
 * Adds menu entries that save one script or all of them as SVG or PNG. The entries for the code
 * area and for blocks are built by the same function; a click runs save, which has the blocks
 * drawn, keeps the SVG text or turns it into pixels, and saves the file. A failure in drawing or
 * saving ends in an alert.
 */
import {errorText} from '../../../../../common/error-text';
import type {CodeBlock, MenuEntry} from '../../../../../platform/block-editor';
import {drawBlocks} from '../../../../base/workspace/block-image';
import {showAlert, showConfirm} from '../../../../base/dialogs/simple-dialogs';
import {saveBlobAs} from '../../../../../ui/desktop/save-blob-as';
import type {Userscript} from '../../api';
import {hasMemory, rasterise} from './rasterise';

/**
 * Looked up by the type of the finished file, not by the format asked for: a PNG that fell back to
 * JPEG gets the ending jpg.
 */
const endings: Record<string, string> = {'image/svg+xml': 'svg', 'image/png': 'png', 'image/jpeg': 'jpg'};

/** Adds entries that save a script, or all of them, as a picture. */
const run: Userscript = ({addon, console, msg}) => {
  const save = async (kind: 'SVG' | 'PNG', block?: CodeBlock): Promise<void> => {
    const title = msg(`export_${block ? 'selected' : 'all'}_to_${kind}`);
    if (kind === 'PNG' && !hasMemory()) return showAlert(title, msg('low_memory'));
    try {
      const picture = await drawBlocks(block?.id ?? null, console.log);
      const file =
        kind === 'SVG'
          ? new Blob([picture.text], {type: 'image/svg+xml'})
          : await rasterise(picture, size => showConfirm(title, msg('very_large', size)), console.log);
      // Null means that the user declined the size, so it ends without a message.
      if (!file) return;
      saveBlobAs(`block_${timeStamp()}.${endings[file.type]}`, file);
      console.log('Export successful!');
    } catch (error) {
      console.error('Error generating image:', error);
      // When no attempt finds memory, rasterise throws a RangeError, which gets a message of its
      // own.
      await showAlert(
        title,
        error instanceof RangeError ? msg('too_large') : msg('failed', {message: errorText(error)})
      );
    }
  };
  const contribute =
    (scope: 'all' | 'selected', isEnabled: () => boolean) =>
    (items: MenuEntry[], block?: CodeBlock): MenuEntry[] => {
      const enabled = isEnabled();
      const own = (['SVG', 'PNG'] as const).map((kind, i) => ({
        enabled,
        separator: i === 0,
        text: msg(`export_${scope}_to_${kind}`),
        callback: () => void save(kind, block)
      }));
      // The entries go before the marked item; without one, findIndex gives -1 and they go to the
      // end.
      const place = items.findIndex(item => '_isDevtoolsFirstItem' in item);
      return items.toSpliced(place < 0 ? items.length : place, 0, ...own);
    };
  const {createBlockContextMenu, traps} = addon.tab;
  // Deferred scripts are counted apart from the top blocks, so an area that has only those still
  // enables the entries.
  const hasScripts = (): boolean => {
    const workspace = traps.getWorkspace();
    return workspace.getTopBlocks(false).length + workspace.getDeferredScripts().size > 0;
  };
  createBlockContextMenu(contribute('all', hasScripts), {workspace: true});
  createBlockContextMenu(
    contribute('selected', () => true),
    {blocks: true}
  );
};

/** File names cannot hold what parts dates and times. */
const timeStamp = (): string => {
  const now = new Date();
  // A run of such characters becomes one hyphen: 3:04:05 PM turns into 3-04-05-PM.
  return `${now.toLocaleDateString()}-${now.toLocaleTimeString()}`.replace(/[\\/:*?"<>|\s]+/g, '-');
};

export const resources = {'userscript.js': run};
