/*
 * Checks that text survives the way to blocks and back unchanged. `rewrite` parses a source, emits
 * its one script as blocks and comments, and hands these to `scriptToText` within a small target
 * made by hand. Each case is therefore both input and expected output, and has to be in exactly
 * the form that the writer gives.
 */
import {expect, it} from 'vitest';
import type {TargetEntry} from '../../serialization/sb3/format';
import {defaultProccode, emitScript} from '../emit/emit-script';
import type {EmittedComment, EmitOptions} from '../emit/emitted';
import {parseSource} from '../parser/parse-source';
import type {ProcDef} from '../parser/syntax';
import {collectComments} from './comments';
import {BlockLinks} from './links';
import {buildProcedureTable, proceduresOf} from './procedures';
import {scriptToText} from './script-text';

/**
 * Some names collide on purpose: `if` is a keyword, `items` is also a list and `h` is also a
 * parameter. They make the writer use `vars["…"]` or `lists["…"]` where a bare name would mean
 * something else.
 */
const variables = new Map(['score', 'my var', 'if', 'items', 'h'].map(name => [name, `id of ${name}`]));
const lists = new Map(['items', 'my list'].map(name => [name, `id of list ${name}`]));

/** The text of the blocks of a text with one script. */
function rewrite(source: string): string {
  const {scripts, errors} = parseSource(source);
  expect(errors).toEqual([]);
  const [{calls}] = scripts;
  const definition = calls.find((call): call is ProcDef => call.type === 'procDef');
  const commentsOut: EmittedComment[] = [];
  const options: EmitOptions = {
    varMap: variables,
    listMap: lists,
    broadcastNameToId: new Map([['go', 'm']]),
    commentsOut
  };
  // A definition must be known to the emitter by its proccode and parameters before its body is
  // emitted, because the body in the second case calls the block itself.
  if (definition) {
    const {ident, params} = definition;
    const proccode = definition.proccode ?? defaultProccode(ident, params.length);
    options.identToProccode = new Map([[ident, proccode]]);
    options.proceduresMapForTarget = new Map([[proccode, params.map(param => param.ident)]]);
  }
  const {topId, blocks} = emitScript(calls, options);
  const target = {blocks, comments: Object.fromEntries(commentsOut.entries())} as unknown as TargetEntry;
  const links = new BlockLinks(target.blocks);
  return scriptToText(
    topId!,
    {
      blocks: target.blocks,
      procedures: proceduresOf(target, buildProcedureTable([target])),
      variables,
      lists,
      ids: new Set([...variables.values(), ...lists.values()]),
      taken: new Set(),
      packages: new Set(),
      comments: collectComments(target, links).ofBlocks,
      slots: {},
      written: new Set()
    },
    new Map()
  );
}

// The first case covers a hat with statements, operators and names; the second a definition with
// its attributes and comments in each position.
it.each([
  `when flag at 0,0 {
  move 10;
  say "Hi" for 2;
  if score > 5 && !touching("Cat") {
    gotoXY 1, 2;
  } else if mouseDown() {
    append(items, "five");
  } else {

  }
  score = score + 1 - (2 - 3);
  vars["if"] += vars["my var"] ++ "x";
  items = lists["items"];
  score = vars["items"];
  broadcast go;
  broadcast vars["score"];
  repeat 10 {
    setEffect ghost to 5;
  }
  return;
}`,
  `def @jump_fast(h, fast) "jump %s fast %b" warp global color="#ff0000" at 0,0 {
  // of the definition
  changeY h; // of the first block
  @jump_fast(vars["h"], true);
  broadcast arg("h");
  comment "of the call" at 5,6 size 100x50 minimized;
}`
])('%s', text => expect(rewrite(text)).toBe(text));
