import type {BuiltProject} from '../../../text-language';
import type {LoadOptions, VM} from '../../../vm/virtual-machine';
import {pageStore} from '../../base/page-store';
import {hasWorkToLose, keepSafe, replaceProject} from '../../opening-and-saving/load-project';

export interface VersionOptions {
  /** Made here, so that its extensions are as trusted as those of the open project. */
  isOwn?: boolean;
  /** Of the restore point. */
  label?: string;
  /** The open project's file is not the version's: the next save asks for a place. */
  isOther?: boolean;
  /** It is the open project itself, as its text describes it. */
  isSameProject?: boolean;
  /** Asked at the last moment at which the user can still work on the open project. When it says so, this rejects. */
  isOutdated?: () => boolean;
}

/** In milliseconds: whoever saves text again sooner has a restore point made by that. */
const KEEP_AFTER = 2000;

/**
 * Puts a version in the place of the open project, of which a restore point is kept. Title, file and selected sprite stay.
 * Rejects when the version does not load; the former project is there again then.
 */
export async function loadVersion(
  vm: VM,
  /** A project file, or what would be in it. */
  project: Uint8Array | BuiltProject,
  {isOwn = true, label = 'Before git restore', isOther = false, isSameProject = false, isOutdated}: VersionOptions = {}
): Promise<void> {
  const store = pageStore()!;
  const {data, ...form} = project instanceof Uint8Array ? {data: project} : handOver(project);
  const {fileHandle} = store.getState().scratchGui.zp;
  const vnCanTrustProject = isOwn && vm._vnCanTrustProject;
  const isShown = await replaceProject(
    store,
    async open => {
      if (isOutdated?.()) throw new Error('The project was changed meanwhile');
      const selected = vm.editingTarget?.getName();
      const options: LoadOptions = {
        ...form,
        skipGitImport: true,
        cause: 'version control',
        isSameProject,
        vnCanTrustProject
      };
      if (!(await open(data, options))) return null;
      const target = vm.runtime.targets.find(each => each.isOriginal && each.getName() === selected);
      if (target && target !== vm.editingTarget) vm.setEditingTarget(target.id);
      return {file: isOther ? null : fileHandle, isUnsaved: true};
    },
    {safetyTitle: label, isQuiet: isSameProject}
  );
  if (!isShown) throw new Error('Another project was opened meanwhile');
  const {number} = vm.lastLoad;
  if (isSameProject) setTimeout(() => keepText(vm, number), KEEP_AFTER);
}

const handOver = ({project, assets}: BuiltProject) => ({
  data: project,
  files: Object.fromEntries(assets.map(({fileName, fileContent}) => [fileName, fileContent])),
  isHandedOver: true
});

/** Typed text outlasts a crash by itself, but not once it has become the project. */
function keepText(vm: VM, load: number): void {
  const state = pageStore()!.getState();
  const isUnsaved = vm.lastLoad.number === load && hasWorkToLose(state);
  if (isUnsaved) void keepSafe(vm, state.scratchGui.projectTitle, 'After text was saved');
}
