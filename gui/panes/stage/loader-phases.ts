/*
 * Holds the texts and the table of phases from which the loading progress is worked out. The
 * phases share out 0 to 100 percent without gaps: each starts where the one before it ends. Their
 * keys are the stage names that reports are looked up by.
 */
import {Blocks, Download, FileSearch, FolderOpen, PackageOpen, Puzzle, type LucideIcon} from 'lucide-react';
import {defineMessages, type MessageDescriptor} from 'react-intl';

/**
 * The names in braces must match the values passed when formatting, here `complete` and `total`.
 */
export const loaderStatusMessages = defineMessages({
  projectData: {id: 'zp.loader.projectData', defaultMessage: 'Loading project …'},
  downloadingAssets: {
    id: 'zp.loader.downloadingAssets',
    defaultMessage: 'Downloading assets ({complete}/{total}) …'
  },
  loadingAssets: {id: 'zp.loader.loadingAssets', defaultMessage: 'Loading assets ({complete}/{total}) …'},
  preparingProject: {
    id: 'zp.loader.preparingProject',
    defaultMessage: 'Preparing project … (large projects may take a moment)'
  },
  unzipping: {id: 'vn.loader.unzipping', defaultMessage: 'Unzipping project …'},
  parsing: {id: 'vn.loader.parsing', defaultMessage: 'Parsing project data …'},
  checking: {id: 'vn.loader.checking', defaultMessage: 'Checking project …'},
  building: {id: 'vn.loader.building', defaultMessage: 'Building blocks …'},
  installing: {id: 'vn.loader.installing', defaultMessage: 'Adding sprites …'}
});

/** `from` and `to` are percent of the whole progress. */
export interface LoadPhase {
  icon: LucideIcon;
  /**
   * A phase that is partly done lies between the two: half of parsing, from 20 to 75, is 47.5.
   */
  from: number;
  to: number;
  /**
   * Left out for assets, whose text needs counts. `afterPhase` skips a phase without a message, so
   * only `afterAssets` enters that one.
   */
  message?: MessageDescriptor;
}

/** In the order in which a project passes through them. How far the assets are is reported by another event. */
export const LOAD_PHASES = {
  unzipping: {icon: PackageOpen, from: 0, to: 20, message: loaderStatusMessages.unzipping},
  parsing: {icon: FolderOpen, from: 20, to: 75, message: loaderStatusMessages.parsing},
  checking: {icon: FileSearch, from: 75, to: 80, message: loaderStatusMessages.checking},
  building: {icon: Blocks, from: 80, to: 85, message: loaderStatusMessages.building},
  assets: {icon: Download, from: 85, to: 97},
  installing: {icon: Puzzle, from: 97, to: 100, message: loaderStatusMessages.installing}
} satisfies Record<string, LoadPhase>;
