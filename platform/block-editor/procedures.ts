import * as Blockly from 'blockly/core';
import {NamedPoint} from '../../common/named-point';
import {startMutation} from './blocks/declaration';
import {changeMutation} from './blocks/mutation';
import {attribute, readSignature} from './blocks/signature';
import {coreBlocks} from './core-blocks';
import {withoutBumps} from './drawing';
import {menuSource} from './menus';
import {moveToFreePlace} from './place';
import {published} from './published';
import {SharedSignature} from './undo-steps';
import {inGroup, type Variable} from './variables';
import {domToBlock} from './xml';

type Block = Blockly.BlockSvg;
const {createElement} = Blockly.utils.xml;

/** Signatures on the stage that every sprite may call; `return` says that one is a reporter. */
let globals: Element[] = [];
export function setGlobalProcedureMutations(mutations: Element[]): void {
  globals = [...mutations];
}
export const isOnStage = (code: string): boolean => globals.some(mutation => codeOf(mutation) === code);
const isGlobal = (mutation: Element): boolean => attribute(mutation, 'global') === 'true';

/** Of a block that a message names. */
const LONGEST_NAME = 40;

/** A call with more cannot be drawn in bearable time. */
const MOST_INPUTS = 500;

const codeOf = (mutation: Element): string => attribute(mutation, 'proccode') ?? '';
const ofType = (workspace: Blockly.WorkspaceSvg, type: string): Block[] =>
  workspace.getBlocksByType(type, false) as Block[];

/** The block that shows a procedure's signature in its definition. */
export function findPrototype(workspace: Blockly.WorkspaceSvg, code: string): Block | null {
  const script = waitingDefinitions(workspace).find(({mutation}) => codeOf(mutation) === code);
  if (script) workspace.materializeScript(script.id);
  return ofType(workspace, 'procedures_prototype').find(block => block.getProcCode?.() === code) ?? null;
}

function findCallers(workspace: Blockly.WorkspaceSvg, code: string): Block[] {
  workspace.materializeAllScripts();
  return ofType(workspace, 'procedures_call').filter(block => block.getProcCode?.() === code);
}

/** The palette of "My Blocks": the button, the return block once there is a procedure, and a call of each procedure. */
export function flyoutCategory(workspace: Blockly.WorkspaceSvg): Element[] {
  const button = createElement('button');
  button.setAttribute('text', Blockly.Msg.NEW_PROCEDURE);
  button.setAttribute('callbackKey', 'MAKE_A_PROCEDURE');
  const own = signatures(workspace);
  const known = new Set(own.map(({mutation}) => codeOf(mutation)));
  const others = globals
    .filter(mutation => !known.has(codeOf(mutation)))
    .map(mutation => ({mutation, returns: attribute(mutation, 'return') ?? ''}));
  const calls = [...own, ...others]
    .filter(({mutation}) => codeOf(mutation).split('%').length <= MOST_INPUTS)
    .sort((a, b) => codeOf(a.mutation).localeCompare(codeOf(b.mutation)));
  const entries = calls.map(({mutation, returns}) => callXml(mutation, returns));
  return [button, ...(entries.length ? [returnXml()] : []), ...entries];
}

function signatures(workspace: Blockly.WorkspaceSvg): Array<{mutation: Element; returns: string}> {
  const drawn = ofType(workspace, 'procedures_prototype')
    .filter(block => block.mutation && !block.isInsertionMarker())
    .map(block => ({mutation: block.mutation!, returns: returnKindOf(block)}));
  return [...drawn, ...waitingDefinitions(workspace)];
}

/** Of the procedures that scripts here can call. Of two with one name the first counts. */
const knownSignatures = (workspace: Blockly.WorkspaceSvg): Element[] => [
  ...signatures(workspace).map(({mutation}) => mutation),
  ...globals
];

/** Definitions among the scripts that are not drawn yet. */
function waitingDefinitions(workspace: Blockly.WorkspaceSvg): Array<{id: string; mutation: Element; returns: string}> {
  return [...workspace.getDeferredScripts()].flatMap(([id, script]) => {
    const element = script.type === 'procedures_definition' ? script.element : null;
    const mutation = element?.querySelector('[type="procedures_prototype"] > mutation');
    return mutation ? [{id, mutation, returns: element!.querySelector('[type="procedures_return"]') ? '1' : ''}] : [];
  });
}

/** A procedure that returns a value is a reporter: a boolean one when each of its returns holds a boolean. */
function returnKindOf(prototype: Block): string {
  const returns = prototype
    .getRootBlock()
    .getDescendants(false)
    .filter(({type}) => type === 'procedures_return');
  if (!returns.length) return '';
  return returns.every(block => block.getInputTargetBlock('VALUE')?.outputConnection?.getCheck()?.includes('Boolean'))
    ? '2'
    : '1';
}

