import {toWebUrl, type ShellWindow, type WindowOptions} from '../../platform/desktop-runtime';
import {translate} from '../l10n/translate';
import {ProjectRunningWindow} from './project-running-window';

/** A packaged project being tried out. The packager page sends it there. */
export class PackagerPreviewWindow extends ProjectRunningWindow {
  static getOptions(): Partial<WindowOptions> {
    return {content: {width: 480, height: 360}, background: '#000000', visible: true, title: ''};
  }

  constructor(existingWindow: ShellWindow) {
    super(null, existingWindow);
    // Until the packager page writes its document.
    const title = JSON.stringify(translate('packager.loading-preview'));
    void existingWindow.page.run(`void (document.title ||= ${title})`).catch(() => {});
  }

  override isPopup(): boolean {
    return true;
  }

  /** The packaged page takes the place of the one that waited for it. */
  override handleWillNavigate(url: string): boolean {
    return url.startsWith(`blob:${toWebUrl('zp-packager-preview://.')}/`) || super.handleWillNavigate(url);
  }

  override getFramingOrigin(): string {
    return 'zp-packager-preview://.';
  }
}
