/** Some tabs with a code editor below them. */
export interface Group {
  id: number;
  /** From the top. Within a row, groups stand in the order of the list. */
  row: number;
  /** The tabs. */
  files: readonly string[];
  active: string | null;
}

/** Every change gives a new one. No group is empty, unless it is the only one. */
export interface Layout {
  groups: readonly Group[];
  /** The group that the user works in. */
  focused: number;
}

export type Direction = 'left' | 'right' | 'down';

const MOST_GROUPS = 4;

export const emptyLayout: Layout = {groups: [{id: 1, row: 0, files: [], active: null}], focused: 1};

export const focusedGroup = ({groups, focused}: Layout): Group => groups.find(({id}) => id === focused) ?? groups[0];
export const currentFile = (layout: Layout): string | null => focusedGroup(layout).active;

/** Drops empty groups and rows. */
export function normalizeGroups({groups, focused}: Layout): Layout {
  const left = groups.filter(({files}) => files.length > 0);
  if (!left.length) return emptyLayout;
  const rows = [...new Set(left.map(({row}) => row))].sort((a, b) => a - b);
  return {
    groups: left.map(group => ({...group, row: rows.indexOf(group.row)})),
    focused: left.some(({id}) => id === focused) ? focused : left[0].id
  };
}

const change = (layout: Layout, id: number, changed: (group: Group) => Partial<Group>): Layout => ({
  ...layout,
  groups: layout.groups.map(group => (group.id === id ? {...group, ...changed(group)} : group))
});

/** Without a group the file shows in the one that has it already, else in the focused one. */
export function showFile(layout: Layout, path: string, id?: number): Layout {
  const group =
    layout.groups.find(each => (id === undefined ? each.files.includes(path) : each.id === id)) ?? focusedGroup(layout);
  const shown = change(layout, group.id, ({files}) => ({
    files: files.includes(path) ? files : [...files, path],
    active: path
  }));
  return {...shown, focused: group.id};
}

/** Its neighbour shows instead: the one that takes its place. */
export function closeTab(layout: Layout, id: number, path: string): Layout {
  return normalizeGroups(
    change(layout, id, ({files, active}) => {
      const left = files.filter(file => file !== path);
      const next = left[files.indexOf(path)] ?? left.at(-1) ?? null;
      return {files: left, active: active === path ? next : active};
    })
  );
}

const without = ({files, active}: Group, path: string): Pick<Group, 'files' | 'active'> => {
  const left = files.filter(file => file !== path);
  return {files: left, active: active === path ? (left[0] ?? null) : active};
};

/** For a file that is gone. */
export const closeEverywhere = (layout: Layout, path: string): Layout =>
  normalizeGroups({...layout, groups: layout.groups.map(group => ({...group, ...without(group, path)}))});

/** Tabs stay where they are under the file's new name. */
export function renameFile(layout: Layout, path: string, name: string): Layout {
  const rename = (file: string): string => (file === path ? name : file);
  return {
    ...layout,
    groups: layout.groups.map(group => ({
      ...group,
      files: group.files.map(rename),
      active: group.active && rename(group.active)
    }))
  };
}

export function moveTab(layout: Layout, path: string, from: number, to: number): Layout {
  if (from === to || !layout.groups.find(({id}) => id === from)?.files.includes(path)) return layout;
  return normalizeGroups(
    showFile(
      change(layout, from, group => without(group, path)),
      path,
      to
    )
  );
}

/** Puts a tab of the group into a new one beside or below it. */
export function splitGroup(layout: Layout, id: number, path: string, direction: Direction): Layout {
  const {groups} = layout;
  const at = groups.findIndex(group => group.id === id);
  if (groups.length >= MOST_GROUPS || !groups[at]?.files.includes(path) || groups[at].files.length < 2) return layout;
  const {row} = groups[at];
  const isBelow = direction === 'down';
  const added: Group = {
    id: Math.max(...groups.map(group => group.id)) + 1,
    row: isBelow ? row + 1 : row,
    files: [path],
    active: path
  };
  const others = change(layout, id, group => without(group, path)).groups.map(group =>
    isBelow && group.row > row ? {...group, row: group.row + 1} : group
  );
  return normalizeGroups({
    groups: others.toSpliced(direction === 'left' ? at : at + 1, 0, added),
    focused: added.id
  });
}

/** The shortest end of the path that no other open file has. */
export function tabLabel(path: string, open: Iterable<string>): string {
  const segments = path.split('/');
  const others = [...open].filter(other => other !== path);
  for (let count = 1; count < segments.length; count++) {
    const label = segments.slice(-count).join('/');
    if (!others.some(other => other === label || other.endsWith(`/${label}`))) return label;
  }
  return path;
}