function callXml(signature: Element, returns: string): Element {
  const mutation = signature.cloneNode(true) as Element;
  mutation.setAttribute('generateshadows', 'true');
  if (returns) mutation.setAttribute('return', returns);
  const block = createElement('block');
  block.setAttribute('type', 'procedures_call');
  block.setAttribute('gap', '16');
  block.append(mutation);
  return block;
}

function returnXml(): Element {
  return Blockly.utils.xml.textToDom(
    '<block type="procedures_return" gap="36"><value name="VALUE">' +
      '<shadow type="text"><field name="TEXT">1</field></shadow></value></block>'
  );
}

/** Asks the page for a new signature and puts its definition into the view. */
export function createProcedure(workspace: Blockly.WorkspaceSvg): void {
  published.Procedures.externalProcedureDefCallback(startMutation(), (mutation?: Element | null) => {
    if (!mutation) return;
    const definition = Blockly.utils.xml.textToDom(
      '<block type="procedures_definition"><value name="custom_block">' +
        '<shadow type="procedures_prototype"/></value></block>'
    );
    const signature = mutation.cloneNode(true) as Element;
    signature.setAttribute('generateshadows', 'true');
    const prototype = definition.querySelector('shadow')!;
    prototype.append(signature);
    // There may be calls of one that is shared, or has the same name.
    takeArgumentIds(prototype, knownSignatures(workspace));
    inGroup(() => moveToFreePlace(withoutBumps(() => domToBlock(definition, workspace))));
    if (isGlobal(mutation)) published.Procedures.externalGlobalProcedureEditCallback(codeOf(mutation), mutation);
    workspace.refreshToolboxSelection();
  });
}

/** Lets the page edit a procedure's signature; the definition and every call follow in one step of undo. */
export function editProcedure(block: Block): void {
  const workspace = block.workspace.targetWorkspace ?? block.workspace;
  const holder = block.type === 'procedures_definition' ? (block.getInputTargetBlock('custom_block') as Block) : block;
  const code = holder.getProcCode!();
  // A copy of the definition has the same name.
  const prototype = holder.type === 'procedures_prototype' ? holder : findPrototype(workspace, code);
  const known = prototype?.mutation ?? globals.find(mutation => codeOf(mutation) === code) ?? holder.mutation!;
  const signature = known.cloneNode(true) as Element;
  signature.removeAttribute('return');
  const {Procedures} = published;
  const apply = (mutation?: Element | null): void => {
    if (!mutation) return;
    if (isGlobal(signature) && !isGlobal(mutation) && Procedures.isGlobalProcedureUsed(code)) {
      return Blockly.dialog.alert(Blockly.Msg.PROCEDURE_USED);
    }
    const missing = prototype && !isGlobal(signature) && isGlobal(mutation) ? missingOnStage(prototype) : [];
    if (missing.length) {
      return Blockly.dialog.alert(Blockly.Msg.PROCEDURE_NEEDS_SPRITE.replace('%1', () => missing.join(', ')));
    }
    const share = (forward: boolean): void => {
      const [from, to] = forward ? [signature, mutation] : [mutation, signature];
      // Where the boxes of new arguments are is told a moment later than that they are there.
      queueMicrotask(() => Procedures.externalGlobalProcedureEditCallback(codeOf(from), to));
    };
    const isShared = [signature, mutation].some(isGlobal);
    inGroup(() => {
      applySignature(workspace, prototype, signature, mutation);
      if (isShared) Blockly.Events.fire(new SharedSignature(workspace, share));
    });
    if (isShared) share(true);
    workspace.refreshToolboxSelection();
  };
  Procedures.externalProcedureDefCallback(signature.cloneNode(true) as Element, apply, codeOf(signature));
}

/**
 * What the body of a sprite's custom block uses that the stage does not have. Shared blocks act on the stage, whichever
 * sprite calls them.
 */
function missingOnStage(prototype: Block): string[] {
  if (menuSource()?.editingTarget?.isStage) return [];
  const code = prototype.getProcCode!();
  const own = new Set(
    signatures(prototype.workspace).flatMap(({mutation}) => (isGlobal(mutation) ? [] : codeOf(mutation)))
  );
  own.delete(code);
  const missing = prototype
    .getRootBlock()
    .getDescendants(false)
    .flatMap(block => {
      const isOwn = block.type === 'procedures_call' && own.has(block.getProcCode!());
      if (isOwn || isForSprites(block.type) || block.getChildren(false).some(choosesOwn)) {
        return block.toString(LONGEST_NAME);
      }
      return (block.getVarModels() as unknown as Variable[]).flatMap(({isLocal, name}) => (isLocal ? name : []));
    });
  return [...new Set(missing)];
}

