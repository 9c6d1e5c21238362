import {reducerTable} from '../reducer-table';

export interface ToolboxState {
  toolboxXML: string;
}
/** The blocks workspace fills it with its first toolbox. */
export const initialState: ToolboxState = {toolboxXML: ''};
const UPDATE_TOOLBOX = 'scratch-gui/toolbox/UPDATE_TOOLBOX';

export default reducerTable(initialState, {[UPDATE_TOOLBOX]: (state, {toolboxXML}) => ({...state, toolboxXML})});

export const setToolboxXML = (toolboxXML: string) => ({type: UPDATE_TOOLBOX, toolboxXML});
