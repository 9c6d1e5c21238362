/**
 * The syntax tree of one source file: plain records, made by the parser and read by the packer and the block emitter.
 * Values, statements and callees are told apart by `type`, the arguments of a call by `kind`.
 */

export type Json = null | boolean | number | string | Json[] | {[key: string]: Json};

/** Something that fills an input or a field. */
export type Value =
  | NumberValue
  | StringValue
  | BooleanValue
  | NullValue
  | JsonValue
  | IdentValue
  | ReferenceValue
  | ArgValue
  | CallValue
  | ObscuredValue
  | ArrayValue;

export interface NumberValue {
  type: 'number';
  value: number;
  /** The number as it was written, which is what the block shows: 1e3 stays 1e3. */
  raw: string;
}
export interface StringValue {
  type: 'string';
  value: string;
}
export interface BooleanValue {
  type: 'boolean';
  value: boolean;
}
export interface NullValue {
  type: 'null';
}
/** An array or an object written out; inputs in the short form of project files come this way, too. */
export interface JsonValue {
  type: 'json';
  value: Json;
}
/** A bare name: a parameter, a list, a local or a variable, in this order. */
export interface IdentValue {
  type: 'ident';
  name: string;
}
/** A variable, list or broadcast by its name. The id is there if the name alone would mean another one. */
export interface ReferenceValue {
  type: 'var' | 'list' | 'broadcast';
  name: string;
  id: string | null;
}
/** A parameter of a custom block by the name that it shows. */
export interface ArgValue {
  type: 'arg';
  name: string;
  id: string | null;
  bool?: true;
}
export interface CallValue {
  type: 'call';
  value: Call;
  /** Written with the word `shadow`: the block belongs to the input and cannot be dragged out. */
  shadow?: true;
}
/** `active ?? shadow`: a value that lies over another one. */
export interface ObscuredValue {
  type: 'obscured';
  active: Value;
  shadow: Value;
}
/** The content of a field as project files hold it: [text] or [name, id]. Only fields have it. */
export interface ArrayValue {
  type: 'array';
  value: Array<string | null>;
}

/** One block. As a value it stands inside a `CallValue`, as a statement by itself. */
export interface Call extends TopLevelComments {
  type: 'call';
  callee: Callee;
  args: Argument[];
  /** The line of the first word, on statements. */
  line?: number;
}

export type Callee =
  /** With the line if the block was called by its plain name. */
  | {type: 'opcode'; name: string; line?: number}
  /** A call of the custom block whose definition has this identifier. */
  | {type: 'procedureCall'; name: string; line: number}
  /**
   * `ident.method(…)` with nothing but positional arguments. What it means is known only after all files were read: an
   * operation on a list, a procedure of an imported package, a letter of a text, or the opcode `ident_method`.
   */
  | {type: 'identOrMethod'; ident: string; method: string; line: number};

export type Argument = PositionalArgument | KeyedArgument | BranchArgument;

export interface PositionalArgument {
  kind: 'positional';
  /** Missing where a list operation was written with too few arguments: the input stays empty. */
  value?: Value;
}
export interface KeyedArgument {
  kind: 'keyed';
  sep: 'input' | 'field';
  key: string;
  value?: Value;
}
/** The mouth of a C-shaped block. */
export interface BranchArgument {
  kind: 'branch';
  key: 'substack' | 'then' | 'else';
  /** The input that gets the branch; null for `key` in capitals. */
  wireKey: string | null;
  body: Statement[];
}

export type Statement = Call | ProcDef | WhenScript | ChainScript | LocalDecl | DanglingNext | Declaration;

/** Statements that say something about the sprite or the project. They make no blocks and end no loose script. */
export type Declaration =
  | UseDecl
  | ImportDecl
  | VarDecl
  | WatchDecl
  | CommentDecl
  | PlatformDecl
  | SpriteDecl
  | AssetDecl;

/** Comments that were written around a statement outside all braces. */
interface TopLevelComments {
  leadingComments?: CommentDecl[];
  trailingComments?: CommentDecl[];
}
interface WithLine {
  /** The line of the first word. */
  line?: number;
}

