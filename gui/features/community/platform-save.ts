import {defineMessages} from 'react-intl';
import {nextPaint} from '../../../common/turns';
import {streamZip} from '../../../storage/zip-archive';
import {ApiError} from '../../../ui/accounts/accounts-client';
import {connectTokens, getTokens} from '../../../ui/accounts/tokens';
import {pageText} from '../../../ui/locales/page-text';
import type {VM} from '../../../vm/virtual-machine';
import {prepareSave} from '../../base/finish-edits';
import {openText} from '../../base/open-text';
import type {PlatformProject} from '../../opening-and-saving/project-services';
import {watchChanges} from '../../opening-and-saving/write-file';
import {getCurrentProject, getCurrentProjectId, setCurrentProject} from '../../opening-and-saving/current-project';
import {createProject, fillNewProject, isEmptyProject} from './new-projects';
import {platformApiOf} from './platform-api';
import {bytesOf, captureStageThumbnail} from './thumbnail';

const messages = defineMessages({
  remix: {id: 'vn.share.step.remix', defaultMessage: 'Creating remix'},
  create: {id: 'vn.share.step.create', defaultMessage: 'Creating project'},
  package: {id: 'vn.share.step.package', defaultMessage: 'Packaging project'},
  upload: {id: 'vn.share.step.upload', defaultMessage: 'Uploading project'},
  uploading: {id: 'vn.share.step.uploading', defaultMessage: 'Uploading {percent}%'},
  process: {id: 'vn.share.step.process', defaultMessage: 'Processing on server'},
  publish: {id: 'vn.share.step.publish', defaultMessage: 'Sharing'},
  untitled: {id: 'vn.share.untitled', defaultMessage: 'Untitled'},
  gone: {
    id: 'vn.share.gone',
    defaultMessage: 'This project is not on Ovelt any more, or not in your account. You can save it as a new one.'
  },
  replaced: {
    id: 'vn.share.replaced',
    defaultMessage: 'Nothing was uploaded, because another project was opened or another user signed in.'
  }
});

export interface SaveProgress {
  phase: 'register' | 'package' | 'upload' | 'publish';
  message: string;
  /** In bytes. */
  loaded?: number;
  total?: number;
}
export interface PlatformSaveOptions {
  vm: VM;
  title?: string | null;
  thumbnailBlob?: Blob | null;
  share?: boolean;
  /** Leaves title and thumbnail as they are. */
  updateOnly?: boolean;
  onProgress?(progress: SaveProgress): void;
}
export interface SaveResult {
  id: string;
  /** Path of its page on the community site. */
  url: string;
  shared: boolean;
  /** The platform has the project as it is shown now. */
  isCurrent: boolean;
}

/** One save after the other finds out which project it is for: two at once would both make one. */
let registration: Promise<unknown> = Promise.resolve();

