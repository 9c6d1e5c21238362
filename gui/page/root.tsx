/*
 * Prepares the shared virtual machine and puts the editor component together from its container
 * and a row of wrappers. The preparation runs when the module is loaded, before the exported
 * component can render. Inside another page that acts as a bridge, platform assets are fetched
 * through that page.
 */
import type {ComponentType} from 'react';
import {ErrorBoundaryHOC} from '../opening-and-saving/error-boundary';
import {AppStateHOC} from './containers/app-state';
import {DesktopHOC} from './containers/desktop';
import {EditorGuiContainer} from './containers/editor-gui-container';
import type {EditorProps, EditorWrapper} from '../base/editor-props';
import {CLOUD_VARIABLE_LIMIT} from '../opening-and-saving/cloud-variables/limits';
import {guiStorage} from '../base/page-vm';
import {fetchViaParent, isParentBridge} from '../opening-and-saving/parent-fetch';
import {installSb3ZipReuse} from '../opening-and-saving/sb3-zip-reuse';
import {initialState as vm} from '../base/reducers/vm';
import {SBFileUploaderHOC} from '../opening-and-saving/open-file';
import {ExternalProjectLoaderHOC} from '../opening-and-saving/open-for-other-page';
import {ProjectFetcherHOC} from '../opening-and-saving/open-from-address';
import {ProjectSaverHOC} from '../opening-and-saving/save-to-server';
import {VMManagerHOC} from './containers/vm-manager';
import {withErrorBoundary} from '../../ui/notices/render-error';

// The page's one virtual machine and asset store are made with the store of its state.
vm.runtime.cloudOptions.limit = CLOUD_VARIABLE_LIMIT;
installSb3ZipReuse(vm);
// The storage gets bytes in a Uint8Array, whichever way they came.
if (isParentBridge()) guiStorage.fetchPlatformAsset = async url => new Uint8Array(await fetchViaParent(url));

/** From the outside in. Each passes on what it is given and adds what it answers for. */
const wrappers: EditorWrapper[] = [
  AppStateHOC,
  ErrorBoundaryHOC('Page'),
  DesktopHOC,
  ErrorBoundaryHOC('Top Level App'),
  ProjectFetcherHOC,
  ExternalProjectLoaderHOC,
  ProjectSaverHOC,
  VMManagerHOC,
  SBFileUploaderHOC
];

/**
 * reduceRight starts at the end of the list: SBFileUploaderHOC takes the container first, and
 * AppStateHOC comes last and so lies outermost. The one boundary around them all also covers
 * errors in AppStateHOC itself.
 */
export const Editor = withErrorBoundary(
  wrappers.reduceRight<ComponentType<EditorProps>>((Inner, wrap) => wrap(Inner), EditorGuiContainer)
);
