/*
 * Keeps the variables, lists and messages of a workspace and asks the user for names when one is
 * made or renamed. The prompts tidy and check what was typed, then hand over to the map, which
 * changes the model, fires the events and has blocks show the new name. The changes made after a
 * prompt run inside one event group, so a step of undo covers them together. Uses are found by
 * reading the fields of blocks that exist in the workspace, so scripts that still wait to be drawn
 * must be drawn before anything is counted or deleted.
 */
import * as Blockly from 'blockly/core';
import {CLOUD_SIGN} from '../../common/cloud-sign';
import {NamedPoint} from '../../common/named-point';
import type {PaletteFlyout} from './flyout';
import {published} from './published';
import {fire} from './record-events';
import type {VariableScope} from './script-edits';

export const SCALAR = '';
export const LIST = 'list';
export const BROADCAST = 'broadcast_msg';

/**
 * A plain record without side effects: setting a name here fires no event and redraws no block. Go
 * through the map's methods for a change that undo and the blocks should know of.
 */
export class Variable implements Blockly.IVariableModel<Blockly.IVariableState> {
  constructor(
    private readonly workspace: Blockly.Workspace,
    public name: string,
    readonly type: string,
    private readonly id: string,
    /** Belongs to the edited sprite alone. */
    public isLocal: boolean,
    public isCloud: boolean
  ) {}

  getId(): string {
    return this.id;
  }
  getName(): string {
    return this.name;
  }
  setName(name: string): this {
    this.name = name;
    return this;
  }
  getType(): string {
    return this.type;
  }
  /**
   * The type is fixed when the variable is made, because the map files it under that type. The
   * interface asks for this method, so it accepts the call and changes nothing.
   */
  setType(): this {
    return this;
  }
  getWorkspace(): Blockly.Workspace {
    return this.workspace;
  }
  /**
   * Scope and cloud state are not part of what is saved here.
   */
  save(): Blockly.IVariableState {
    return {name: this.name, id: this.id, type: this.type};
  }
}

/**
 * The variables that the edited sprite sees. They are known by id: a sprite's own variable may have the name of one for
 * all sprites.
 */
export class VariableMap extends Blockly.VariableMap {
  /**
   * With an id, the id alone decides whether the variable is known, and a known one comes back
   * unchanged, whatever name or scope was passed. Without an id, name, type and scope must all
   * match: asking for a local "score" while one for all sprites exists makes a second variable.
   */
  override createVariable(name: string, type?: string, id?: string | null, isLocal = false, isCloud = false): Variable {
    const known = id ? this.getVariableById(id) : this.find(name, type ?? '', isLocal);
    if (known) return known as Variable;
    const variable = new Variable(
      this.workspace,
      name,
      type ?? '',
      id || Blockly.utils.idGenerator.genUid(),
      isLocal,
      isCloud
    );
    // Added before the event is fired, so that whoever handles the event can find it by its id.
    this.addVariable(variable);
    if (!this.potentialMap && Blockly.Events.isEnabled())
      Blockly.Events.fire(new (Blockly.Events.get('var_create'))(variable));
    return variable;
  }

  /**
   * Does not look for another variable of that name; callers check first.
   */
  override renameVariable(variable: Blockly.IVariableModel<any>, name: string): Blockly.IVariableModel<any> {
    if (variable.getName() === name) return variable;
    // The event reads the old name from the variable, so it has to be built before the name is
    // set.
    if (!this.potentialMap) Blockly.Events.fire(new (Blockly.Events.get('var_rename'))(variable, name));
    variable.setName(name);
    this.showName(variable);
    return variable;
  }

  /** The variable keeps its value, its monitor and the blocks that use it. */
  changeScope(variable: Variable, newScope: VariableScope): void {
    // Copied before the assignment below, which overwrites the same three properties; otherwise
    // the event would hold the new scope twice and could not be undone.
    const {name, isLocal, isCloud} = variable;
    fire('var_scope', this.workspace, {varId: variable.getId(), oldScope: {name, isLocal, isCloud}, newScope});
    Object.assign(variable, newScope);
    this.showName(variable);
  }

  private showName(variable: Blockly.IVariableModel<any>): void {
    for (const workspace of withFlyout(this.workspace as Blockly.WorkspaceSvg)) {
      for (const block of workspace.getAllBlocks(false)) block.updateVarName(variable);
    }
  }

  /** Blocks that name the variable go with it; a menu in an input names another one instead. */
  override deleteVariable(variable: Blockly.IVariableModel<any>): void {
    // Shadow blocks are pointed at another variable first, so they no longer count as uses when
    // the base method removes the blocks that are left.
    inGroup(() => {
      for (const block of usesOf(this.workspace, variable.getId())) {
        if (!block.isShadow()) continue;
        const type = variable.getType();
        // The variable to be deleted is still in the map here, so a substitute made now gets a
        // different name from it.
        const other =
          this.getVariablesOfType(type).find(one => one !== variable) ??
          this.createVariable(this.freeName(Blockly.Msg.DEFAULT_BROADCAST_MESSAGE_NAME, type), type);
        for (const field of block.getFields()) if (field.referencesVariables()) field.setValue(other.getId());
      }
      super.deleteVariable(variable);
    });
  }