/** Saves the shown project to the platform: as a new one, a new version, or a remix of somebody else's. */
export async function saveToPlatform(options: PlatformSaveOptions): Promise<SaveResult> {
  const {vm, title, share = false, updateOnly = false, onProgress} = options;
  const report = (phase: SaveProgress['phase'], message: keyof typeof messages, more = {}): void =>
    onProgress?.({phase, message: pageText(messages[message], more), ...more});
  await connectTokens();
  const {account} = getTokens();
  // Text that is saved with it loads the project anew.
  const {project: shown} = vm.lastLoad;
  const api = platformApiOf(account);
  /** The project and the user that the save is for. */
  const isShown = (): boolean => vm.lastLoad.project === shown && getTokens().account === account;
  const name = title?.trim() || pageText(messages.untitled);
  const registered = registration.then(register);
  registration = registered.catch(() => {});
  const {project, isNew} = await registered;
  const {id} = project;
  let isCurrent = true;
  const bring = async (): Promise<void> => {
    if (!isNew && !updateOnly && title != null && project.title !== name) await api.updateProject(id, {title: name});
    report('package', 'package');
    // Packing takes all of the page's time at first: the caller's message has to be there before.
    await nextPaint();
    await openText()?.apply();
    await prepareSave(vm);
    if (!isShown()) throw new Error(pageText(messages.replaced));

    const hasChanged = watchChanges(vm);
    try {
      const files = vm.saveProjectSb3DontZip();
      const picture = updateOnly ? null : (options.thumbnailBlob ?? (await takeThumbnail(vm)));
      const sb3 = await pack(files, names => api.checkProjectAssets(id, names));
      report('upload', 'upload');
      const {extensionManager} = vm;
      const extensions = {
        addresses: Object.values(extensionManager.getExtensionURLs()),
        getSource: (address: string) => extensionManager.getSource(address)
      };
      await api.uploadProject(id, sb3, picture, reportUpload, extensions).catch(error => {
        // The platform takes no second version so soon after the last one.
        if (isNew || (error as ApiError).code !== 'debounced') throw error;
        isCurrent = false;
      });
    } finally {
      isCurrent = !hasChanged() && isCurrent;
    }
  };
  try {
    const forget = (): void => {
      if (getCurrentProjectId() === id) setCurrentProject(null);
    };
    await (isNew || isEmptyProject(id) ? fillNewProject(id, account, bring, forget) : bring());
  } catch (error) {
    // The service only says that it does not know the first user any more.
    const isOther = getTokens().account !== '' && getTokens().account !== account;
    throw isOther ? new Error(pageText(messages.replaced)) : error;
  }
  let shared = Boolean(project.shared);
  if (share && !shared) {
    report('publish', 'publish');
    await api.publish(id);
    shared = true;
  }
  if (isShown()) {
    setCurrentProject({...project, ...(!updateOnly && title != null && {title: name}), isOwner: true, shared});
    // A reload opens it again.
    history.replaceState(history.state, '', `#ov-${id}`);
  } else isCurrent = false;
  return {id, url: `/project/${id}`, shared, isCurrent};

  async function register(): Promise<{project: PlatformProject; isNew: boolean}> {
    const known = isShown() ? await refresh(getCurrentProject()) : null;
    if (!isShown()) throw new Error(pageText(messages.replaced));
    setCurrentProject(known);
    if (known?.isOwner === true) return {project: known, isNew: false};
    if (updateOnly) throw new Error(pageText(messages.gone));
    report('register', known ? 'remix' : 'create');
    const scratchOrigin = sessionStorage.getItem('vn:vantelle-scratch-origin');
    const id = known
      ? (await api.remix(known.id)).id
      : await createProject(account, {title: name, ...(scratchOrigin && {scratchOrigin})});
    const project = {id: String(id), isOwner: true, shared: false};
    if (isShown()) setCurrentProject(project);
    return {project, isNew: !known};
  }

  async function refresh(known: PlatformProject | null): Promise<PlatformProject | null> {
    if (!known) return null;
    try {
      return (await api.getProject(known.id)).project;
    } catch (error) {
      // Somebody has deleted it.
      if ((error as ApiError).status === 404) return null;
      throw error;
    }
  }

  function reportUpload(loaded: number, total: number): void {
    const percent = Math.min(100, Math.round((loaded / total) * 100));
    report('upload', percent < 100 ? 'uploading' : 'process', {percent, loaded, total});
  }
}

async function takeThumbnail(vm: VM): Promise<Blob | null> {
  const url = await captureStageThumbnail(vm);
  return url ? bytesOf(url) : null;
}

/** Bytes that are put together at once, so that the page goes on. */
const PIECE = 4 * 2 ** 20;
const WORTH_PACKING = /\.(json|svg|wav|ttf|otf)$/;

/** The project with those of its files that the platform has not got; with all when that cannot be told. */
async function pack(
  {'project.json': json, ...assets}: Record<string, Uint8Array>,
  check: (names: string[]) => Promise<{missing: string[]}>
): Promise<Blob> {
  const names = Object.keys(assets);
  const missing = await check(names).then(
    answer => names.filter(name => answer.missing.includes(name)),
    () => names
  );
  const parts: Blob[] = [];
  let pieces: Array<Uint8Array<ArrayBuffer>> = [];
  let size = 0;
  const flush = (): void => {
    parts.push(new Blob(pieces));
    pieces = [];
    size = 0;
  };
  await streamZip(
    ['project.json', ...missing].map(name => ({
      name,
      data: assets[name] ?? json,
      compression: WORTH_PACKING.test(name) ? 'DEFLATE' : 'STORE'
    })),
    piece => {
      pieces.push(piece as Uint8Array<ArrayBuffer>);
      size += piece.length;
      if (size >= PIECE) flush();
    }
  );
  flush();
  return new Blob(parts, {type: 'application/x.scratch.sb3'});
}
