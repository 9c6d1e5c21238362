import type {Stop} from '../../../common/event-emitter';
import type {DrawableTarget} from '../../../project/drawable-target';
import type {VM} from '../../../vm/virtual-machine';
import {findStageComment, writeStageComment} from '../../base/workspace/stage-comment';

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

export const readNames = (list: unknown): string[] =>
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
  const named = [...readNames(value?.categories), ...bookmarks.map(({category}) => category)];
  return {
    bookmarks,
    categories: named.length ? readNames(named) : [DEFAULT_CATEGORY],
    collapsedCategories: readNames(value?.collapsedCategories)
  };
}

const isOurs = (text: string): boolean => text.startsWith(PREFIX);

/** They stand in a comment of the stage, and so in the project's file. What cannot be read counts as none. */
export function readWorkspaceBookmarks(vm: VM): BookmarkSet {
  const text = findStageComment(vm, isOurs)?.text.slice(PREFIX.length);
  try {
    return normalizeWorkspaceBookmarks(text && JSON.parse(text));
  } catch (error) {
    console.warn('Failed to load workspace bookmarks:', error);
    return normalizeWorkspaceBookmarks(null);
  }
}

export const writeWorkspaceBookmarks = (vm: VM, set: BookmarkSet): void =>
  writeStageComment(vm, isOurs, PREFIX + JSON.stringify({...set, version: VERSION, timestamp: Date.now()}));

export const findBookmarkedTarget = (
  {runtime: {targets}}: VM,
  {targetId, targetName}: BookmarkPlace
): DrawableTarget | undefined =>
  targets.find(({id}) => id === targetId) ?? targets.find(one => one.isOriginal && one.getName() === targetName);

/** The bookmarks of a sprite that gets another name go with it. */
export const followSpriteNames = (vm: VM): Stop =>
  vm.points.renameSprite.instead((rename, targetId, name) => {
    const set = readWorkspaceBookmarks(vm);
    const own = set.bookmarks.filter(({state}) => findBookmarkedTarget(vm, state)?.id === targetId);
    rename(targetId, name);
    const targetName = vm.runtime.getTargetById(targetId)?.getName();
    if (own.every(({state}) => state.targetName === targetName)) return;
    const renamed = (one: Bookmark): Bookmark =>
      own.includes(one) ? {...one, state: {...one.state, targetId, targetName}} : one;
    writeWorkspaceBookmarks(vm, {...set, bookmarks: set.bookmarks.map(renamed)});
  });
