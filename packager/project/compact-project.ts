import {isRecord, setOwn} from '../../common/empty-record';
import {IdGenerator} from './block-ids';

/** Ends the line in which a project keeps its own settings. */
export const SETTINGS_MARK = ' // _zpconfig_';
/** Comments with these marks hold settings, which players read. */
const KEPT_COMMENTS = [SETTINGS_MARK, ' // _gamepad_'];

/** At a script's first block, it tells the compiler how the script must run. */
const COMPILER_WORD = /^zp(?!\w)/m;

/** Changes the project: a player needs no comments, no places of blocks and no monitors' values, and ids can be short. */
export function compactProject(project: any): any {
  const ids = new IdGenerator();
  for (const {blocks} of project.targets) countIds(blocks ?? {}, ids);
  ids.generateNewIds();
  for (const monitor of project.monitors ?? []) monitor.value = Array.isArray(monitor.value) ? [] : 0;
  for (const target of project.targets) {
    target.blocks = Object.fromEntries(
      Object.entries(target.blocks ?? {}).map(([id, block]) => [ids.getNewId(id), compactBlock(block, ids)])
    );
    target.comments = keepSettings(target.comments ?? {}, ids);
  }
  delete project.meta?.agent;
  delete project.meta?.vm;
  return project;
}

/** Blocks outside of scripts that are only a variable or a list are arrays. */
const isFull = (block: unknown): block is Record<string, any> => isRecord(block);
/** After the kind of the input come ids of blocks, or arrays with values. */
const inputIds = (input: unknown[]): string[] => input.slice(1).filter(part => typeof part === 'string');

function countIds(blocks: Record<string, unknown>, ids: IdGenerator): void {
  for (const [id, block] of Object.entries(blocks)) {
    ids.addReference(id);
    if (!isFull(block)) continue;
    if (block.parent) ids.addReference(block.parent);
    if (block.next) ids.addReference(block.next);
    for (const input of Object.values<unknown[]>(block.inputs ?? {}))
      inputIds(input).forEach(id => ids.addReference(id));
  }
}

function compactBlock(block: unknown, ids: IdGenerator): unknown {
  if (!isFull(block)) return block;
  if (block.parent) block.parent = ids.getNewId(block.parent);
  if (block.next) block.next = ids.getNewId(block.next);
  for (const input of Object.values<unknown[]>(block.inputs ?? {})) {
    input.forEach((part, i) => {
      if (i > 0 && typeof part === 'string') input[i] = ids.getNewId(part);
    });
  }
  if (block.shadow === false) delete block.shadow;
  // Without the mark, what nothing holds would be a script.
  if (block.topLevel === false && (block.parent || block.shadow)) delete block.topLevel;
  delete block.x;
  delete block.y;
  delete block.comment;
  return block;
}

function keepSettings(comments: Record<string, any>, ids: IdGenerator): Record<string, any> {
  const kept: Record<string, any> = {};
  for (const [id, comment] of Object.entries(comments)) {
    const text = String(comment?.text);
    if (KEPT_COMMENTS.some(mark => text.includes(mark))) setOwn(kept, id, comment);
    else if (comment?.blockId && COMPILER_WORD.test(text))
      setOwn(kept, id, {...comment, blockId: ids.getNewId(comment.blockId)});
  }
  return kept;
}
