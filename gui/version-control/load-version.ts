import {AddonHooks} from '../addons/hooks';
import type {VM} from '../../vm/virtual-machine';
import {replaceProject} from '../opening-and-saving/load-project';

/**
 * Puts a version in the place of the open project, of which a restore point is kept. Title and file stay. Rejects when
 * the version does not load; the former project is there again then.
 */
export async function loadVersion(
  vm: VM,
  data: ArrayBuffer | Uint8Array | Blob,
  /** Made here, so that its extensions are as trusted as those of the open project. */
  {isOwn}: {isOwn: boolean}
): Promise<void> {
  const store = AddonHooks.appStateStore!;
  const bytes = data instanceof Blob ? await data.arrayBuffer() : data;
  const {fileHandle} = store.getState().scratchGui.zp;
  const vnCanTrustProject = isOwn && vm._vnCanTrustProject;
  const isShown = await replaceProject(
    store,
    async open =>
      (await open(bytes, {skipGitImport: true, cause: 'version control', vnCanTrustProject}))
        ? {file: fileHandle, isUnsaved: true}
        : null,
    {safetyTitle: 'Before git restore'}
  );
  if (!isShown) throw new Error('Another project was opened meanwhile');
}
