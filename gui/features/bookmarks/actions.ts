/*
 * Carries out what the bookmarks menu offers: storing the current view of the block workspace,
 * going back to it, and editing, deleting, exporting, importing or clearing stored views. No copy
 * of the set is kept here; it is read from the virtual machine for each action. Edits go through
 * change, which reads it again after the questions have been answered, so that what was stored in
 * the meantime is not overwritten. Clearing alone writes a whole new set.
 */
import {chooseFile} from '../../../ui/desktop/choose-file';
import {pageText} from '../../../ui/locales/page-text';
import {confirmDeletion, showAlert, showPrompt, whileOpen} from '../../base/dialogs/simple-dialogs';
import type {VM} from '../../../vm/virtual-machine';
import {mainWorkspace} from '../../base/workspace/main-workspace';
import {saveBlobAs} from '../../../ui/desktop/save-blob-as';
import {showBlocks} from '../../base/code-tab';
import {
  findBookmarkedTarget,
  normalizeWorkspaceBookmarks,
  readNames,
  readWorkspaceBookmarks,
  writeWorkspaceBookmarks,
  type Bookmark,
  type BookmarkPlace,
  type BookmarkSet
} from './workspace-bookmarks';

const MOST = 20;

const errorTitle = (): string => pageText({id: 'zp.workspaceBookmarks.errorTitle', defaultMessage: 'Error'});
export const defaultCategory = (): string =>
  pageText({id: 'zp.menuBar.bookmarkDefaultCategory', defaultMessage: 'General'});

/**
 * Replaces the fields that the callback returns, then adds categories that bookmarks have and the
 * list lacks. With the categories ['General'] and a new bookmark in 'Loops', it writes ['General',
 * 'Loops']. A category stays when its last bookmark goes.
 */
function change(vm: VM, changes: (set: BookmarkSet) => Partial<BookmarkSet>): void {
  const set = readWorkspaceBookmarks(vm);
  const changed = {...set, ...changes(set)};
  const categories = [...new Set([...changed.categories, ...changed.bookmarks.map(({category}) => category)])];
  writeWorkspaceBookmarks(vm, {...changed, categories});
}

function currentPlace(vm: VM): BookmarkPlace | null {
  const workspace = mainWorkspace();
  if (!workspace) return null;
  const {viewLeft: scrollX, viewTop: scrollY} = workspace.getMetrics();
  const target = vm.editingTarget;
  return {scrollX, scrollY, scale: workspace.scale, targetId: target?.id ?? null, targetName: target?.getName()};
}

/** Answers once everything has been asked. */
export async function addBookmark(vm: VM): Promise<void> {
  const {bookmarks, categories} = readWorkspaceBookmarks(vm);
  if (bookmarks.length >= MOST) {
    return showAlert(
      errorTitle(),
      pageText(
        {
          id: 'zp.workspaceBookmarks.maxReached',
          defaultMessage: 'Maximum number of bookmarks reached ({max})'
        },
        {max: MOST}
      )
    );
  }
  // Taken before the questions, so the bookmark keeps the view from which it was asked for, even
  // if the workspace moves meanwhile.
  const state = currentPlace(vm);
  if (!state) return;
  const spare = pageText(
    {id: 'zp.menuBar.bookmarkDefaultName', defaultMessage: 'Bookmark {index}'},
    {index: bookmarks.length + 1}
  );
  const isMeant = whileOpen(vm);
  const name = await askName(spare, isMeant);
  // A cancelled name skips the second question, and null from either one ends without a bookmark.
  const category = name === null ? null : await askCategory(categories, defaultCategory(), isMeant);
  if (name === null || category === null) return;
  // A blank name becomes the spare one: 'Bookmark 4' when three were stored at the start.
  const added = {name: name.trim() || spare, category, state, timestamp: Date.now()};
  change(vm, set => ({bookmarks: [...set.bookmarks, added]}));
}

const askName = (name: string, isMeant: () => boolean): Promise<string | null> =>
  showPrompt(
    pageText({id: 'zp.workspaceBookmarks.nameTitle', defaultMessage: 'Bookmark Name'}),
    pageText({id: 'zp.workspaceBookmarks.namePrompt', defaultMessage: 'Bookmark name:'}),
    name,
    isMeant
  );

async function askCategory(
  categories: readonly string[],
  category: string,
  isMeant: () => boolean
): Promise<string | null> {
  const answer = await showPrompt(
    pageText({id: 'zp.workspaceBookmarks.categoryTitle', defaultMessage: 'Bookmark Category'}),
    pageText(
      {id: 'zp.workspaceBookmarks.categoryPrompt', defaultMessage: 'Category (existing: {categories})'},
      {categories: categories.join(', ')}
    ),
    category,
    isMeant
  );
  // Null means cancelled, and blank text means the default category. Other text is taken as it is,
  // so a new category is made just by typing it.
  return answer === null ? null : answer.trim() || defaultCategory();
}

/** The bookmark as it is stored now, which somebody else may have changed. */
const isSame =
  (a: Bookmark) =>
  (b: Bookmark): boolean =>
    a.name === b.name && a.timestamp === b.timestamp && JSON.stringify(a.state) === JSON.stringify(b.state);

