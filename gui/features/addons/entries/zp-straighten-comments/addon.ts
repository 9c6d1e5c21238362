import type {Userscript} from '../../api';

/** How far below its block's top the bar of a comment stands beside the place where the line begins. */
const OFFSET = 8;

const run: Userscript = async ({addon}) => {
  const {points, utils} = await addon.tab.traps.getBlockly();
  addon.self.whileOn(() =>
    points.dragEnd.before(({comment}) => {
      if (!comment?.block) return;
      const {x} = comment.getRelativeToSurfaceXY();
      comment.drag(new utils.Coordinate(x, comment.block.getRelativeToSurfaceXY().y + OFFSET));
    })
  );
};

export const resources = {'userscript.js': run};
