/*
 * Builds the tree of the project's files from the running VM: costumes and sounds grouped by
 * target, then extensions, then fonts if there are any. The tree is a snapshot of names and ids,
 * while the bytes are read through `getData` when somebody asks for them. Names are cleaned and
 * made unique within their folder, so that the paths from `flattenAssetTree` do not collide.
 * Costumes and sounds also carry their owner, which the rows need for ordering and the window for
 * deleting.
 */
import type {MessageDescriptor} from 'react-intl';
import {base64ToUint8Array} from '../../../common/base64';
import type {DrawableTarget} from '../../../project/drawable-target';
import type {CostumeRecord, SoundRecord} from '../../../project/records';
import type {ExtensionManager} from '../../../vm/extensions/extension-manager';
import type {VM} from '../../../vm/virtual-machine';
import {exportCostumeFile} from '../../panes/costumes/costume-upload';
import {sanitizeAssetFileName, uniqueAssetFileName} from './file-names';
import {messages} from './messages';

export type Category = 'costumes' | 'sounds';
type FileType = 'image' | 'audio' | 'code' | 'font';

/** The costumes or the sounds of one sprite or of the stage. */
export interface Place {
  targetId: string;
  category: Category;
}

export interface FolderNode {
  kind: 'folder';
  /**
   * Serves as React key and as entry in the sets of open folders and selected files, so it must be
   * unique in the whole tree.
   */
  id: string;
  name: string;
  children: AssetTreeNode[];
  /** Where files can be brought in. */
  place?: Place;
}

export interface FileNode {
  kind: 'file';
  id: string;
  name: string;
  fileType: FileType;
  /**
   * May answer at once or with a promise, so callers have to await it. It can also fail, for
   * instance on a data URL without a comma.
   */
  getData: () => Promise<Uint8Array> | Uint8Array;
  /** Of costumes and sounds, which can be moved and deleted. */
  owner?: Place & {item: CostumeRecord | SoundRecord};
}

export type AssetTreeNode = FolderNode | FileNode;
type Translate = (message: MessageDescriptor) => string;

/** Every file of the project, as it would be unpacked. */
export function buildProjectAssetTree(vm: VM, title: string, translate: Translate): FolderNode {
  const {runtime} = vm;
  // The filter makes a new array, so sorting does not reorder the runtime's own list. The stage
  // comes first and the sprites keep their order.
  const targets = runtime.targets
    .filter(target => target.isOriginal)
    .sort((a, b) => Number(b.isStage) - Number(a.isStage));
  const folder = (id: string, message: MessageDescriptor, children: AssetTreeNode[]): FolderNode => ({
    kind: 'folder',
    id,
    name: translate(message),
    children
  });
  const fonts = fontFiles(vm);
  return {
    kind: 'folder',
    id: 'root',
    name: `${sanitizeAssetFileName(title.trim() || translate(messages.untitled))}.sb3`,
    children: [
      folder('costumes', messages.costumes, targetFolders(vm, targets, 'costumes', translate)),
      folder('sounds', messages.sounds, targetFolders(vm, targets, 'sounds', translate)),
      folder('extensions', messages.extensions, extensionFiles(vm)),
      ...(fonts.length ? [folder('fonts', messages.fonts, fonts)] : [])
    ]
  };
}

function targetFolders(vm: VM, targets: DrawableTarget[], category: Category, translate: Translate): FolderNode[] {
  // Sprites of other names may get the same one as a folder, and would overwrite each other.
  const taken = new Set<string>();
  // Names are given out in the order of the targets, so the stage gets its name first and a sprite
  // called "Stage" becomes "Stage (2)". In the same way "a/b" and "a:b" both turn into "a_b", and
  // the second is written as "a_b (2)".
  return targets.map(target => {
    const name = target.isStage ? translate(messages.stage) : sanitizeAssetFileName(target.getName());
    const place = {targetId: target.id, category};
    const children =
      category === 'costumes'
        ? mediaFiles(target.getCostumes(), place, 'image', 'costume', 'png', costume => exportCostumeFile(vm, costume))
        : mediaFiles(target.getSounds(), place, 'audio', 'sound', 'wav', sound => sound.asset!.data);
    return {
      kind: 'folder',
      id: `${category}-target:${target.id}`,
      name: uniqueAssetFileName(name, taken),
      children,
      place
    };
  });
}

function mediaFiles<T extends CostumeRecord | SoundRecord>(
  items: readonly T[],
  place: Place,
  fileType: FileType,
  fallback: string,
  format: string,
  read: (item: T) => Uint8Array
): FileNode[] {
  const taken = new Set<string>();
  // The id holds the position, not the item. After a move or a deletion the same id can mean
  // another file, so ids must not be kept across a rebuild of the tree.
  return items.map((item, index) => ({
    kind: 'file',
    id: `${place.category}:${place.targetId}:${index}`,
    name: uniqueAssetFileName(
      `${sanitizeAssetFileName(item.name || fallback)}.${item.asset?.dataFormat ?? format}`,
      taken
    ),
    fileType,
    // Reading waits until here, so that building the tree exports no costume.
    getData: () => read(item),
    owner: {...place, item}
  }));
}

function extensionFiles({extensionManager}: VM): FileNode[] {
  const taken = new Set<string>();
  return Object.entries(extensionManager.getExtensionURLs())
    .sort(([a], [b]) => a.localeCompare(b))
    .map(([id, url]) => ({
      kind: 'file',
      id: `extension:${id}`,
      name: uniqueAssetFileName(`${sanitizeAssetFileName(id)}.js`, taken),
      fileType: 'code',
      // Loading is put off as well, and a failure shows up when the file is read, not when the
      // tree is built.
      getData: () => readSource(extensionManager, url)
    }));
}

/** Pages may not fetch every address of data that the project can hold. */
async function readSource(extensionManager: ExtensionManager, url: string): Promise<Uint8Array> {
  if (/^data:/i.test(url)) {
    const comma = url.indexOf(',');
    if (comma === -1) throw new Error('Invalid data URL');
    // Percent signs are decoded before the base64 step, since the body may be escaped in either
    // form: "data:text/javascript,a%20b" gives the bytes of "a b".
    const body = decodeURIComponent(url.slice(comma + 1));
    return url.slice(0, comma).includes(';base64') ? base64ToUint8Array(body) : new TextEncoder().encode(body);
  }
  return new TextEncoder().encode(await extensionManager.getSource(url));
}

function fontFiles({runtime}: VM): FileNode[] {
  const taken = new Set<string>();
  // System fonts and fonts without data are left out, but `index` still counts them. If the first
  // of two fonts is a system font, the other gets the id "fonts:1".
  return runtime.fontManager.getFonts().flatMap(({system, name, data, format}, index) =>
    system || !data
      ? []
      : {
          kind: 'file',
          id: `fonts:${index}`,
          name: uniqueAssetFileName(
            `${sanitizeAssetFileName(name || 'font')}.${(format || 'ttf').toLowerCase()}`,
            taken
          ),
          fileType: 'font',
          getData: () => data
        }
  );
}

/** The files below a node with their paths, the node's own name left out. */
export function flattenAssetTree(node: FolderNode, path = ''): Array<{file: FileNode; path: string}> {
  // The path grows by one folder name and a slash per level, as in "Costumes/Stage/backdrop.svg".
  // Folders without files leave no entry.
  return node.children.flatMap(child =>
    child.kind === 'file' ? {file: child, path: path + child.name} : flattenAssetTree(child, `${path}${child.name}/`)
  );
}
