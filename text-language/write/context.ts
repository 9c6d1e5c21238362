import type {BlockEntries, CommentEntry} from '../../serialization/sb3/format';
import type {SlotTable} from '../project-rest';
import type {Parameter, Procedure} from './procedures';

/** What a target's scripts are written with. */
export interface TargetContext {
  blocks: BlockEntries;
  /** By the text of the custom block. */
  procedures: ReadonlyMap<string, Procedure>;
  /** Name → id: the project's, and over them the target's own. */
  variables: ReadonlyMap<string, string>;
  lists: ReadonlyMap<string, string>;
  /** Names that mean something else in this target's sources: cloud variables without their sign, and packages. */
  taken: ReadonlySet<string>;
  /** Full names of the variables that belong to one script each → their short names. */
  locals: ReadonlyMap<string, string>;
  comments: ReadonlyMap<string, CommentEntry>;
  /** What usually stands in the slots of extension blocks. */
  slots: SlotTable;
  /** Blocks that have their text. A damaged project may lead to one twice, or in a circle. */
  written: Set<string>;
}

/** What names mean in one script. */
export interface ScriptContext extends TargetContext {
  /** Short names of the script's own variables, and which of them have been declared. */
  ownNames: ReadonlySet<string>;
  declared: Set<string>;
  /** Of the custom block that is being defined. */
  parameters: readonly Parameter[];
}
