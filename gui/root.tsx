import type {ComponentType} from 'react';
import {ErrorBoundaryHOC} from './components/shared/error-boundary';
import {AppStateHOC} from './containers/app-state';
import {cloudManagerHOC} from './containers/cloud-manager';
import {DesktopCloudHOC, DesktopHOC} from './containers/desktop';
import {EditorGuiContainer} from './containers/editor-gui-container';
import type {EditorProps, EditorWrapper} from './containers/editor-props';
import {ExternalProjectLoaderHOC} from './containers/external-load';
import {SBFileUploaderHOC} from './containers/file-uploader';
import {FontLoaderHOC} from './containers/font-loader';
import {FullScreenResizeHOC} from './containers/full-screen-resize';
import {ProjectFetcherHOC} from './containers/project-fetcher';
import {ProjectSaverHOC} from './containers/project-saver';
import {SystemThemeHOC} from './containers/system-theme';
import {TitledHOC} from './containers/titled';
import {vmListenerHOC} from './containers/vm-listener';
import {VMManagerHOC} from './containers/vm-manager';

/** From the outside in. Each passes on what it is given and adds what it answers for. */
const wrappers: EditorWrapper[] = [
  AppStateHOC,
  ErrorBoundaryHOC('Page'),
  DesktopHOC,
  DesktopCloudHOC,
  ErrorBoundaryHOC('Top Level App'),
  SystemThemeHOC,
  FullScreenResizeHOC,
  FontLoaderHOC,
  ProjectFetcherHOC,
  ExternalProjectLoaderHOC,
  TitledHOC,
  ProjectSaverHOC,
  vmListenerHOC,
  VMManagerHOC,
  SBFileUploaderHOC,
  cloudManagerHOC
];

export const Editor =
  wrappers.reduceRight<ComponentType<EditorProps>>((Inner, wrap) => wrap(Inner), EditorGuiContainer);
