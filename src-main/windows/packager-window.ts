/*
 * Opens the packager page and answers what it asks of the main process. Two of its requests run
 * over ports: one fetches the project from the editor window's page, the other downloads a program
 * file that the address settings name. Both report failure as a message on the port, so the page
 * gets an answer instead of waiting. When the page opens its preview address, the window made for
 * it is a PackagerPreviewWindow with this one as its parent.
 */
import type {AddressName} from '../../common/addresses';
import {errorText} from '../../common/error-text';
import type {PermissionName, Port, WebRequest, WindowOptions} from '../../platform/desktop-runtime';
import {addresses} from '../addresses';
import {desktop} from '../desktop';
import {getLocale, translate} from '../l10n/translate';
import {alert, confirm} from '../native-ui/prompts';
import {privilegedFetch} from '../schemes/privileged-fetch';
import {getExtensionLibraryRedirect} from '../schemes/request-redirects';
import {themed} from '../theme';
import {AbstractWindow, type ChildWindow, type OpenRequest} from './abstract-window';
import {FileAccessWindow} from './file-access-window';
import {PackagerPreviewWindow} from './packager-preview-window';

/** Makes a stand-alone program of the project that an editor window holds. */
export class PackagerWindow extends AbstractWindow {
  static forEditor(editorWindow: AbstractWindow): PackagerWindow {
    return new PackagerWindow(editorWindow);
  }

  /**
   * The answers are registered before the page is loaded, so they are in place when its scripts
   * first ask.
   */
  constructor(readonly editorWindow: AbstractWindow) {
    super();
    const {window} = this;
    const {page} = window;
    page.answerPort('importFromEditor', port => this.#import(port));
    page.answerPort('download', (port, setting: AddressName) => void this.#download(port, setting));
    page.answer('answerTo', (mark: string) => desktop().answerTo(mark));
    page.answerHeld('alert', (message: unknown) => alert(window, message));
    page.answerHeld('confirm', (message: unknown) => confirm(window, message));
    // The block returns nothing, so the page is not told how the check went.
    page.answer('checkDroppedPath', (path: string) => {
      void FileAccessWindow.check(path);
    });
    // Until somebody chooses otherwise there, it looks and speaks as the editor does.
    void this.loadURL(`${themed('zp-packager://./standalone.html')}&locale=${getLocale()}`);
  }

  override getPreload(): string {
    return 'packager';
  }

  override getDimensions() {
    return {width: 700, height: 700};
  }

  override isPopup(): boolean {
    return true;
  }

  override sharesEscape(): boolean {
    return true;
  }

  override getBackgroundColor(): string {
    return '#111111';
  }

  override getGrantedPermissions(): PermissionName[] {
    // Extensions may come from a server on this computer or next to it. The page calls only what its user knows.
    return ['local-network-access', 'loopback-network'];
  }

  override getTitle() {
    return {title: translate('packager.title')};
  }

  override getWindowOptions(): WindowOptions {
    return {...super.getWindowOptions(), visible: true};
  }

  override onBeforeRequest({url}: WebRequest): string | undefined {
    return getExtensionLibraryRedirect(url);
  }

  override handleWindowOpen(request: OpenRequest): ChildWindow | 'deny' {
    // Any other address gets the general treatment of the base class.
    if (!request.url.startsWith('zp-packager-preview://./preview.html')) return super.handleWindowOpen(request);
    const options = {...PackagerPreviewWindow.getOptions(), parent: this.window};
    return {options, wrap: window => new PackagerPreviewWindow(window)};
  }

  /** Only what the settings name: the page shows projects of strangers. */
  async #download(port: Port, setting: AddressName): Promise<void> {
    const ending = new AbortController();
    // Once the port has ended nobody takes the data, so the fetch is aborted too.
    port.onEnd(() => ending.abort());
    let reported = 0;
    const onProgress = (share: number): void => {
      // Progress goes out only in steps of about one hundredth: after 0.25 was sent, 0.255 is
      // dropped and 0.27 is sent. This keeps a large download from flooding the port.
      if (share < reported + 0.01) return;
      reported = share;
      void port.send({share}).catch(() => {});
    };
    try {
      const [address] = (Object.hasOwn(addresses, setting) ? addresses[setting] : '').split(' ');
      if (!address) throw new Error('There is no address for it');
      const data = await privilegedFetch(address, {redirects: 5, onProgress, signal: ending.signal});
      await port.send({data: new Uint8Array(data)});
    } catch (error) {
      // The port may be gone already, above all after an abort, so a failed send is ignored.
      await port.send({error: errorText(error)}).catch(() => {});
    }
  }

  /** Hands the editor page's answer on; there is one for each import. */
  #import(port: Port): void {
    const fail = (): void => {
      void port.send({error: true}).catch(() => {});
    };
    const editor = this.editorWindow.window;
    // The packager can outlive its editor, and a closed window has no page to ask.
    if (editor.isClosed()) return fail();
    const answer = editor.page.openPort('exportForPackager');
    let answered = false;
    answer.onMessage(message => {
      answered = true;
      void port.send(message).catch(() => {});
    });
    // An end after a message is the normal close. An end without one means that the editor gave no
    // project, which the page has to hear.
    answer.onEnd(() => {
      if (!answered) fail();
    });
  }
}