/** `def @ident(params) "proccode" …options { body }` */
export interface ProcDef extends TopLevelComments, WithLine {
  type: 'procDef';
  ident: string;
  params: Parameter[];
  proccode: string | null;
  warp: boolean;
  /** Sprites without a definition of their own may call it, too. */
  global: boolean;
  customcolor: string | null;
  returns: string | null;
  returnsListRef: boolean;
  x: number | null;
  y: number | null;
  body: Statement[];
}
export interface Parameter {
  /** How the body names it. */
  ident: string;
  /** How the block shows it. */
  name: string;
  isListRef: boolean;
}
/** `when hat { body }` */
export interface WhenScript extends TopLevelComments, WithLine {
  type: 'whenScript';
  hat: Call;
  x: number | null;
  y: number | null;
  body: Statement[];
}
/** `script { body }`: blocks without a hat, or with one that has no word. */
export interface ChainScript extends TopLevelComments, WithLine {
  type: 'chainScript';
  x: number | null;
  y: number | null;
  body: Statement[];
}
/** `local name = value`: sets a variable that only this script uses. */
export interface LocalDecl extends TopLevelComments, WithLine {
  type: 'localDecl';
  name: string;
  value: Value;
}
/** The script goes on with an existing block. */
export interface DanglingNext extends TopLevelComments, WithLine {
  type: 'danglingNext';
  id: string;
}

/** An extension, and the place it is loaded from. */
export interface UseDecl extends WithLine {
  type: 'useDecl';
  id: string;
  url: string | null;
}
/** A package of the standard library. */
export interface ImportDecl extends WithLine {
  type: 'importDecl';
  id: string;
  alias: string | null;
}
/** A variable or a list with its value. */
export interface VarDecl extends WithLine {
  type: 'varDecl';
  name: string;
  value: Json;
  isList: boolean;
  cloud: boolean;
  id: string | null;
}
/** A monitor on the stage. */
export interface WatchDecl extends WithLine {
  type: 'watchDecl';
  isList: boolean;
  name: string;
  mode: 'large' | 'slider' | null;
  x: number | null;
  y: number | null;
  width: number | null;
  height: number | null;
  visible: boolean;
  sliderMin: number | null;
  sliderMax: number | null;
  isDiscrete: boolean;
  sprite: string | null;
  id: string | null;
}
export interface CommentDecl extends WithLine {
  type: 'commentDecl';
  text: string;
  x: number;
  y: number;
  width: number;
  height: number;
  minimized: boolean;
  /** The id of the block that the comment belongs to. */
  forId: string | null;
  /** Without `forId`: whether it belongs to the statement before or after it. */
  anchor: 'prev' | 'next';
  /** Written as `// text`. */
  fromLineComment?: true;
}
export interface PlatformDecl extends WithLine {
  type: 'platformDecl';
  name: string;
  url: string | null;
}
export interface SpriteDecl extends WithLine {
  type: 'spriteDecl';
  props: SpriteProps;
}
/** Only what was written is there. */
export interface SpriteProps {
  kind: 'sprite' | 'stage';
  name?: string;
  x?: number;
  y?: number;
  size?: number;
  direction?: number;
  volume?: number;
  tempo?: number;
  layer?: number;
  transparency?: number;
  currentCostume?: number;
  videoState?: string;
  tts?: string;
  visible?: boolean;
  draggable?: boolean;
  rotationStyle?: string;
}
export interface AssetDecl extends WithLine {
  type: 'assetDecl';
  kind: 'costume' | 'sound';
  value: AssetRecord;
}
/** A costume or sound and the file that holds it; of the numbers only those that were written. */
export interface AssetRecord {
  name: string;
  /** Relative to the folder of the sprite. */
  file: string;
  line: number;
  centerX?: number;
  centerY?: number;
  bitmap?: number;
  rate?: number;
  samples?: number;
  format?: string;
  current?: true;
}

/** Something that could not be read. Lines and columns count from 1. */
export interface SyntaxProblem {
  line: number;
  col: number;
  message: string;
  hint: string | null;
}

export interface SourceScript {
  /** "implicit" scripts are statements that stand outside of any braces. */
  kind: 'def' | 'explicit' | 'implicit';
  calls: Statement[];
  x: number | null;
  y: number | null;
}

/** What one source file says. */
export interface ParsedSource {
  /** The statements of all scripts, one after the other. */
  calls: Statement[];
  scripts: SourceScript[];
  assets: {costumes: AssetRecord[]; sounds: AssetRecord[]};
  uses: UseDecl[];
  /** The ids of the imported packages. */
  imports: string[];
  /** The name under which the file calls a package, to the package's id. */
  importNamespaces: Map<string, string>;
  varDecls: VarDecl[];
  watches: WatchDecl[];
  /** Comments that belong to no statement. */
  comments: CommentDecl[];
  platform: PlatformDecl | null;
  spriteProps: SpriteProps | null;
  errors: SyntaxProblem[];
}
