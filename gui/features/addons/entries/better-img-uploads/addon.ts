/*
 * Adds a button to the menus for sprites, costumes and backdrops that turns chosen pictures into
 * drawings before they are added. Each file goes through `toDrawing` with the current setting for
 * its size.
 */
import {ImageUpscale} from 'lucide-react';
import {chooseFiles} from '../../../../../ui/desktop/choose-file';
import {listPoints, showInLists} from '../../../../panes/asset-list/list-points';
import {addCostumeFile} from '../../../../panes/costumes/add-costumes';
import {addUploadedSprite} from '../../../../panes/sprites/add-actions';
import {addChosenFiles} from '../../../../base/media/import-files';
import type {Userscript} from '../../api';
import {toDrawing} from '../../hd-picture';

const PICTURES = '.png, .jpg, .jpeg, .bmp, .webp';

const run: Userscript = ({addon, msg}) => {
  const {vm} = addon.tab.traps;
  async function upload(kind: 'sprite' | 'costume' | 'backdrop'): Promise<void> {
    // Taken before the files are chosen, so the costumes still go to this target if another sprite
    // is selected meanwhile.
    const targetId = (kind === 'backdrop' ? vm.runtime.getTargetForStage() : vm.editingTarget)!.id;
    const files = await chooseFiles(PICTURES);
    await addChosenFiles(addon.tab.redux.dispatch as any, {files, value: ''}, async file => {
      const drawing = await toDrawing(file, addon.settings.get('fitting'), vm);
      await (kind === 'sprite' ? addUploadedSprite(vm, drawing) : addCostumeFile(vm, drawing, targetId));
    });
  }
  addon.self.whileOn(() =>
    showInLists(
      listPoints.addMenu.instead((goOn, kind, buttons) => {
        // Sounds keep their menu as it is.
        if (kind === 'sound') return goOn(kind, buttons);
        const [main, ...more] = buttons;
        const button = {title: msg('upload'), img: ImageUpscale, onClick: () => void upload(kind)};
        // The new button comes second: `[a, b, c]` becomes `[a, upload, b, c]`.
        return goOn(kind, [main, button, ...more]);
      })
    )
  );
};

export const resources = {'userscript.js': run};
