/*
 * Measures the code of a project: totals, nesting, a complexity score, recommendations and sorted
 * lists. Clones are left out by originalsOf, and shadow blocks are not counted. For each target
 * the opcodes give the counts, while measureScript walks each script for length and depth. Those
 * facts then feed scoreOf and recommend, which work on the numbers alone. countParts is the
 * cheaper way for callers that need just the sizes.
 */
import type {DrawableTarget} from '../../../project/drawable-target';
import type {BlockRecord} from '../../../project/records';
import {originalsOf} from '../../../vm/operations/originals';
import type {VM} from '../../../vm/virtual-machine';

export interface ScriptStatistics {
  /**
   * Id of the first block, to be read together with targetId.
   */
  id: string;
  /** Of its first block. */
  opcode: string;
  targetId: string;
  targetName: string;
  isStage: boolean;
  /**
   * Counts nested blocks and blocks in inputs as well, but no shadows.
   */
  length: number;
  /** How many C-shaped blocks stand around its innermost block. */
  maxDepth: number;
  controlCount: number;
  /**
   * Serves to rank scripts against each other. Unlike the complexity score of the project, it has
   * no upper limit.
   */
  score: number;
}
export interface TargetStatistics {
  id: string;
  name: string;
  isStage: boolean;
  blocks: number;
  scripts: number;
}
export interface Recommendation {
  id: 'nesting' | 'length' | 'custom-blocks' | 'scripts';
  /**
   * How many scripts the advice is about, or 0 for custom blocks, where the text names no number.
   */
  count: number;
}

export interface ProjectStatistics {
  blockCount: number;
  scriptCount: number;
  spriteCount: number;
  costumeCount: number;
  soundCount: number;
  conditionalCount: number;
  loopCount: number;
  eventCount: number;
  customDefinitionCount: number;
  maxDepth: number;
  longestScript: number;
  /** From 0 to 100. */
  complexityScore: number;
  recommendations: Recommendation[];
  /** Largest first, as are the lists below. */
  categories: Array<[name: string, blocks: number]>;
  targets: TargetStatistics[];
  scripts: ScriptStatistics[];
}

const conditionals = new Set(['control_if', 'control_if_else', 'control_switch']);
const loops = new Set([
  'control_repeat',
  'control_repeat_until',
  'control_forever',
  'control_while',
  'control_for_each'
]);

type Targets = readonly DrawableTarget[];
const sum = (targets: Targets, valueOf: (target: DrawableTarget) => number): number =>
  targets.reduce((total, target) => total + valueOf(target), 0);
const countMedia = (targets: Targets) => ({
  costumeCount: sum(targets, target => target.getCostumes().length),
  soundCount: sum(targets, target => target.getSounds().length)
});

/** The sizes alone, without a look at the scripts. */
export function countParts(
  runtime: VM['runtime']
): Pick<ProjectStatistics, 'blockCount' | 'costumeCount' | 'soundCount'> {
  const counted = originalsOf(runtime);
  return {blockCount: sum(counted, target => opcodesOf(target).length), ...countMedia(counted)};
}

/**
 * "motion_movesteps" gives "motion". An opcode with nothing before its first underscore falls
 * under "other".
 */
export const categoryOf = (opcode: string): string => opcode.split('_')[0] || 'other';

export function collectProjectStatistics(runtime: VM['runtime']): ProjectStatistics {
  const counted = originalsOf(runtime);
  const code = counted.map(target => ({target, opcodes: opcodesOf(target), scripts: scriptsOf(target)}));
  const opcodes = code.flatMap(own => own.opcodes);
  const scripts = code.flatMap(own => own.scripts);
  const count = (test: (opcode: string) => boolean): number => opcodes.filter(test).length;
  const categories = new Map<string, number>();
  for (const category of opcodes.map(categoryOf)) categories.set(category, (categories.get(category) ?? 0) + 1);
  const targets = code.map(({target, ...own}): TargetStatistics => ({
    id: target.id,
    name: target.getName(),
    isStage: target.isStage,
    blocks: own.opcodes.length,
    scripts: own.scripts.length
  }));
  // Goes through the list with reduce because spreading a very long one into Math.max can exceed
  // the limit on arguments. An empty list gives 0.
  const largest = (values: number[]): number => values.reduce((most, value) => Math.max(most, value), 0);
  // The block count takes in blocks that no script reaches, so it can be larger than the lengths
  // of all scripts together.
  const facts = {
    blockCount: opcodes.length,
    scriptCount: scripts.length,
    spriteCount: counted.filter(({isStage}) => !isStage).length,
    ...countMedia(counted),
    conditionalCount: count(opcode => conditionals.has(opcode)),
    loopCount: count(opcode => loops.has(opcode)),
    eventCount: count(opcode => opcode.startsWith('event_')),
    customDefinitionCount: count(opcode => opcode === 'procedures_definition'),
    maxDepth: largest(scripts.map(({maxDepth}) => maxDepth)),
    longestScript: largest(scripts.map(({length}) => length))
  };
  // Sorting in place changes only arrays made in this call. Equal entries keep their order, since
  // sort is stable.
  return {
    ...facts,
    complexityScore: scoreOf(facts, scripts),
    recommendations: recommend(facts, scripts),
    categories: [...categories].sort((a, b) => b[1] - a[1]),
    targets: targets.sort((a, b) => b.blocks - a.blocks),
    scripts: scripts.sort((a, b) => b.score - a.score)
  };
}

