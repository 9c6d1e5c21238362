import type {CodeWorkspace, ScratchBlocks} from '../../../platform/block-editor';
import type {DrawableTarget} from '../../../project/drawable-target';
import type {BlockRecord} from '../../../project/records';
import type {Variable} from '../../../project/variable';
import {pageText} from '../../../ui/locales/page-text';
import {procedureText, readLabels} from '../../base/workspace/block-labels';
import {greenFlagWord} from '../../base/workspace/block-words';
import type {VM} from '../../../vm/virtual-machine';

/** In the order of the list; capitals are for all sprites. "text" is what blocks have in their fields. */
const kinds = [
  'flag',
  'receive',
  'event',
  'define',
  'var',
  'VAR',
  'list',
  'LIST',
  'block',
  'text',
  'costume',
  'sound'
] as const;
export type FindKind = (typeof kinds)[number];

/** What the find bar can lead to. */
export interface FindItem {
  kind: FindKind;
  /** Of its first block, or of the variable, costume or sound. */
  id: string;
  label: string;
  opcode?: string;
  /** Blocks of the edited target. */
  uses: string[];
  /** The name of a message or variable. */
  name?: string;
  /** Of a costume or sound. */
  index?: number;
  color?: string;
}

/** Blocks that variables, messages and definitions stand for. */
const covered = /^(data|event|procedures)_|^control_start_as_clone$/;
/** These say nothing but the name of their variable. */
const reporters = ['data_variable', 'data_listcontents'];

export type FindSource = 'code' | 'costume' | 'sound';

/** What can be found on a tab, in one target. */
export interface Catalogue {
  targetId: string;
  items: FindItem[];
}

export function readCatalogue(vm: VM, source: FindSource, library: ScratchBlocks | null): Catalogue {
  const target = vm.editingTarget;
  if (!target) return {targetId: '', items: []};
  if (source === 'code') return {targetId: target.id, items: library ? codeItems(vm, target, library) : []};
  const assets: ReadonlyArray<{name: string; assetId?: string}> =
    source === 'costume' ? target.getCostumes() : target.getSounds();
  return {
    targetId: target.id,
    items: assets.map(({name, assetId}, index) => ({kind: source, id: String(assetId), label: name, index, uses: []}))
  };
}

/** Everything in the target's scripts, whether they are drawn yet or not. */
function codeItems(vm: VM, target: DrawableTarget, library: ScratchBlocks): FindItem[] {
  const blocks = target.blocks._blocks;
  const labels = readLabels(vm, library);
  const texts = new FieldTexts(blocks, library.getMainWorkspace());
  const items = new Map<string, FindItem>();
  const add = (kind: FindKind, label: string, id: string, more: Partial<FindItem> = {}): void => {
    const key = kind === 'text' ? `${more.opcode} ${label}` : `${kind} ${label}`;
    const known = items.get(key);
    if (known) known.uses.push(id);
    else items.set(key, {kind, label, id, uses: [id], ...more});
  };
  // Hats are listed from top to bottom, and a definition before its calls.
  const scripts = target.blocks
    .getScripts()
    .map(id => blocks[id])
    .filter(Boolean)
    .sort((a, b) => (a.y ?? 0) - (b.y ?? 0));
  for (const hat of scripts) addHat(hat);
  for (const block of Object.values(blocks)) {
    if (block.shadow || !block.opcode) continue;
    const {id, opcode} = block;
    if (!covered.test(opcode)) add('block', labels.of(opcode), id, {opcode, color: labels.color(opcode)});
    else if (opcode.startsWith('event_broadcast')) addMessage(sentMessage(blocks, block), id);
    else if (opcode === 'procedures_call') {
      items.get(`define ${defineLabel(String(block.mutation?.proccode))}`)?.uses.push(id);
    }
    const found = texts.of(block);
    if (found.length && !reporters.includes(opcode)) {
      add('text', `${labels.of(opcode)}: ${found.join(', ')}`, id, {opcode, color: labels.color(opcode)});
    }
  }
  const stage = vm.runtime.getTargetForStage();
  for (const owner of new Set([stage, target])) addVariables(Object.values(owner?.variables ?? {}), owner === stage);
  return sorted([...items.values()]);

  function addHat(hat: BlockRecord): void {
    const {id, opcode} = hat;
    if (opcode === 'procedures_definition') {
      const code = blocks[hat.inputs.custom_block?.block ?? '']?.mutation?.proccode;
      if (code) add('define', defineLabel(code), id, {opcode});
    } else if (opcode === 'event_whenflagclicked') add('flag', labels.filled(opcode, [greenFlagWord()]), id, {opcode});
    else if (opcode === 'event_whenbroadcastreceived') addMessage(String(hat.fields.BROADCAST_OPTION?.value), id);
    else if (opcode.startsWith('event_when') || opcode === 'control_start_as_clone') {
      add('event', labels.filled(opcode, texts.of(hat)), id, {opcode});
    }
  }
  function addMessage(name: string | null, id: string): void {
    const shown = name ?? complexMessage();
    add('receive', pageText({id: 'find-bar/event', defaultMessage: 'Message {name}'}, {name: shown}), id, {
      name: shown
    });
  }
  function defineLabel(code: string): string {
    return library.Msg.PROCEDURES_DEFINITION.replace('%1', () => procedureText(code));
  }
  function addVariables(variables: Variable[], isGlobal: boolean): void {
    for (const {id, name, type} of variables) {
      if (type === 'broadcast_msg') continue;
      const kind = type === 'list' ? (isGlobal ? 'LIST' : 'list') : isGlobal ? 'VAR' : 'var';
      items.set(`${kind} ${id}`, {kind, id, name, label: variableLabel(kind, name), uses: texts.naming(id)});
    }
  }
}