  /**
   * The palette's variables on trial go alone: it makes the blocks anew that named them. So do those of a workspace that
   * shows another sprite, where no block is left and nobody is told: one by one, 100,000 take half a second.
   */
  override clear(): void {
    if (this.potentialMap || !Blockly.Events.isEnabled()) this.byType.clear();
    else super.clear();
  }

  /**
   * Drops the entry without an event and without touching blocks that name the id. The type is not
   * known here, so the list of each type is tried.
   */
  forget(id: string): void {
    for (const variables of this.byType.values()) variables.delete(id);
  }

  /** The base library's own list, by id within each type. */
  private get byType(): Map<string, Map<string, unknown>> {
    // Reaches into a private field of the base class, so it depends on that field keeping its name
    // and its nesting of type, then id.
    return (this as unknown as {variableMap: Map<string, Map<string, unknown>>}).variableMap;
  }

  /**
   * Counts up from 2 in place of the digits at the end: if "message1" is taken, "message2" is
   * tried, then "message3". A name without digits gets them appended. Both scopes count as taken.
   */
  private freeName(wanted: string, type: string): string {
    let name = wanted;
    for (let i = 2; this.find(name, type); i++) name = wanted.replace(/\d*$/, String(i));
    return name;
  }

  /**
   * Without a scope the first match wins, whether it is local or not.
   */
  find(name: string, type: string, isLocal?: boolean): Variable | null {
    const same = (this.getVariablesOfType(type) as Variable[]).filter(variable => variable.getName() === name);
    return same.find(variable => isLocal === undefined || variable.isLocal === isLocal) ?? null;
  }
}
Blockly.registry.register('variableMap', 'scratch', VariableMap as any, true);

function withFlyout(workspace: Blockly.WorkspaceSvg): Blockly.WorkspaceSvg[] {
  const flyout = workspace.getFlyout?.()?.getWorkspace();
  return flyout ? [workspace, flyout] : [workspace];
}

/** What is new shows on the stage. */
export const newMonitor = new NamedPoint((workspace: Blockly.WorkspaceSvg, id: string): void =>
  (workspace.getFlyout() as PaletteFlyout | null)?.blocks.check(id)
);

/**
 * Gets the id of the variable, or null if the prompt was cancelled or left blank.
 */
type Done = ((id: string | null) => void) | null | undefined;

/** Texts of the prompts, by type of variable. */
const texts = {
  [SCALAR]: {
    make: 'NEW_VARIABLE_TITLE',
    title: 'VARIABLE_MODAL_TITLE',
    taken: 'VARIABLE_ALREADY_EXISTS',
    rename: 'RENAME_VARIABLE_TITLE',
    renameTitle: 'RENAME_VARIABLE_MODAL_TITLE'
  },
  [LIST]: {
    make: 'NEW_LIST_TITLE',
    title: 'LIST_MODAL_TITLE',
    taken: 'LIST_ALREADY_EXISTS',
    rename: 'RENAME_LIST_TITLE',
    renameTitle: 'RENAME_LIST_MODAL_TITLE'
  },
  [BROADCAST]: {
    make: 'NEW_BROADCAST_MESSAGE_TITLE',
    title: 'BROADCAST_MODAL_TITLE',
    taken: 'BROADCAST_ALREADY_EXISTS',
    rename: 'RENAME_BROADCAST_MESSAGE_TITLE',
    renameTitle: 'RENAME_BROADCAST_MODAL_TITLE'
  }
};
const textsOf = (type: string): (typeof texts)[''] => texts[type as ''] ?? texts[SCALAR];

/**
 * If the name is taken, an alert is shown and the prompt opens again with what was typed; the
 * callback is kept for that next round.
 */
export function createVariable(workspace: Blockly.WorkspaceSvg, done?: Done, type: string = SCALAR, start = ''): void {
  const {Msg} = Blockly;
  const {make, title, taken} = textsOf(type);
  const variables = mapOf(workspace);
  published.prompt(
    Msg[make],
    start,
    (entered: string | null, inUse: string[] = [], options: {scope?: string; isCloud?: boolean} = {}) => {
      const typed = entered?.replace(/\s+/g, ' ').trim();
      if (!typed) return done?.(null);
      // A cloud variable belongs to all sprites, even if the prompt also says local.
      const isLocal = options.scope === 'local' && !options.isCloud;
      const name = options.isCloud && !typed.startsWith(CLOUD_SIGN) ? CLOUD_SIGN + typed : typed;
      const known = variables.find(name, type, type === BROADCAST ? undefined : isLocal);
      // Entering the name of an existing message picks that message instead of complaining.
      if (known && type === BROADCAST) return done?.(known.getId());
      // The names handed over by the prompt matter just for variables of all sprites; a local one
      // is compared with the map alone.
      if (known || (!isLocal && inUse.includes(name))) {
        return Blockly.dialog.alert(Msg[taken].replace('%1', name), () => createVariable(workspace, done, type, typed));
      }
      // A message is made for the menu that names it at once, and goes with that choice.
      inGroup(() => {
        const id = variables.createVariable(name, type, null, isLocal, !!options.isCloud).getId();
        // The palette is made anew before the monitor is asked for, since that looks the id up
        // among the palette's blocks.
        workspace.refreshToolboxSelection();
        if (type !== BROADCAST) newMonitor.run(workspace, id);
        done?.(id);
      });
    },
    Msg[title],
    type
  );
}

