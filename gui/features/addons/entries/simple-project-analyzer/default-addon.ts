/*
 * Publishes a toggle under the name `__oveltSPAToggle` that closes the project statistics window
 * when it is open and opens it otherwise.
 */
import {publishToggle} from '../../../../base/commands/tool-window';
import {statisticsPages} from '../../../project-statistics/first-page';
import {closeModal, openModal} from '../../../../base/reducers/modals';
import type {Userscript} from '../../api';

const WINDOW = 'project-complexity';

const run: Userscript = ({addon}) =>
  addon.self.whileOn(() =>
    publishToggle('__oveltSPAToggle', () => {
      const {state, dispatch} = addon.tab.redux;
      // Set before the dispatch, so that the page is chosen by the time the window opens.
      statisticsPages.first = 'marks';
      dispatch(state.scratchGui.modals[WINDOW] ? closeModal(WINDOW) : openModal(WINDOW));
    })
  );

export const resources = {'userscript.js': run};
