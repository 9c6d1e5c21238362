import type {ScratchBlocks} from '../../../platform/block-editor';
import {WindowManager} from '../../../ui/windows/window-manager';
import {getBlockly} from '../../base/addon-hooks';
import {ScratchBlocksLoader} from '../../base/workspace/scratch-blocks-loader';
import {projectServices} from '../../opening-and-saving/project-services';

/** What extensions that run in the page find as `Scratch.gui`. */
export const createEditorAccess = () => ({
  getBlockly,
  async getBlocklyEagerly(): Promise<ScratchBlocks> {
    await ScratchBlocksLoader.load();
    return ScratchBlocksLoader.get();
  },
  wm: WindowManager,
  git: createGitAccess()
});

type GitOperation = (...args: unknown[]) => Promise<unknown>;

/** Every name is an operation of version control, whose code loads with the first call. */
function createGitAccess(): Record<string, GitOperation> {
  let loading: Promise<Record<string, unknown>> | undefined;
  const load = async (): Promise<Record<string, unknown>> => {
    if (!projectServices.versionControl) throw new Error('Version control is not available in this editor');
    return {...(await projectServices.versionControl())};
  };
  const operations = new Map<string, GitOperation>();
  // Whoever awaits an object with a member "then" waits for that.
  const isOperation = (name: string | symbol): name is string => typeof name === 'string' && name !== 'then';
  return new Proxy(
    {},
    {
      has: (_, name) => isOperation(name),
      get(_, name) {
        if (!isOperation(name)) return undefined;
        let operation = operations.get(name);
        if (!operation) {
          operation = async (...args) => {
            const member = (await (loading ??= load()))[name];
            return typeof member === 'function' ? member(...args) : member;
          };
          operations.set(name, operation);
        }
        return operation;
      }
    }
  );
}
