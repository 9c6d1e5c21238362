/*
 * Starts the editor page. Loading of the blocks begins at once and is not waited for, then the
 * page-wide helpers and the stored appearance are put in place, and React renders the editor last.
 * The bridge of the desktop application, where there is one, decides which abilities the editor
 * gets. The user's own style and script are added after the first render.
 */
import '../ui/styles/page';
import {useEffect} from 'react';
import {createRoot} from 'react-dom/client';
import {leaveKeysToInputMethod} from '../common/composition';
import {applyStoredAppearance} from '../ui/preferences/appearance-toggles';
import {showOpenFilePicker, showSaveFilePicker} from './base/desktop/file-handle';
import {ScratchBlocksLoader} from './base/workspace/scratch-blocks-loader';
import {installPreferredMediaDevices} from './base/media/media-devices';
import {showDetectedTheme} from '../ui/themes/detect-theme';
import {showCompactSave} from '../ui/themes/menu-bar-appearance';
import {installPageDialogs} from './base/dialogs/page-dialogs';
import {Editor} from './page/root';
import {installWindowManager} from '../ui/windows/window-manager';

/**
 * Undefined when the page runs outside the desktop application; each use below allows for that.
 */
const bridge = window.EditorPreload;

// Everybody starts with blocks.
void ScratchBlocksLoader.load().catch(() => {});
// These calls come before the render, so the first picture of the editor already has the stored
// theme and appearance.
installPageDialogs();
leaveKeysToInputMethod();
installWindowManager();
installPreferredMediaDevices();
showDetectedTheme();
applyStoredAppearance();
showCompactSave();

/** The user's own style sheet and script, from the folder of the application's data. */
async function customize(): Promise<void> {
  // Without a bridge both texts are empty, and nothing is added below.
  const {userstyle = '', userscript = ''} = (await bridge?.getAdvancedCustomizations()) ?? {};
  for (const [tag, text] of [
    ['style', userstyle],
    ['script', userscript]
  ]) {
    // A script element made this way runs as soon as it is appended. The style comes first in the
    // list, so it is already there by then.
    if (text) document.body.append(Object.assign(document.createElement(tag), {textContent: text}));
  }
}

function Page() {
  // Effects of the outside come last: the script finds the editor there.
  useEffect(() => void customize(), []);
  return (
    <Editor
      isScratchDesktop={bridge !== undefined}
      isFullScreen={bridge?.isInitiallyFullscreen()}
      canEditTitle
      canModifyCloudData
      canUseCloud
      backpackVisible
      backpackHost="_local_"
      showOpenFilePicker={bridge && showOpenFilePicker}
      showSaveFilePicker={bridge && showSaveFilePicker}
    />
  );
}

createRoot(document.getElementById('app')!).render(<Page />);
