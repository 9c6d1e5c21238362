import {reducerTable} from '../reducer-table';

/** Not empty, so that nobody takes a project that is still loading for one without a title. */
export const initialState = ' ';
const SET_PROJECT_TITLE = 'projectTitle/SET_PROJECT_TITLE';

export default reducerTable<string>(initialState, {[SET_PROJECT_TITLE]: (state, {title}) => title});

export const setProjectTitle = (title: string) => ({type: SET_PROJECT_TITLE, title});
