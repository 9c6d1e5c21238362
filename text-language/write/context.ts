import type {BlockEntries, CommentEntry} from '../../serialization/sb3/format';
import type {SlotTable} from '../project-rest';
import type {KnownNames} from './known-names';
import type {LocalVariables} from './locals';
import type {Parameter, TargetProcedures} from './procedures';

/** What a target's scripts are written with. */
export interface TargetContext extends Readonly<KnownNames> {
  blocks: BlockEntries;
  /** By the text of the custom block. */
  procedures: TargetProcedures;
  /** Names that mean something else in this target's sources: cloud variables without their sign, and packages. */
  taken: ReadonlySet<string>;
  /** The packages of the standard library that the target has custom blocks of. */
  packages: ReadonlySet<string>;
  comments: ReadonlyMap<string, CommentEntry>;
  /** What usually stands in the slots of extension blocks. */
  slots: SlotTable;
  /** Blocks that have their text. A damaged project may lead to one twice, or in a circle. */
  written: Set<string>;
}

/** What names mean in one script. */
export interface ScriptContext extends TargetContext {
  locals: LocalVariables;
  /** Names of the script's own variables in the source, and which of them have been declared. */
  ownNames: ReadonlySet<string>;
  declared: Set<string>;
  /** Of the custom block that is being defined. */
  parameters: readonly Parameter[];
}