/** Whether a menu names what the stage does not have: the sprite itself, or one of its sounds. */
function choosesOwn(menu: Block): boolean {
  if (menu.type === 'control_create_clone_of_menu') return menu.getFieldValue('CLONE_OPTION') === '_myself_';
  if (menu.type !== 'sound_sounds_menu') return false;
  const {editingTarget, runtime} = menuSource()!;
  const hasSound = (target: {getSounds(): Array<{name: string}>}): boolean =>
    target.getSounds().some(({name}) => name === menu.getFieldValue('SOUND_MENU'));
  return hasSound(editingTarget) && !hasSound(runtime.getTargetForStage());
}

/** Whether the palette offers the block to sprites alone. Menus are for both. */
function isForSprites(opcode: string): boolean {
  const block = coreBlocks.find(other => other.opcode === opcode);
  if (block) return block.palette?.only === 'sprite';
  const categories: Array<{blocks: Array<{info: {filter?: string[]}; json?: {type: string}}>}> =
    menuSource()?.runtime._blockInfo ?? [];
  const filter = categories.flatMap(({blocks}) => blocks).find(({json}) => json?.type === opcode)?.info.filter;
  return !!filter && !filter.includes('stage');
}

function applySignature(
  workspace: Blockly.WorkspaceSvg,
  prototype: Block | null,
  old: Element,
  mutation: Element
): void {
  const code = codeOf(old);
  const isCopy = !!prototype && codeOf(mutation) !== code && !!findTwin(prototype);
  // The calls stay with the other definition, which keeps the name.
  if (isCopy) leaveCalls(prototype);
  const callers = isCopy ? [] : findCallers(workspace, code);
  for (const caller of callers) {
    const next = mutation.cloneNode(true) as Element;
    const returns = attribute(caller.mutation!, 'return');
    if (returns) next.setAttribute('return', returns);
    changeMutation(caller, next);
  }
  if (!prototype) return;
  renameArguments(prototype, old, mutation);
  changeMutation(prototype, mutation);
}

/** Reporters in the body keep pointing at their argument when its name changes. */
function renameArguments(prototype: Block, old: Element, mutation: Element): void {
  const before = readSignature(old);
  const after = readSignature(mutation);
  const renamed = new Map(
    before.ids.flatMap((id, i) => {
      const name = after.names[after.ids.indexOf(id)];
      return name !== undefined && name !== before.names[i] ? [[before.names[i], name] as const] : [];
    })
  );
  if (!renamed.size) return;
  for (const block of prototype.getRootBlock().getDescendants(false)) {
    if (!block.type.startsWith('argument_reporter') || block.isShadow()) continue;
    const name = renamed.get(block.getFieldValue('VALUE'));
    if (name !== undefined) block.setFieldValue(name, 'VALUE');
  }
}

/** Turns a call into a reporter, or back into a stacked block. */
export function switchCall(block: Block): void {
  const mutation = block.mutation!.cloneNode(true) as Element;
  if (block.outputConnection) mutation.removeAttribute('return');
  else mutation.setAttribute('return', '1');
  inGroup(() => changeMutation(block, mutation));
}

/** Deletes a block with what is inside it, by menu or key; the blocks below close up, or stay where they are. */
export const blockDeletion = new NamedPoint((block: Block, withNext: boolean): void => {
  if (isInUse(block)) return Blockly.dialog.alert(Blockly.Msg.PROCEDURE_USED);
  const dispose = (): void => {
    // There is nothing above a hat that they could hang on.
    if (!withNext && !block.previousConnection) blockBelow(block)?.unplug();
    block.dispose(!withNext && !block.outputConnection, true);
  };
  // What stays lies close to the block until that has gone, and needs no room beside it.
  inGroup(() => withoutBumps(dispose));
});
export function deleteBlock(block: Block, withNext = false): void {
  blockDeletion.run(block, withNext);
}

/** The signature in a definition; null for other scripts. */
export const prototypeOf = (script: Block): Block | null =>
  script.type === 'procedures_definition' ? (script.getInputTargetBlock('custom_block') as Block | null) : null;

/** What stays when the block is deleted. The body of a definition goes with it, since it names the inputs. */
export const blockBelow = (block: Block): Block | null => (prototypeOf(block) ? null : block.getNextBlock());