/** The name that stands in the place of a message that a reporter makes. */
export const complexMessage = (): string =>
  pageText({id: 'find-bar/complex-broadcast', defaultMessage: '(made by a block)'});

/** The message that a block sends; null when another block says which. */
export function sentMessage(blocks: Record<string, BlockRecord>, {inputs}: BlockRecord): string | null {
  const {block, shadow} = inputs.BROADCAST_INPUT ?? {};
  const inside = blocks[block ?? shadow ?? ''];
  return inside?.opcode === 'event_broadcast_menu' ? String(inside.fields.BROADCAST_OPTION?.value) : null;
}

function variableLabel(kind: 'var' | 'VAR' | 'list' | 'LIST', name: string): string {
  const message = {
    var: {id: 'find-bar/var-local', defaultMessage: 'Variable {name} (this sprite)'},
    VAR: {id: 'find-bar/var-global', defaultMessage: 'Variable {name}'},
    list: {id: 'find-bar/list-local', defaultMessage: 'List {name} (this sprite)'},
    LIST: {id: 'find-bar/list-global', defaultMessage: 'List {name}'}
  }[kind];
  return pageText(message, {name});
}

/** What fields say. Drawn blocks know it as the user reads it; of others there is the value. */
class FieldTexts {
  #variables = new Map<string, Set<string>>();

  constructor(
    private readonly blocks: Record<string, BlockRecord>,
    private readonly workspace: CodeWorkspace | null
  ) {}

  /** Of the block, and of the default values in its inputs. */
  of(block: BlockRecord): string[] {
    const texts = this.#read(block, block.id);
    for (const {block: inside, shadow} of Object.values(block.inputs)) {
      const value = inside === shadow ? this.blocks[shadow ?? ''] : null;
      if (value) texts.push(...this.#read(value, block.id));
    }
    return texts;
  }

  #read({id, fields}: BlockRecord, user: string): string[] {
    return Object.values(fields).flatMap(field => {
      if (field.id) this.#note(field.id, user);
      const shown = this.workspace?.getBlockById(id)?.getField(field.name)?.getText();
      const text = (shown ?? String(field.value ?? '')).replaceAll('\u00a0', ' ').trim();
      return text ? [text] : [];
    });
  }

  #note(variable: string, user: string): void {
    const users = this.#variables.get(variable);
    if (users) users.add(user);
    else this.#variables.set(variable, new Set([user]));
  }

  /** Blocks read so far that name the variable. */
  naming(variable: string): string[] {
    return [...(this.#variables.get(variable) ?? [])];
  }
}

function sorted(items: FindItem[]): FindItem[] {
  const keys = new Map(items.map(item => [item, item.label.toLowerCase()]));
  return items.sort((a, b) => {
    const byKind = kinds.indexOf(a.kind) - kinds.indexOf(b.kind);
    const [one, other] = [keys.get(a)!, keys.get(b)!];
    return byKind || (one < other ? -1 : one > other ? 1 : 0);
  });
}
