import type {Userscript} from '../../api';
import style from './stageleft.css?inline';

const run: Userscript = ({addon}) => {
  // The panes have their new places.
  const fit = (): void => void window.dispatchEvent(new Event('resize'));
  addon.self.whileOn(() => {
    fit();
    return fit;
  });
  return addon.tab.whileCodeArea((workspace, {points}) =>
    // Beyond the palette's outer edge blocks are deleted otherwise, and there is the stage now.
    points.deleteArea.instead((goOn, one, event) => {
      const {left, right} = workspace.getInjectionDiv().getBoundingClientRect();
      const isOverStage = workspace.RTL ? event.clientX > right : event.clientX < left;
      return isOverStage ? null : goOn(one, event);
    })
  );
};

export const resources = {'fix-share-the-love.js': run, 'stageleft.css': style};