const opcodesOf = ({blocks}: DrawableTarget): string[] =>
  Object.values(blocks._blocks).flatMap(({shadow, opcode}) => (shadow || !opcode ? [] : [opcode]));

const scriptsOf = (target: DrawableTarget): ScriptStatistics[] =>
  target.blocks.getScripts().flatMap(id => {
    const {_blocks: blocks} = target.blocks;
    // A script needs a first block that exists and is not a shadow; other ids are passed over.
    if (!blocks[id] || blocks[id].shadow) return [];
    const measured = measureScript(blocks, id);
    // Nesting weighs most: one more level adds as much as two control blocks or eight plain
    // blocks.
    const score = measured.length + 4 * measured.controlCount + 8 * measured.maxDepth;
    const {id: targetId, isStage} = target;
    return [{id, opcode: blocks[id].opcode, targetId, targetName: target.getName(), isStage, ...measured, score}];
  });

export function measureScript(
  blocks: Record<string, BlockRecord>,
  top: string
): Pick<ScriptStatistics, 'length' | 'maxDepth' | 'controlCount'> {
  const total = {length: 0, maxDepth: 0, controlCount: 0};
  // A block reached twice counts once, and a chain that leads back to itself still comes to an
  // end.
  const seen = new Set<string>();
  // No calls: scripts can be nested deeper than calls can.
  const waiting: Array<[id: string | null, depth: number]> = [[top, 0]];
  while (waiting.length) {
    const [id, depth] = waiting.pop()!;
    const block = blocks[id ?? ''];
    if (!block || seen.has(block.id)) continue;
    seen.add(block.id);
    // A shadow adds nothing to the totals, but the blocks it leads to are still visited.
    if (!block.shadow) {
      total.length++;
      total.maxDepth = Math.max(total.maxDepth, depth);
      if (conditionals.has(block.opcode) || loops.has(block.opcode)) total.controlCount++;
    }
    waiting.push([block.next, depth]);
    // Only the inside of a C-shaped block is one level deeper. The prefix also matches SUBSTACK2,
    // the else branch, while a condition stays at the depth of its block. Empty inputs are dropped
    // when their turn comes.
    for (const {name, block: inside} of Object.values(block.inputs)) {
      waiting.push([inside, name.startsWith('SUBSTACK') ? depth + 1 : depth]);
    }
  }
  return total;
}

type Facts = Pick<
  ProjectStatistics,
  | 'blockCount'
  | 'scriptCount'
  | 'conditionalCount'
  | 'loopCount'
  | 'maxDepth'
  | 'longestScript'
  | 'customDefinitionCount'
>;

/**
 * The limits 25, 20, 25, 15 and 15 add up to 100, so no single trait can fill the score. A new
 * part or a changed limit has to keep that sum.
 */
function scoreOf(facts: Facts, scripts: readonly ScriptStatistics[]): number {
  const {blockCount, scriptCount, conditionalCount, loopCount, maxDepth, longestScript} = facts;
  // Without scripts the divisor is 1, which gives 0 rather than NaN.
  const averageDepth = scripts.reduce((sum, script) => sum + script.maxDepth, 0) / (scripts.length || 1);
  const parts: Array<[most: number, value: number]> = [
    [25, blockCount / 20],
    [20, scriptCount / 3],
    [25, (2 * conditionalCount + loopCount) / 3],
    [15, 3 * maxDepth + averageDepth],
    [15, Math.max(0, longestScript - 10) / 3]
  ];
  // Each part is rounded before it is limited, so the score is a whole number. 200 blocks give 10
  // points, and 500 reach the full 25.
  return parts.reduce((sum, [most, value]) => sum + Math.min(most, Math.round(value)), 0);
}

/**
 * Several recommendations can apply at once, and they keep the order written here.
 */
function recommend(facts: Facts, scripts: readonly ScriptStatistics[]): Recommendation[] {
  // The limits 4 and 40 are also spelled out in the advice texts, so both places must change
  // together.
  const nested = scripts.filter(({maxDepth}) => maxDepth >= 4).length;
  const long = scripts.filter(({length}) => length >= 40).length;
  const found: Array<[applies: boolean, advice: Recommendation]> = [
    [nested > 0, {id: 'nesting', count: nested}],
    [long > 0, {id: 'length', count: long}],
    [facts.blockCount >= 100 && facts.customDefinitionCount === 0, {id: 'custom-blocks', count: 0}],
    [facts.scriptCount >= 30, {id: 'scripts', count: facts.scriptCount}]
  ];
  return found.filter(([applies]) => applies).map(([, advice]) => advice);
}

/** "pen_penDown" is "Pen Down". */
export function labelForOpcode(opcode: string): string {
  // Without an underscore the whole opcode is used: "music" becomes "Music". Capitals inside a
  // word split it, but "motion_movesteps" has none and becomes "Movesteps".
  const name = (opcode.split('_').slice(1).join(' ') || opcode).replace(/([a-z])([A-Z])/g, '$1 $2');
  return name.charAt(0).toUpperCase() + name.slice(1);
}
