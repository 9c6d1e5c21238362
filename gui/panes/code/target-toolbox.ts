/*
 * Writes the palette's XML for the edited target, with sample names taken from the project. Ids
 * are set in two passes: extension reporters with a checkbox first get their own type as id, then
 * the ids that belong to a known monitor are replaced by the monitor's id for this target.
 */
import {buildToolboxXml} from '../../../platform/block-editor';
import type {DrawableTarget} from '../../../project/drawable-target';
import {injectExtensionCategoryTheme, type CategoryXml} from '../../../ui/themes/extension-block-theme';
import type {Theme} from '../../../ui/themes/theme';
import {vanillaPalette} from '../../../ui/themes/vanilla-palette';
import type {VM} from '../../../vm/virtual-machine';

/** The palette for what is being edited. */
export function toolboxXmlOf(vm: VM, theme: Theme): string {
  const {runtime} = vm;
  const stage = runtime.getTargetForStage();
  const target = vm.editingTarget ?? stage;
  // A project is about to come.
  if (!target || !stage) return buildToolboxXml({isStage: true, colours: theme.getBlockColors()});
  // Sprite names come from the first original that is not the stage, so clones never count;
  // costumes and sounds give their last entry. An empty list leaves the name undefined.
  const xml = buildToolboxXml({
    isStage: target.isStage,
    extensions: injectExtensionCategoryTheme(extensionCategories(vm, target), theme),
    spriteName: runtime.targets.find(({isOriginal, isStage}) => isOriginal && !isStage)?.getName(),
    costumeName: target.getCostumes().at(-1)?.name,
    backdropName: stage.getCostumes().at(-1)?.name,
    soundName: target.getSounds().at(-1)?.name,
    assetName: runtime.assetManager.assets[0]?.name,
    colours: theme.getBlockColors(),
    vanilla: vanillaPalette.get()
  });
  // Every sprite has monitors of its own.
  return xml.replace(/ id="(\w+)"/g, (text, opcode: string) => {
    // The own-property check keeps an id such as "constructor" from finding something inherited.
    // Ids without a monitor stay as written.
    const monitored = Object.hasOwn(runtime.monitorBlockInfo, opcode) && runtime.monitorBlockInfo[opcode];
    return monitored ? ` id="${monitored.getId(target.id, {})}"` : text;
  });
}

/** A reporter's monitor is found by the reporter's id, so it must be the same in every palette. */
function extensionCategories({runtime}: VM, target: DrawableTarget): CategoryXml[] {
  // Entries without json, or without a checkbox, add nothing to the set.
  const reporters = new Set(
    runtime._blockInfo.flatMap(({blocks}) => blocks).flatMap(({json}) => (json?.checkboxInFlyout ? json.type : []))
  );
  return runtime.getBlocksXML(target).map(({id, xml}) => ({
    id,
    xml: xml.replace(/<block type="(\w+)"/g, (text, type: string) =>
      reporters.has(type) ? `${text} id="${type}"` : text
    )
  }));
}
