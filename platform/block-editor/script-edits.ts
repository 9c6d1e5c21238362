/** Distances from the workspace's origin, as the project keeps them in every direction of writing. */
interface Place {
  x: number;
  y: number;
}
export interface CommentContents {
  text?: string;
  width?: number;
  height?: number;
  minimized?: boolean;
}
export interface CommentRecord {
  commentId: string;
  /** None of a comment that stands alone. */
  blockId?: string | null;
  text: string;
  xy: Place | null;
  width: number;
  height: number;
  minimized?: boolean;
}
/** What a variable is called, and who may use it. */
export interface VariableScope {
  name: string;
  isLocal: boolean;
  isCloud: boolean;
}
export interface FrameContents {
  title?: string;
  width?: number;
  height?: number;
  collapsed?: boolean;
  blockIds?: string[];
}
export interface FrameRecord extends Required<FrameContents> {
  frameId: string;
  xy: Place;
}

interface ScriptEdits {
  /** A new script; `ids` are those of all its blocks. */
  create: {blockId: string; ids?: string[]; xml: string | Element};
  /** `name` is that of a field. */
  change: {blockId: string; element: 'field' | 'mutation' | 'checkbox'; name?: string; newValue: unknown};
  move: {
    blockId: string;
    oldParentId?: string;
    oldInputName?: string;
    oldCoordinate?: Place;
    newParentId?: string;
    newInputName?: string;
    newCoordinate?: Place;
  };
  delete: {blockId: string; ids?: string[]; oldXml?: string | Element; wasShadow?: boolean};

  var_create: {varId: string; varName: string; varType: string; isLocal?: boolean; isCloud?: boolean};
  var_rename: {varId: string; oldName?: string; newName: string};
  /** A variable goes to other owners with all that it has. */
  var_scope: {varId: string; oldScope: VariableScope; newScope: VariableScope};
  var_delete: {varId: string; varName?: string; varType?: string; isLocal?: boolean; isCloud?: boolean};

  comment_create: CommentRecord;
  comment_change: {
    commentId: string;
    blockId?: string | null;
    oldContents_: CommentContents;
    newContents_: CommentContents;
  };
  comment_move: {commentId: string; blockId?: string | null; oldCoordinate_: Place; newCoordinate_: Place};
  comment_delete: CommentRecord;

  frame_create: FrameRecord;
  frame_change: {frameId: string; oldContents_: FrameContents; newContents_: FrameContents};
  frame_move: {frameId: string; oldCoordinate_: Place; newCoordinate_: Place};
  frame_delete: FrameRecord;

  // These change no script, but the running project answers them.
  ui: {blockId: string; element: 'stackclick'};
  dragOutside: {blockId: string; isOutside: boolean};
  /** `xml` has the scripts of a drop beside the code area; `frame` is the one that holds them, as the project keeps it. */
  endDrag: {blockId: string; isOutside: boolean; xml?: string | Element | null; frameId?: string; frame?: object};
}

/** What the block editor reports of scripts, and the project applies. */
export type ScriptEdit<Type extends keyof ScriptEdits = keyof ScriptEdits> = {
  [T in Type]: {type: T} & ScriptEdits[T];
}[Type];
export type ScriptEditType = ScriptEdit['type'];
/** The members of an edit of this type. */
export type EditMembers<Type extends ScriptEditType> = ScriptEdits[Type];

const types: Record<ScriptEditType, true> = {
  create: true,
  change: true,
  move: true,
  delete: true,
  var_create: true,
  var_rename: true,
  var_scope: true,
  var_delete: true,
  comment_create: true,
  comment_change: true,
  comment_move: true,
  comment_delete: true,
  frame_create: true,
  frame_change: true,
  frame_move: true,
  frame_delete: true,
  ui: true,
  dragOutside: true,
  endDrag: true
};

/** The others are news for the running project only. */
export const changesScripts = ({type}: ScriptEdit): boolean => !['ui', 'dragOutside', 'endDrag'].includes(type);

/** Workspaces also report what concerns only those who look at them, such as a selected block. */
export const isScriptEdit = (event: {type: string}): event is ScriptEdit => Object.hasOwn(types, event.type);

type Members = Record<string, any>;
const places = ['oldCoordinate', 'newCoordinate', 'oldCoordinate_', 'newCoordinate_'];

/** The stored form of an edit, in which it can leave the page. Places are whole numbers in it. */
export function writeEventRecord(edit: ScriptEdit): Members {
  const record: Members = 'toJson' in edit ? (edit as {toJson(): Members}).toJson() : {...edit};
  for (const name of ['oldCoordinate', 'newCoordinate', 'oldContents', 'newContents']) {
    const value = record[`${name}_`] ?? record[name];
    delete record[`${name}_`];
    if (value === undefined) continue;
    record[name] = typeof value.x === 'number' ? `${Math.round(value.x)},${Math.round(value.y)}` : value;
  }
  return record;
}

/**
 * The stored form of an edit as a block container takes it. So a target whose scripts are not shown follows an edit
 * without a workspace and without the library's code.
 */
export function readEventRecord(record: {type: ScriptEditType} & Members): ScriptEdit {
  const event: Members = {...record};
  for (const name of places) if (typeof event[name] === 'string') event[name] = toPlace(event[name]);
  event.oldContents_ ??= event.oldContents;
  event.newContents_ ??= event.newContents;
  event.newCoordinate_ ??= event.newCoordinate;
  return event as ScriptEdit;
}

function toPlace(text: string): Place {
  const [x, y] = text.split(',').map(Number);
  return {x: x || 0, y: y || 0};
}