/** A variable gets other owners, because the user has said so. */
export const scopeChange = new NamedPoint((workspace: Blockly.WorkspaceSvg, id: string, scope: VariableScope): void =>
  workspace.changeVariableScope(id, scope)
);

export function renameVariable(
  workspace: Blockly.WorkspaceSvg,
  variable: Variable,
  done?: (name: string | null) => void
): void {
  const {Msg} = Blockly;
  const {rename, renameTitle, taken} = textsOf(variable.type);
  const shown = variable.isCloud ? variable.name.replace(CLOUD_SIGN, '') : variable.name;
  // Remembered from before the prompt, to tell afterwards whether the scope was changed.
  const {isLocal, isCloud} = variable;
  published.prompt(
    Msg[rename].replace('%1', shown),
    shown,
    (entered: string | null, inUse: string[] = [], options: {scope?: string; isCloud?: boolean} = {}) => {
      const typed = entered?.replace(/\s+/g, ' ').trim();
      if (!typed) return done?.(null);
      const name = variable.isCloud && !typed.startsWith(CLOUD_SIGN) ? CLOUD_SIGN + typed : typed;
      const other = mapOf(workspace).find(name, variable.type, variable.isLocal);
      // Keeping the old name is no clash, though the search then finds the variable itself.
      if (name !== variable.name && (other || (!variable.isLocal && inUse.includes(name)))) {
        return Blockly.dialog.alert(Msg[taken].replace('%1', name), () =>
          published.Variables.renameVariable(workspace, variable, done)
        );
      }
      inGroup(() => {
        mapOf(workspace).renameVariable(variable, name);
        const wanted = {isLocal: options.scope === 'local', isCloud: !!options.isCloud};
        // Leaves just the grouped change; the callback below still runs.
        if (!options.scope || (wanted.isLocal === isLocal && wanted.isCloud === isCloud)) return;
        const plain = name.replace(CLOUD_SIGN, '');
        // A variable that becomes a cloud one gets the sign in front, one that stops being a cloud
        // one loses it, and otherwise the name stays as typed.
        const newName = wanted.isCloud ? CLOUD_SIGN + plain : isCloud ? plain : name;
        scopeChange.run(workspace, variable.getId(), {...wanted, name: newName});
      });
      done?.(name);
    },
    Msg[renameTitle],
    variable.type,
    {isLocal, isCloud}
  );
}

/** Deletes a variable and the blocks that use it, after a question when there are several. */
export function deleteVariable(workspace: Blockly.WorkspaceSvg, variable: Variable): void {
  // Uses are sought among existing blocks, so waiting scripts would be missed in the count and
  // keep naming a deleted variable.
  workspace.materializeAllScripts();
  const uses = usesOf(workspace, variable.getId());
  const remove = (): void => inGroup(() => mapOf(workspace).deleteVariable(variable));
  if (uses.length < 2) return remove();
  Blockly.dialog.confirm(
    Blockly.Msg.DELETE_VARIABLE_CONFIRMATION.replace('%1', String(uses.length)).replace('%2', variable.name),
    sure => {
      if (sure) remove();
    }
  );
}

/**
 * A block counts once, however many of its fields name the variable, and shadow blocks count too.
 */
export function usesOf(workspace: Blockly.Workspace, id: string): Blockly.Block[] {
  return workspace
    .getAllBlocks(false)
    .filter(block => [...block.getFields()].some(field => field.referencesVariables() && field.getValue() === id));
}

export function mapOf(workspace: Blockly.Workspace): VariableMap {
  return workspace.getVariableMap() as unknown as VariableMap;
}

/** A variable by its id, also one that a palette block offers and that is made once the block is used. */
export function lookUp(workspace: Blockly.Workspace, id: string | null | undefined): Variable | null {
  if (!id) return null;
  const variable = mapOf(workspace).getVariableById(id) ?? workspace.getPotentialVariableMap()?.getVariableById(id);
  return (variable ?? null) as Variable | null;
}

/** Runs a change as one step of undo. */
export function inGroup<T>(change: () => T): T {
  const outer = Blockly.Events.getGroup();
  // A nested call joins the group that is already open, so the outermost call decides where the
  // step ends. The former group is restored even if the change throws.
  if (!outer) Blockly.Events.setGroup(true);
  try {
    return change();
  } finally {
    Blockly.Events.setGroup(outer);
  }
}
