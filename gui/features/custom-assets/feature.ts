import type {Feature} from '../../base/feature';
import {openAssetsModal} from '../../base/reducers/modals';
import {messages} from './messages';

/** The window of the files that a project carries besides its costumes and sounds. */
export const customAssets: Feature = {
  commands: [{id: 'customAssets', label: messages.title, run: ({store}) => store.dispatch(openAssetsModal())}],
  windows: {assetsModal: () => import('./custom-assets')}
};
