import type {AskedPermission, Later, PermissionName, WebRequest} from '../../platform/desktop-runtime';
import {addresses} from '../addresses';
import {getAssetRedirect} from '../schemes/offline-library';
import {getExtensionLibraryRedirect} from '../schemes/request-redirects';
import {Settings} from '../settings';
import {AbstractWindow, type ChildWindow, type CrashOutcome, type Headers, type OpenRequest} from './abstract-window';
import {relaxHeaders} from './relax-headers';
import {askForPermission} from './security-prompt-window';

/** Opens a data address in a window of its own; that kind derives from this one and enters itself. */
export const previews: {open?(opener: ProjectRunningWindow, dataURL: string): void} = {};

/** A window whose page runs a project: it works offline, and the project may ask for more than other pages. */
export abstract class ProjectRunningWindow extends AbstractWindow {
  override handleRendererProcessGone(): Promise<CrashOutcome> {
    return this.handleRendererProcessGoneWithReload();
  }

  /** None tells where the user is: the editor refuses that to every project, and a preview has nobody who would ask. */
  override getGrantedPermissions(): PermissionName[] {
    return [
      'window-management',
      'local-fonts',
      'midi',
      // The hardware link answers on this computer.
      'local-network-access',
      'loopback-network'
    ];
  }

  override handlePermissionRequest(permission: AskedPermission): Later<boolean> {
    if (permission === 'clipboard-write') return true;
    return askForPermission(this, permission === 'clipboard-read' ? 'read-clipboard' : permission);
  }

  override async onBeforeRequest({url, kind}: WebRequest): Promise<string | undefined> {
    if (kind === 'CSPViolationReport' || kind === 'Ping') return 'cancel';
    const asset = await getAssetRedirect(url);
    if (asset) return asset === 'pass' ? undefined : asset;
    return getExtensionLibraryRedirect(url);
  }

  override getRequestHeaders(): Record<string, string> {
    return addresses.desktopSite ? {referer: `${addresses.desktopSite}/referer.html`} : {};
  }

  override onHeadersReceived({mainFrame, opaqueOrigin}: WebRequest, headers: Headers): Headers | undefined {
    return Settings.bypassCORS ? relaxHeaders(headers, mainFrame || opaqueOrigin, this.getFramingOrigin()) : undefined;
  }

  /** The origin that other websites are made to accept around them. */
  getFramingOrigin(): string {
    return 'zp-editor://.';
  }

  override handleWindowOpen(request: OpenRequest): ChildWindow | 'deny' {
    if (!request.url.startsWith('data:')) return super.handleWindowOpen(request);
    previews.open?.(this, request.url);
    return 'deny';
  }
}
