import * as Blockly from 'blockly/core';
import {NamedPoint} from '../../../common/named-point';
import {published} from '../published';
import {coreMenu, RECORD_SOUND, toOptions, type Option} from '../menus';
import {inGroup} from '../variables';

/** The choices of a field's menu, each time it opens. */
export const fieldMenu = new NamedPoint((_field: Blockly.Field, options: Option[]): Option[] => options);

const ARROW_AND_FRAME = 28;

interface DropdownJson extends Blockly.FieldConfig {
  options?: Option[] | (() => unknown);
  /** Name of a menu that shows what the project holds at the moment. */
  menu?: string;
}

/**
 * A menu. A project may hold a value that its menu does not offer (a deleted costume, a key of another editor), so
 * every text is a valid value and shows as itself.
 */
export class FieldDropdown extends Blockly.FieldDropdown {
  /** The value was in no menu when it was set, and shows as itself. */
  private isUnknown?: boolean;

  constructor(maker: any) {
    super(Blockly.Field.SKIP_SETUP as any);
    if (maker !== Blockly.Field.SKIP_SETUP) this.setOptions(maker);
  }

  static override fromJson(json: any): FieldDropdown {
    const {options, menu} = json as DropdownJson;
    if (menu)
      return new FieldDropdown(function (this: any) {
        return coreMenu(menu, this.getSourceBlock());
      });
    if (typeof options !== 'function') return new FieldDropdown(toOptions(options));
    return new FieldDropdown(function (this: any) {
      return toOptions(options.call(this));
    });
  }

  override getOptions(useCache?: boolean): Blockly.MenuOption[] {
    const options = Array.isArray(this.menuGenerator_) ? this.menuGenerator_ : super.getOptions(useCache);
    return useCache ? options : fieldMenu.run(this, options as Option[]);
  }

  override setOptions(maker: Blockly.MenuGenerator): void {
    this.menuGenerator_ = maker;
    const first = this.getOptions(true)[0] as Option;
    this.setValue(first[1]);
  }

  /** Where a menu has room neither below its field nor above, the edge of the code area would cut it. */
  protected override showEditor_(event?: MouseEvent): void {
    const area = (this.getSourceBlock()!.workspace as Blockly.WorkspaceSvg).getInjectionDiv();
    const edges = area.getBoundingClientRect();
    const {top, bottom} = this.getScaledBBox();
    const room = Math.max(top - edges.top, edges.bottom - bottom) - ARROW_AND_FRAME;
    area.style.setProperty('--blocks-menuRoom', `${room}px`);
    super.showEditor_(event);
  }

  protected override onItemSelected_(menu: Blockly.Menu, item: Blockly.MenuItem): void {
    if (item.getValue() === RECORD_SOUND) published.recordSoundCallback();
    else super.onItemSelected_(menu, item);
  }

  /** What a choice changes besides the menu belongs to the same step of undo. */
  override setValue(value: any, fireChangeEvent = true): void {
    const set = (): void => super.setValue(value, fireChangeEvent);
    if (this.getSourceBlock()?.workspace && Blockly.Events.isEnabled()) inGroup(set);
    else set();
  }

  protected override doClassValidation_(value?: any): any {
    return value == null ? null : String(value);
  }

  protected override doValueUpdate_(value: string): void {
    super.doValueUpdate_(value);
    const self = this as unknown as {selectedOption: Option};
    this.isUnknown = self.selectedOption?.[1] !== value;
    if (this.isUnknown) self.selectedOption = [value, value];
  }

  /** What stands in the block may have come after the value, and decide which menu there is. */
  override initView(): void {
    const known = this.isUnknown && this.getOptions(false).find(([, value]) => value === this.getValue());
    if (known) Object.assign(this, {selectedOption: known, isUnknown: false});
    super.initView();
  }
}

Blockly.registry.register('field', 'field_dropdown', FieldDropdown as any, true);
