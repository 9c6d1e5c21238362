import type {ProjectFile} from './project-file';
import {pageStore} from './page-store';

/** The project that is open at some moment. What takes long may end when another one is there. */
export interface OpenProject {
  /** `lastLoad.project` of the virtual machine. */
  number: number;
  /** Where it is saved. */
  file: ProjectFile | null;
}

export function openProject(): OpenProject {
  const gui = pageStore()?.getState().scratchGui;
  return {number: gui?.vm.lastLoad.project ?? 0, file: gui?.zp.fileHandle ?? null};
}

export const isOpen = ({number}: OpenProject): boolean => number === openProject().number;
