/*
 * Keeps a field tied to a variable object instead of a plain value. Loading, choosing from the
 * menu and filling in a default all end in doValueUpdate_, which looks the id up and stores the
 * variable; value and text are then read from that object. The menu is put together from the
 * workspace's variables and ends with commands, which onItemSelected_ tells apart from ids. A
 * second field shows the same value as plain text without a menu.
 */
import * as Blockly from 'blockly/core';
import {published} from '../published';
import type {Option} from '../menus';
import {BROADCAST, LIST, lookUp, mapOf, type Variable, type VariableMap} from '../variables';
import {FieldDropdown} from './dropdown';

const RENAME = 'RENAME_VARIABLE_ID';
const DELETE = 'DELETE_VARIABLE_ID';
const NEW_MESSAGE = 'NEW_BROADCAST_MESSAGE_ID';

/** Chooses a variable, a list or a broadcast message. The value is the variable's id, the text its name. */
export class FieldVariable extends FieldDropdown {
  private variable: Variable | null = null;

  constructor(private readonly variableType: string) {
    // Skips setOptions, which would ask for the menu and set its first entry before there is a
    // block or a variableType.
    super(Blockly.Field.SKIP_SETUP);
    this.menuGenerator_ = function (this: Blockly.FieldDropdown) {
      return (this as FieldVariable).choices();
    };
  }

  static override fromJson(json: any): FieldVariable {
    return new FieldVariable(json.variableType ?? json.variableTypes?.[0] ?? '');
  }

  /** A block that names no variable takes the first one. Where there is none it makes one, the palette on trial. */
  override initModel(): void {
    const workspace = this.getSourceBlock()?.workspace;
    if (this.variable || !workspace) return;
    const known = mapOf(workspace).getVariablesOfType(this.variableType) as Variable[];
    // Three steps: the first name in menu order among the project's variables, then one that
    // newOnes already holds, and only then a new one. Of "b", "a10" and "a9" it takes "a9".
    const first =
      (known.length ? known.reduce((least, one) => (byName(one, least) < 0 ? one : least)) : this.sorted()[0]) ??
      newOnes(workspace).createVariable(
        this.variableType === BROADCAST
          ? Blockly.Msg.DEFAULT_BROADCAST_MESSAGE_NAME
          : Blockly.Msg.DEFAULT_VARIABLE_NAME,
        this.variableType
      );
    // Goes past setValue, so filling in the default fires no change event.
    this.doValueUpdate_(first.getId());
  }

  override fromXml(element: Element): void {
    const {workspace} = this.getSourceBlock()!;
    const id = element.getAttribute('id');
    const name = element.textContent ?? '';
    // The id wins over the name, and a name counts only within this type. A variable made here
    // keeps the stored id, and takes it as its name if it has none. With neither id nor name the
    // field is left as it was.
    const variable =
      lookUp(workspace, id) ||
      mapOf(workspace).find(name, this.variableType) ||
      ((id || name) && newOnes(workspace).createVariable(name || id!, this.variableType, id));
    if (variable) this.setValue(variable.getId());
  }

  override toXml(element: Element): Element {
    // Guarantees a variable, which the lines below take for granted.
    this.initModel();
    element.id = this.variable!.getId();
    element.setAttribute('variabletype', this.variableType);
    element.textContent = this.variable!.getName();
    return element;
  }

  override saveState(): object {
    this.initModel();
    const {name, type} = this.variable!;
    return {id: this.variable!.getId(), name, type};
  }

  override loadState(state: {id?: string; name?: string}): void {
    const variables = mapOf(this.getSourceBlock()!.workspace);
    this.setValue(variables.createVariable(state.name ?? '', this.variableType, state.id).getId());
  }

  override getValue(): string | null {
    return this.variable?.getId() ?? null;
  }
  protected override getText_(): string {
    return this.variable?.getName() ?? '';
  }
  getVariable(): Variable | null {
    return this.variable;
  }
  override referencesVariables(): boolean {
    return true;
  }
  override refreshVariableName(): void {
    // The id is the same after a renaming, but selectedOption holds a copy of the name and has to
    // be made again.
    this.doValueUpdate_(this.variable!.getId());
    this.forceRerender();
  }

