/*
 * Gives a project 0 to 3 points in each of seven skills, judged by the blocks its code holds. The
 * blocks of the original targets are first gathered into one Code object, which answers questions
 * about opcodes, scripts and fields. A table of conditions then asks those questions, three for
 * each skill in rising order. The mark is the position of the highest condition that holds, so
 * lower ones may fail.
 */
import type {DrawableTarget} from '../../../project/drawable-target';
import type {BlockRecord} from '../../../project/records';

export const skills = [
  'abstraction',
  'parallelism',
  'logic',
  'synchronization',
  'flow',
  'interactivity',
  'data'
] as const;
export type Skill = (typeof skills)[number];
/** Each from 0 to 3. */
export type Marks = Record<Skill, number>;
/**
 * Equals the number of conditions that each skill has in earned; the two must change together.
 */
export const MOST = 3;

/** What the code of a project holds. */
interface Code {
  targetCount: number;
  /**
   * The hat is simply the first block, whatever its opcode. The length follows next alone, so
   * blocks inside a loop or an input are not in it.
   */
  scripts: Array<{target: DrawableTarget; hat: BlockRecord; length: number}>;
  /**
   * True if at least one of the opcodes occurs anywhere, in a script or not.
   */
  has(...opcodes: string[]): boolean;
  /** Several scripts begin with the same event. */
  startsTogether(...opcodes: string[]): boolean;
  hasField(opcode: string, field: string, values: readonly string[]): boolean;
}

function readCode(targets: readonly DrawableTarget[]): Code {
  // Shadow blocks stay in this list, so has and hasField see them too, while scripts that begin
  // with one are dropped below.
  const blocks = targets.flatMap(target => Object.values(target.blocks._blocks));
  const opcodes = new Set(blocks.map(({opcode}) => opcode));
  const scripts = targets.flatMap(target =>
    target.blocks.getScripts().flatMap(id => {
      const hat = target.blocks._blocks[id];
      let length = 0;
      for (let next: BlockRecord | undefined = hat; next; next = target.blocks._blocks[next.next ?? '']) length++;
      // The empty list makes flatMap leave out an id without a block, or one whose block is a
      // shadow.
      return hat && !hat.shadow ? {target, hat, length} : [];
    })
  );
  return {
    targetCount: targets.length,
    scripts,
    has: (...wanted) => wanted.some(opcode => opcodes.has(opcode)),
    startsTogether(...wanted) {
      const events = scripts
        .filter(({hat}) => wanted.includes(hat.opcode))
        .map(({target, hat}) => {
          const values = Object.values(hat.fields).map(({value}) => value);
          // Messages and keys reach every sprite, a click only one.
          return JSON.stringify([hat.opcode, values, values.length ? null : target.id]);
        });
      // Equal events collapse in the set. Two scripts for the message "go" give two events but one
      // entry, and 1 < 2 is true. Two sprites with a click script keep two entries, as their
      // target ids differ.
      return new Set(events).size < events.length;
    },
    hasField: (opcode, field, values) =>
      blocks.some(block => block.opcode === opcode && values.includes(String(block.fields[field]?.value)))
  };
}

/** What earns the first, second and third point. Whoever has the last one needs no other. */
const earned: Record<Skill, ReadonlyArray<(code: Code) => boolean>> = {
  abstraction: [
    ({scripts, targetCount}) => scripts.length > 1 && targetCount > 1,
    code => code.has('procedures_definition'),
    code => code.has('control_start_as_clone', 'control_create_clone_of')
  ],
  parallelism: [
    ({scripts}) => scripts.filter(({hat}) => hat.opcode === 'event_whenflagclicked').length > 1,
    code => code.startsTogether('event_whenkeypressed', 'event_whenthisspriteclicked', 'event_whenstageclicked'),
    code => code.startsTogether('event_whenbroadcastreceived', 'event_whenbackdropswitchesto', 'control_start_as_clone')
  ],
  logic: [
    code => code.has('control_if'),
    code => code.has('control_if_else'),
    code => code.has('operator_and', 'operator_or', 'operator_not')
  ],
  synchronization: [
    code => code.has('control_wait'),
    code => code.has('event_broadcast', 'event_whenbroadcastreceived', 'control_stop'),
    code => code.has('control_wait_until', 'event_broadcastandwait', 'event_whenbackdropswitchesto')
  ],
  flow: [
    ({scripts}) => scripts.some(({length}) => length > 2),
    code => code.has('control_repeat', 'control_forever'),
    code => code.has('control_repeat_until', 'control_while')
  ],
  interactivity: [
    code => code.has('event_whenflagclicked'),
    code =>
      code.has(
        'event_whenkeypressed',
        'event_whenthisspriteclicked',
        'sensing_askandwait',
        'sensing_keypressed',
        'sensing_mousedown',
        'sensing_mousex',
        'sensing_mousey'
      ),
    code =>
      code.has('sensing_loudness', 'videoSensing_whenMotionGreaterThan', 'videoSensing_videoOn') ||
      code.hasField('event_whengreaterthan', 'WHENGREATERTHANMENU', ['LOUDNESS'])
  ],
  data: [
    code => code.has('motion_gotoxy', 'motion_changexby', 'motion_movesteps', 'looks_setsizeto', 'looks_nextcostume'),
    code => code.has('data_setvariableto', 'data_changevariableby'),
    code => code.has('data_addtolist', 'data_insertatlist', 'data_replaceitemoflist', 'data_itemoflist')
  ]
};

export function markProject(targets: readonly DrawableTarget[]): Marks {
  // Clones are left out, as their scripts would count as further scripts of the project and could
  // earn points for parallelism.
  const code = readCode(targets.filter(({isOriginal}) => isOriginal));
  // findLastIndex gives -1 when no condition holds, which makes the mark 0. If just the third
  // holds, its index 2 makes the mark 3.
  return Object.fromEntries(
    skills.map(skill => [skill, earned[skill].findLastIndex(isEarned => isEarned(code)) + 1])
  ) as Marks;
}
