import {addresses} from '../../ui/desktop/brand';
import {CannotAccessProjectError, HTTPError, UserError} from '../errors';
import {translate, type MessageId} from '../locales/translate';
import type {ProjectRecord} from '../panel/project-settings';
import type {ProgressCallback} from '../project/download-project';
import {readAsArrayBuffer} from '../read-file';
import {isWebAddress} from '../request';
import {takeFromEditor, type GivenFile} from './project-import';
import {Store} from './store';
import type {Task} from './task';

/** A project of Scratch's website by its id, a file, or one at any other address. */
export type SourceType = 'id' | 'file' | 'url';

export interface Source extends GivenFile {
  type: SourceType;
  id: string;
  url: string;
}

/** The file that the user has chosen, or that the editor has given. */
export const givenFile = new Store<GivenFile>({file: null, refused: null});

/**
 * What came from the editor may have been changed there since: it is fetched once more. False when the editor cannot give
 * it, or has no project of this name; then the file stays.
 */
export async function renewGivenFile(task: Task, name?: string): Promise<boolean> {
  if (!givenFile.get().refused) return true;
  task.setProgressText(translate('import.header'));
  const now = await task.do(takeFromEditor().catch(() => null));
  if (!now || (name !== undefined && now.file.name !== name)) return false;
  givenFile.set(now);
  return true;
}

/** The servers of Scratch's website are asked only when their addresses are known. */
export const canLoadById = Boolean(addresses.scratchApiMirrors && addresses.scratchProjects);

const progressTexts: Record<Parameters<ProgressCallback>[0], MessageId> = {
  metadata: 'progress.loadingProjectMetadata',
  project: 'progress.loadingProjectData',
  assets: 'progress.loadingAssets',
  compress: 'progress.compressingProject'
};

/** Gets the project and all its files. The task shows how far that is, and ends it. */
export async function loadProject(task: Task, {type, id, url, file, refused}: Source): Promise<ProjectRecord> {
  if (type === 'id' && !id) throw new UserError(translate('select.invalidId'));
  if (type === 'url' && !isWebAddress(url)) throw new UserError(translate('select.invalidUrl'));
  if (type === 'file' && !file) throw new UserError(translate('select.noFileSelected'));

  const controller = new AbortController();
  task.whenAbort(() => controller.abort());
  const onProgress: ProgressCallback = (kind, done, total) => {
    task.setProgressText(translate(progressTexts[kind], {complete: done, total}));
    task.setProgress(done / total);
  };
  const download = await import('../project/download-project');
  if (type === 'id') {
    const project = await download.downloadProjectById(id, onProgress, controller.signal);
    return {projectId: id, uniqueId: `#${id}`, title: project.title, project};
  }
  if (type === 'url') {
    const project = await download.downloadProjectByUrl(url, onProgress, controller.signal).catch(error => {
      // Only projects of Scratch's website are shared or not, which is what the dialog would explain.
      throw error instanceof CannotAccessProjectError ? new HTTPError(error.message, 404) : error;
    });
    return {projectId: null, uniqueId: `$${url}`, title: project.title, project};
  }
  onProgress('compress', 0, 1);
  const project = await download.downloadProject(await readAsArrayBuffer(file!), onProgress, controller.signal);
  project.analysis.refused = refused;
  return {projectId: null, uniqueId: `@${file!.name}`, title: file!.name, project};
}
