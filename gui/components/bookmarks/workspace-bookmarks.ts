import {randomId} from '../../../common/random-id';
import type {DrawableTarget} from '../../../project/drawable-target';
import {ScratchBlocksLoader} from '../../lib/scratch-blocks-loader';
import type {VM} from '../../../vm/virtual-machine';

/** What the code area showed. */
export interface BookmarkPlace {
  /** The upper left corner of the view. */
  scrollX: number;
  scrollY: number;
  scale: number;
  /** Ids are new each time a project is opened; then the name says which sprite it was. */
  targetId: string | null;
  targetName?: string;
}
export interface Bookmark {
  name: string;
  category: string;
  state: BookmarkPlace;
  timestamp?: number;
}
export interface BookmarkSet {
  bookmarks: Bookmark[];
  categories: string[];
  collapsedCategories: string[];
}

const PREFIX = 'WORKSPACE_BOOKMARKS:';
const VERSION = '2.0';
const DEFAULT_CATEGORY = 'General';
/** Out of the way of the stage's scripts. */
const COMMENT = {xy: {x: -1000, y: -1000}, width: 200, height: 100, minimized: true};

const strings = (list: unknown): string[] =>
  Array.isArray(list) ? [...new Set(list.filter(entry => entry && typeof entry === 'string'))] : [];

function readBookmark(entry: any): Bookmark[] {
  const {name, category, state, timestamp} = entry ?? {};
  const isPlace = [state?.scrollX, state?.scrollY, state?.scale].every(Number.isFinite) && state.scale > 0;
  if (typeof name !== 'string' || !name.trim() || !isPlace) return [];
  const isDate = typeof timestamp === 'number' && !Number.isNaN(new Date(timestamp).getTime());
  return [
    {
      name,
      category: typeof category === 'string' && category ? category : DEFAULT_CATEGORY,
      state,
      ...(isDate && {timestamp})
    }
  ];
}

/** Makes a set of whatever a file holds. */
export function normalizeWorkspaceBookmarks(value: any): BookmarkSet {
  const bookmarks = (Array.isArray(value?.bookmarks) ? value.bookmarks : []).flatMap(readBookmark) as Bookmark[];
  const named = [...strings(value?.categories), ...bookmarks.map(({category}) => category)];
  return {
    bookmarks,
    categories: named.length ? strings(named) : [DEFAULT_CATEGORY],
    collapsedCategories: strings(value?.collapsedCategories)
  };
}

const findComment = (stage: DrawableTarget | null | undefined) =>
  Object.values(stage?.comments ?? {}).find(({text}) => String(text).startsWith(PREFIX));

/** They stand in a comment of the stage, and so in the project's file. What cannot be read counts as none. */
export function readWorkspaceBookmarks(vm: VM): BookmarkSet {
  const text = findComment(vm.runtime.getTargetForStage())?.text.slice(PREFIX.length);
  try {
    return normalizeWorkspaceBookmarks(text && JSON.parse(text));
  } catch (error) {
    console.warn('Failed to load workspace bookmarks:', error);
    return normalizeWorkspaceBookmarks(null);
  }
}

/** As an edit of that comment, so that everybody who follows the project hears of it. */
export function writeWorkspaceBookmarks(vm: VM, set: BookmarkSet): void {
  const stage = vm.runtime.getTargetForStage();
  if (!stage) return;
  const text = PREFIX + JSON.stringify({...set, version: VERSION, timestamp: Date.now()});
  const comment = findComment(stage);
  const commentId = comment?.id ?? randomId();
  vm.blockListener(
    comment
      ? {type: 'comment_change', commentId, oldContents_: {text: comment.text}, newContents_: {text}}
      : {type: 'comment_create', commentId, text, ...COMMENT},
    stage.id
  );
  if (vm.editingTarget === stage) show(commentId, text);
}

/** The code area has a comment of its own, which is no step for the user to take back. */
function show(commentId: string, text: string): void {
  if (!ScratchBlocksLoader.isLoaded()) return;
  const {Events} = ScratchBlocksLoader.get();
  const workspace = ScratchBlocksLoader.get().getMainWorkspace();
  const shown = workspace?.getCommentById(commentId);
  if (shown) return shown.change({text});
  Events.disable();
  try {
    workspace?.addComment(commentId, null, text, COMMENT.xy, COMMENT.width, COMMENT.height, COMMENT.minimized);
  } finally {
    Events.enable();
  }
}
