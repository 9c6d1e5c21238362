import {analyseScratch2, analyseScratch3, markCloudVariables, unknownAnalysis} from './analyse-project';
import {compactProject} from './compact-project';
import type {DownloadedProject} from './downloaded-project';
import {
  downloadProjectFromBuffer,
  downloadProjectFromID,
  downloadProjectFromURL,
  type DownloadOptions,
  type ProjectFile
} from './downloader';

export type ProgressCallback = NonNullable<DownloadOptions['onProgress']>;
type Download<Source> = (source: Source, options: DownloadOptions) => Promise<ProjectFile>;

/** Gets a project ready to be packaged: with all its files, as small as players can take it, and looked through. */
const preparing =
  <Source>(download: Download<Source>) =>
  async (source: Source, onProgress?: ProgressCallback, signal?: AbortSignal): Promise<DownloadedProject> => {
    let analysis = unknownAnalysis();
    const {type, title, arrayBuffer} = await download(source, {
      signal,
      onProgress,
      processJSON(type, project) {
        if (type === 'sb2') {
          analysis = analyseScratch2(project);
          return undefined;
        }
        markCloudVariables(project);
        compactProject(project);
        analysis = analyseScratch3(project);
        return project;
      }
    });
    return {title, type: type === 'sb3' ? 'sb3' : 'blob', arrayBuffer, analysis};
  };

export const downloadProject = preparing(downloadProjectFromBuffer);
export const downloadProjectById = preparing(downloadProjectFromID);
export const downloadProjectByUrl = preparing(downloadProjectFromURL);