const isUsedElsewhere = ({mutation}: Block): boolean =>
  !!mutation && isGlobal(mutation) && published.Procedures.isGlobalProcedureUsed(codeOf(mutation));

/** Whether other sprites call the procedure that a script defines. */
export function isShared(script: Block): boolean {
  const prototype = prototypeOf(script);
  return !!prototype && isUsedElsewhere(prototype);
}

/** A definition in use may not be deleted: its calls would do nothing. Those that go with it, by id, do not count. */
export function isInUse(definition: Block, going?: ReadonlySet<string>): boolean {
  const prototype = prototypeOf(definition);
  if (!prototype?.getProcCode) return false;
  if (isUsedElsewhere(prototype)) return true;
  // The calls go on with another definition of the same name.
  if (findTwin(prototype)) return false;
  const inside = new Set(definition.getDescendants(false));
  return findCallers(definition.workspace, prototype.getProcCode()).some(
    caller => !inside.has(caller) && !going?.has(caller.id)
  );
}

/** The signature of another definition in the workspace that has the same name. */
function findTwin(prototype: Block): Element | null | undefined {
  const {workspace} = prototype;
  const code = prototype.getProcCode!();
  return (
    ofType(workspace, 'procedures_prototype').find(other => other !== prototype && other.getProcCode?.() === code)
      ?.mutation ?? waitingDefinitions(workspace).find(({mutation}) => codeOf(mutation) === code)?.mutation
  );
}

const textField = (shadow: Blockly.Block): Blockly.Field => [...shadow.getFields()][0];

/**
 * Before a definition goes, its calls take to another one of its name, which may know the arguments by other ids: older
 * projects have such.
 */
export function leaveCalls(prototype: Block): void {
  const twin = findTwin(prototype);
  if (!twin) return;
  const {ids} = readSignature(twin);
  const isSame = (other: Element): boolean => String(readSignature(other).ids) === String(ids);
  if (isSame(prototype.mutation!)) return;
  for (const call of findCallers(prototype.workspace, codeOf(twin))) {
    if (isSame(call.mutation!) || call.getRootBlock() === prototype.getRootBlock()) continue;
    const contents = readSignature(call.mutation!).ids.map(id => call.getInputTargetBlock(id) as Block | null);
    const texts = contents.map(inside => (inside?.isShadow() ? textField(inside).getValue() : null));
    const mutation = call.mutation!.cloneNode(true) as Element;
    mutation.setAttribute('argumentids', JSON.stringify(ids));
    changeMutation(call, mutation);
    for (const [i, id] of ids.entries()) {
      const connection = call.getInput(id)?.connection;
      if (!connection || !contents[i]) continue;
      if (texts[i] === null) connection.connect(contents[i].outputConnection!);
      else textField(connection.targetBlock()!).setValue(texts[i]);
    }
  }
}

/**
 * Prepares custom blocks that are about to be added. Their calls give values to arguments by id, so calls and definitions
 * get the ids of the procedure of that name which is known here; else calls get those of the definition that comes with
 * them. What a sprite defines is its own.
 */
export function adoptProcedures(workspace: Blockly.WorkspaceSvg, added: Element): void {
  const blocks = [added, ...added.querySelectorAll('block, shadow')];
  const ofType = (type: string): Element[] => blocks.filter(block => block.getAttribute('type') === type);
  const [prototypes, calls] = ['procedures_prototype', 'procedures_call'].map(ofType);
  if (!prototypes.length && !calls.length) return;
  const known = knownSignatures(workspace);
  for (const prototype of prototypes) {
    const mutation = takeArgumentIds(prototype, known);
    if (!mutation) continue;
    if (isGlobal(mutation) && !menuSource()?.editingTarget?.isStage) mutation.setAttribute('global', 'false');
    known.push(mutation);
  }
  for (const call of calls) takeArgumentIds(call, known);
}

/** Names a custom block's arguments, and what stands in them, as the first of these signatures with its name does. */
function takeArgumentIds(block: Element, known: readonly Element[]): Element | undefined {
  const mutation = [...block.children].find(({tagName}) => tagName === 'mutation');
  const definition = mutation && known.find(other => codeOf(other) === codeOf(mutation));
  if (!definition) return mutation;
  const [before, after] = [mutation, definition].map(each => readSignature(each).ids);
  for (const value of block.children) {
    const id = after[before.indexOf(value.getAttribute('name') ?? '')];
    if (value.tagName === 'value' && id !== undefined) value.setAttribute('name', id);
  }
  mutation.setAttribute('argumentids', JSON.stringify(after));
  return mutation;
}
