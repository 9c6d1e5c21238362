/*
 * Registers a project's data address as a preview, loads the address it gets back in a small popup
 * and removes the preview once that window has closed. Importing the module fills `previews.open`,
 * so the base class's module can open such a window without importing this one.
 */
import type {WindowOptions} from '../../platform/desktop-runtime';
import {translate} from '../l10n/translate';
import {APP_NAME} from '../product';
import {addDataPreview} from '../schemes/data-previews';
import {previews, ProjectRunningWindow} from './project-running-window';

/** Shows a data address that a project wants to open. */
export class DataPreviewWindow extends ProjectRunningWindow {
  constructor(opener: ProjectRunningWindow, dataURL: string) {
    super(opener.window);
    const preview = addDataPreview(dataURL);
    this.window.on('closed', preview.remove);
    void this.loadURL(preview.url);
  }

  override getDimensions() {
    return {width: 480, height: 360};
  }

  override isPopup(): boolean {
    return true;
  }

  override getTitle() {
    return {title: `${translate('data-preview.title')} - ${APP_NAME}`};
  }

  override getWindowOptions(): WindowOptions {
    return {...super.getWindowOptions(), visible: true};
  }
}
previews.open = (opener, dataURL) => {
  new DataPreviewWindow(opener, dataURL);
};