export async function editBookmark(vm: VM, edited: Bookmark): Promise<void> {
  const isMeant = whileOpen(vm);
  const name = (await askName(edited.name, isMeant))?.trim();
  if (!name) return;
  const {categories} = readWorkspaceBookmarks(vm);
  // Cancelling this question keeps the old category but still stores the new name; a cancelled or
  // blank name has ended the edit before.
  const category = (await askCategory(categories, edited.category, isMeant)) ?? edited.category;
  change(vm, ({bookmarks}) => {
    // The edited object comes from an earlier reading, so it is looked up by content. An index of
    // -1 must not reach `with`, which would count from the end and change the last bookmark.
    const at = bookmarks.findIndex(isSame(edited));
    return {bookmarks: at < 0 ? bookmarks : bookmarks.with(at, {...bookmarks[at], name, category})};
  });
}

export const deleteBookmark = (vm: VM, deleted: Bookmark): void =>
  change(vm, ({bookmarks}) => {
    // With -1 toSpliced would remove the last bookmark, so one that is gone already leaves the
    // list as it is. Of several equal ones the first goes.
    const at = bookmarks.findIndex(isSame(deleted));
    return {bookmarks: at < 0 ? bookmarks : bookmarks.toSpliced(at, 1)};
  });

export const toggleCategory = (vm: VM, category: string): void =>
  change(vm, ({collapsedCategories: collapsed}) => ({
    collapsedCategories: collapsed.includes(category)
      ? collapsed.filter(one => one !== category)
      : [...collapsed, category]
  }));

export async function goToBookmark(vm: VM, {state}: Bookmark): Promise<void> {
  const target = findBookmarkedTarget(vm, state);
  // Only what is shown can be scrolled.
  if (!(await showBlocks())) return;
  // If the target is not found, the view is applied to the one being edited.
  if (target && target !== vm.editingTarget) vm.setEditingTarget(target.id);
  const workspace = mainWorkspace();
  if (!workspace) return;
  workspace.setScale(state.scale);
  // Scrolling places the canvas and not the view, hence the signs: a view at 120, 40 needs a
  // scroll to -120, -40.
  workspace.scroll(-state.scrollX, -state.scrollY);
}

export function exportBookmarks(vm: VM): void {
  // The added fields stand last, so they win over fields of the same name in the set.
  const file = {...readWorkspaceBookmarks(vm), version: '2.0', exportDate: new Date().toISOString()};
  saveBlobAs(
    `workspace-bookmarks-${Date.now()}.json`,
    new Blob([JSON.stringify(file, null, 2)], {type: 'application/json'})
  );
}

export async function importBookmarks(vm: VM): Promise<void> {
  const file = await chooseFile('.json,application/json');
  if (!file) return;
  let data: any;
  try {
    data = JSON.parse(await file.text());
    // JSON without a list ends in the same catch as a file that is no JSON: one alert, and nothing
    // is changed.
    if (!Array.isArray(data?.bookmarks)) throw new Error('No list of bookmarks');
  } catch (error) {
    console.warn('Failed to import workspace bookmarks:', error);
    return showAlert(
      pageText({id: 'zp.workspaceBookmarks.importErrorTitle', defaultMessage: 'Error'}),
      pageText({
        id: 'zp.workspaceBookmarks.importFailed',
        defaultMessage: 'Failed to import bookmarks. Please check the file format.'
      })
    );
  }
  const read = normalizeWorkspaceBookmarks(data);
  change(vm, ({bookmarks, categories}) => {
    // Category and time do not count: the same name and place in another category is known
    // already.
    const keyOf = ({name, state}: Bookmark): string => JSON.stringify([name, state]);
    const known = new Set(bookmarks.map(keyOf));
    // `add` returns the set, which is truthy, so the filter keeps the bookmark and also drops its
    // repetition later in the file.
    const added = read.bookmarks.filter(bookmark => !known.has(keyOf(bookmark)) && known.add(keyOf(bookmark)));
    // Those of the bookmarks come with them.
    return {bookmarks: [...bookmarks, ...added], categories: [...categories, ...readNames(data.categories)]};
  });
  await showAlert(
    pageText({id: 'zp.workspaceBookmarks.importTitle', defaultMessage: 'Success'}),
    pageText(
      {
        id: 'zp.workspaceBookmarks.importSuccess',
        defaultMessage: 'Successfully imported {count} bookmarks!'
      },
      {count: read.bookmarks.length}
    )
  );
}

export async function clearBookmarks(vm: VM): Promise<void> {
  const count = readWorkspaceBookmarks(vm).bookmarks.length;
  if (!count) return;
  const isSure = await confirmDeletion(
    pageText({id: 'zp.workspaceBookmarks.clearTitle', defaultMessage: 'Confirm'}),
    pageText(
      {
        id: 'zp.workspaceBookmarks.clearAllConfirm',
        defaultMessage: 'Are you sure you want to delete all {count} bookmarks? This action cannot be undone.'
      },
      {count}
    ),
    whileOpen(vm)
  );
  // Categories go too, while deleting the bookmarks one by one would leave them in the list.
  if (isSure) writeWorkspaceBookmarks(vm, {bookmarks: [], categories: [defaultCategory()], collapsedCategories: []});
}
