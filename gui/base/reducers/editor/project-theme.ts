import {reducerTable} from '../reducer-table';

/** The prompt that offers the theme stored in a project. */
export interface ProjectThemeState {
  visible: boolean;
  oveltTheme: Record<string, any> | null;
  /** Under this key the user's wish not to be asked again is remembered. */
  promptKey: string | null;
  dontAskAgain: boolean;
}
export const initialState: ProjectThemeState = {visible: false, oveltTheme: null, promptKey: null, dontAskAgain: false};
const PREFIX = 'scratch-gui/project-theme/';

export default reducerTable(initialState, {
  [`${PREFIX}OPEN_PROMPT`]: (state, {oveltTheme, promptKey}) => ({
    visible: true,
    oveltTheme,
    promptKey,
    dontAskAgain: false
  }),
  [`${PREFIX}CLOSE_PROMPT`]: state => ({...state, visible: false}),
  [`${PREFIX}SET_DONT_ASK_AGAIN`]: (state, {dontAskAgain}) => ({...state, dontAskAgain})
});

export const openProjectThemePrompt = (oveltTheme: Record<string, any>, promptKey: string) => ({
  type: `${PREFIX}OPEN_PROMPT`,
  oveltTheme,
  promptKey
});
export const closeProjectThemePrompt = () => ({type: `${PREFIX}CLOSE_PROMPT`});
export const setProjectThemeDontAskAgain = (dontAskAgain: boolean) => ({
  type: `${PREFIX}SET_DONT_ASK_AGAIN`,
  dontAskAgain
});
