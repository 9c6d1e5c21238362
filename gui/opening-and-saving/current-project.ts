import {Listeners} from '../../common/listeners';
import type {PlatformProject} from './project-services';

const KEY = 'vn:vantelle-current-project';
const listeners = new Listeners();
let known: {text: string | null; project: PlatformProject | null} = {text: null, project: null};

/** The platform's project that this window shows. A reload keeps it. */
export function getCurrentProject(): PlatformProject | null {
  const text = read();
  // The same text gives the same record, so that components see when nothing has changed.
  if (known.text !== text) known = {text, project: text ? parse(text) : null};
  return known.project;
}

function read(): string | null {
  try {
    return sessionStorage.getItem(KEY);
  } catch {
    return null;
  }
}

function parse(text: string): PlatformProject {
  try {
    const stored = JSON.parse(text);
    return stored && typeof stored === 'object' ? stored : {id: String(stored)};
  } catch {
    return {id: text};
  }
}

export const getCurrentProjectId = (): string | null => getCurrentProject()?.id || null;

/** A bare id stands for a project of the user's own. */
export function setCurrentProject(value: Partial<PlatformProject> | string | null): void {
  const project = typeof value === 'string' && value ? {id: value, isOwner: true} : value;
  try {
    if (!project) sessionStorage.removeItem(KEY);
    else {
      const {id, title, isOwner, shared, canRemix, projectJsonUrl, trustedExtensions = []} = project as PlatformProject;
      const record = {id: String(id), title, isOwner, shared: Boolean(shared), canRemix, projectJsonUrl};
      sessionStorage.setItem(KEY, JSON.stringify({...record, trustedExtensions}));
    }
  } catch {
    // Then the next save makes a new project.
  }
  listeners.tell();
}

export const subscribeCurrentProject = listeners.subscribe;

export type SaveAction = 'save' | 'update' | 'remix';

/** What saving to the platform means for the shown project; null when there is nothing to save. */
export function getSaveAction(project: PlatformProject | null, isChanged: boolean): SaveAction | null {
  if (!project) return 'save';
  if (project.isOwner === false) return isChanged && project.canRemix !== false ? 'remix' : null;
  return isChanged ? 'update' : null;
}
