/*
 * Builds the exported editor component by putting a chain of wrappers around the GUI container.
 * Props come in at the outside and pass through each layer to the one inside it, so the order of
 * the list decides what a layer can rely on.
 */
import type {ComponentType} from 'react';
import {ErrorBoundaryHOC} from './components/shared/error-boundary';
import {AppStateHOC} from './containers/app-state';
import {DesktopHOC} from './containers/desktop';
import {EditorGuiContainer} from './containers/editor-gui-container';
import type {EditorProps, EditorWrapper} from './containers/editor-props';
import {SBFileUploaderHOC} from './opening-and-saving/open-file';
import {ExternalProjectLoaderHOC} from './opening-and-saving/open-for-other-page';
import {ProjectFetcherHOC} from './opening-and-saving/open-from-address';
import {ProjectSaverHOC} from './opening-and-saving/save-to-server';
import {VMManagerHOC} from './containers/vm-manager';
import {withErrorBoundary} from '../ui/notices/render-error';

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
 * `reduceRight` begins at the end of the list, so `SBFileUploaderHOC` wraps the container first
 * and `AppStateHOC` last; `withErrorBoundary` then goes around them all.
 */
export const Editor = withErrorBoundary(
  wrappers.reduceRight<ComponentType<EditorProps>>((Inner, wrap) => wrap(Inner), EditorGuiContainer)
);
