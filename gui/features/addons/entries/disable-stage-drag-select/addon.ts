import type {Userscript} from '../../api';

const run: Userscript = ({addon}) => {
  const {vm} = addon.tab.traps;
  /** Of the last press: the drag that it began ends as it began. */
  let hadShift = false;
  const isFree = (): boolean =>
    hadShift ||
    addon.tab.editorMode !== 'editor' ||
    (addon.settings.get('drag_while_stopped') && !addon.tab.redux.state.scratchGui.vmStatus.running);
  addon.self.whileOn(() => {
    const press = (event: PointerEvent): void => {
      hadShift = event.shiftKey;
    };
    document.addEventListener('pointerdown', press, true);
    const ends = [
      vm.points.pickTarget.instead((goOn, drawableId) => {
        const id = goOn(drawableId);
        const target = id && vm.runtime.getTargetById(id);
        return isFree() || !target || target.isStage || target.draggable ? id : null;
      }),
      vm.points.selectDragged.instead((goOn, id) => {
        if (isFree()) goOn(id);
      }),
      () => document.removeEventListener('pointerdown', press, true)
    ];
    return () => ends.forEach(end => end());
  });
};

export const resources = {'userscript.js': run};
