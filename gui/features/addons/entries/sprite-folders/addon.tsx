/*
 * Puts a small toolbar above the sprites and groups their tiles in folders while the addon is on.
 * The toolbar works through the shared folder functions, which also get the kind 'sprite' from it,
 * and it reads the folders anew on each render.
 */
import {FolderPlus, FoldVertical, UnfoldVertical} from 'lucide-react';
import {IconButton} from '../../../../../ui/controls/icon-button';
import {useAppSelector, useVm} from '../../../../base/reducers/app-state';
import type {Userscript} from '../../api';
import {createFolder, foldersOf, setOpen, shareFolders} from '../../tile-folders';
import style from './style.css?inline';

const run: Userscript = ({addon, msg}) => {
  addon.self.whileOn(() => {
    // The class on the body and the shared folders begin together, and the returned function takes
    // both back.
    document.body.classList.add('kq-sprite-files');
    const end = shareFolders(addon.tab.traps.vm, ['sprite'], msg);
    return () => {
      document.body.classList.remove('kq-sprite-files');
      end();
    };
  });
  addon.tab.show(
    function Toolbar() {
      const vm = useVm();
      const {sprites, editingTarget} = useAppSelector(state => state.scratchGui.targets);
      const ids = Object.keys(sprites);
      // The place of the edited sprite among the ids: for a, b, c with b edited it is 1. It is -1
      // when the edited target is not among the sprites, and then the button for a new folder does
      // nothing.
      const selected = ids.indexOf(editingTarget ?? '');
      const folders = foldersOf(vm, 'sprite');
      return (
        <div className="kq-folder-toolbar">
          <IconButton
            icon={FolderPlus}
            title={msg('new')}
            onClick={() => selected >= 0 && void createFolder(vm, 'sprite', selected, msg)}
          />
          <IconButton icon={UnfoldVertical} title={msg('expand')} onClick={() => setOpen('sprite', folders)} />
          <IconButton icon={FoldVertical} title={msg('collapse')} onClick={() => setOpen('sprite', [])} />
          <span>{msg('counts', {sprites: ids.length, folders: folders.length})}</span>
        </div>
      );
    },
    {slot: 'above-sprites', order: 2}
  );
};

export const resources = {'userscript.js': run, 'style.css': style};