  protected override doClassValidation_(id?: any): any {
    // Null rejects an id that the workspace does not know, and the field keeps its old variable.
    return lookUp(this.getSourceBlock()!.workspace, id) ? id : null;
  }

  /**
   * Does without the inherited method, which would search the menu for the id; the option is made
   * from the variable itself. The variable must be set first, as getText_ reads it.
   */
  protected override doValueUpdate_(id: string): void {
    this.variable = lookUp(this.getSourceBlock()!.workspace, id);
    this.value_ = id;
    this.isDirty_ = true;
    (this as any).selectedOption = [this.getText_(), id];
  }

  protected override onItemSelected_(_menu: Blockly.Menu, item: Blockly.MenuItem): void {
    const workspace = this.getSourceBlock()!.workspace as Blockly.WorkspaceSvg;
    // For a block in the palette the commands act on the workspace the palette belongs to.
    const main = workspace.targetWorkspace ?? workspace;
    const id = item.getValue()!;
    if (id === RENAME) published.Variables.renameVariable(main, this.variable!);
    else if (id === DELETE) published.Variables.deleteVariable(main, this.variable!);
    else if (id === NEW_MESSAGE)
      published.Variables.createVariable(
        main,
        (made: string | null) => {
          if (made) this.setValue(made);
        },
        BROADCAST
      );
    else this.setValue(id);
  }

  private sorted(): Variable[] {
    const {workspace} = this.getSourceBlock()!;
    const known = mapOf(workspace).getVariablesOfType(this.variableType) as Variable[];
    // Variables not yet in the project are offered only while it has none of this type.
    return known.length ? known.sort(byName) : (newOnes(workspace).getVariablesOfType(this.variableType) as Variable[]);
  }

  private choices(): Option[] {
    const {Msg} = Blockly;
    const options = this.getSourceBlock()
      ? this.sorted().map((variable): Option => [variable.name, variable.getId()])
      : [];
    // Messages can be added from here, but not renamed or deleted.
    if (this.variableType === BROADCAST) return [...options, [Msg.NEW_BROADCAST_MESSAGE, NEW_MESSAGE]];
    const isList = this.variableType === LIST;
    return [
      ...options,
      [isList ? Msg.RENAME_LIST : Msg.RENAME_VARIABLE, RENAME],
      [(isList ? Msg.DELETE_LIST : Msg.DELETE_VARIABLE).replace('%1', this.getText_()), DELETE]
    ];
  }
}

/** The name of a reporter's variable: plain text on the block, with the same value as the menu above. */
class FieldVariableGetter extends FieldVariable {
  override EDITABLE = false;

  static override fromJson(json: any): FieldVariableGetter {
    return new FieldVariableGetter(json.variableType ?? '');
  }

  /**
   * Makes the text alone, without the arrow of a menu; render_ below accordingly updates only the
   * text and the size.
   */
  override initView(): void {
    this.createTextElement_();
    this.fieldGroup_?.classList.add('blocklyField');
  }

  protected override render_(): void {
    this.getTextContent().nodeValue = this.getDisplayText_();
    this.updateSize_();
  }

  override isFullBlockField(): boolean {
    return false;
  }
  override isClickable(): boolean {
    return false;
  }
  override applyColour(): void {}
}

/** Where a missing variable is made: the palette must not add any to the project. */
function newOnes(workspace: Blockly.Workspace): VariableMap {
  // Only a palette's workspace has a potential map; elsewhere the variable goes straight into the
  // workspace's own.
  return (workspace.getPotentialVariableMap() ?? mapOf(workspace)) as VariableMap;
}

/** Made once: `localeCompare` looks its rules up for every pair. */
const collator = new Intl.Collator(undefined, {sensitivity: 'base', numeric: true});
/**
 * "item9" comes before "item10", and capitals make no difference. Of two equal names the local
 * variable comes first.
 */
export const byName = (a: Variable, b: Variable): number =>
  collator.compare(a.name, b.name) || Number(b.isLocal) - Number(a.isLocal);

Blockly.registry.register('field', 'field_variable', FieldVariable as any, true);
Blockly.registry.register('field', 'field_variable_getter', FieldVariableGetter as any, true);
