import {finishEdits as finishDrawing} from '../../paint/loader';
import {guiLog} from '../../ui/desktop/gui-log';
import type {VM} from '../../vm/virtual-machine';

/**
 * Await it before the project or a part of it is saved or copied: then every costume has what was drawn on it. Never
 * rejects, for what can be saved has to be.
 */
export async function finishEdits(vm: VM): Promise<void> {
  await finishDrawing().catch(error => guiLog.error('A drawing could not be finished:', error));
  await vm.whenEncoded();
}

/** Await it before the whole project is saved: its text is ready then, and the page did not stand still for it. */
export async function prepareSave(vm: VM): Promise<void> {
  await vm.prepareSave().catch(error => guiLog.error('The project could not be written ahead:', error));
  await finishEdits(vm);
}
