import type * as Blockly from 'blockly/core';

/** Above the page's panes and windows: some of these hold a workspace of their own. */
const LAYER = '9000';

/**
 * Shows what is dragged above the whole page, so that it stays on the pointer beside the code area too. Called before
 * the drag starts; gives the function that ends it.
 */
export function liftDragged(workspace: Blockly.WorkspaceSvg): () => void {
  const area = workspace.getInjectionDiv();
  const surface = area.querySelector(':scope > .blocklyBlockDragSurface');
  if (!surface) return () => {};
  const next = surface.nextSibling;
  const {left, top, width, height} = area.getBoundingClientRect();
  const holder = document.body.appendChild(document.createElement('div'));
  holder.className = area.className;
  Object.assign(holder.style, {
    position: 'fixed',
    left: `${left}px`,
    top: `${top}px`,
    width: `${width}px`,
    height: `${height}px`,
    overflow: 'visible',
    background: 'none',
    pointerEvents: 'none',
    zIndex: LAYER
  });
  holder.append(surface);
  return () => {
    surface.classList.remove('blocklyBeside');
    area.insertBefore(surface, next);
    holder.remove();
  };
}
