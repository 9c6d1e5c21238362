/**
 * Named places where the page adds its own to what the block editor does: `before`, `after` or `instead` of it. Each
 * answers the function that ends the addition.
 */
export {copying, pasting} from './clipboard';
export {blockMenu, commentMenu, workspaceMenu} from './context-menus';
export {blockClick, deleteArea, dragEnd, dragged, dragStart, workspaceClick} from './drag';
export {blockDrawing} from './drawing';
export {fieldMenu} from './fields/dropdown';
export {keyPress} from './keyboard';
export {blockDeletion} from './procedures';
export {categoryContents, categoryRow} from './toolbox';
export {jump, paletteXml} from './workspace';
