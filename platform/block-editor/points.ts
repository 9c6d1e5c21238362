/**
 * Named places where the page adds its own to what the block editor does: `before`, `after` or `instead` of it. Each
 * answers the function that ends the addition.
 */
export {newPartPlace} from './blocks/declaration';
export {commentShown} from './comments';
export {copying, pasting} from './clipboard';
export {blockMenu, commentMenu, workspaceMenu} from './context-menus';
export {blockClick, deleteArea, dragEnd, dragged, dragStart, singleDrag, workspaceClick} from './drag';
export {blockDrawing, pushingApart, scriptsDrawn} from './drawing';
export {fieldMenu} from './fields/dropdown';
export {fieldEditor} from './fields/panel';
export {keyPress} from './keyboard';
export {blockDeletion} from './procedures';
export {reportBox} from './report';
export {categoryContents, categoryPress, categoryRow} from './toolbox';
export {newMonitor, scopeChange} from './variables';
export {jump, paletteXml} from './workspace';
