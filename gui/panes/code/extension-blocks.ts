import type {ScratchBlocks} from '../../../platform/block-editor';
import {getExtensionIdForOpcode} from '../../../serialization/sb3/extension-id';
import type {CategoryInfo} from '../../../vm/engine/category-info';
import {injectExtensionBlockTheme} from '../../../ui/themes/extension-block-theme';
import type {Theme} from '../../../ui/themes/theme';

/** Its blocks are for compiled projects only. */
const WITHOUT_BLOCKS = 'patching';

/** Teaches the block editor an extension's fields, menus and blocks. */
export function defineExtensionBlocks(library: ScratchBlocks, category: CategoryInfo, theme: Theme): void {
  if (category.id === WITHOUT_BLOCKS) return;
  const fieldTypes = Object.values(category.customFieldTypes);
  for (const {extendedName, fieldImplementation} of fieldTypes) {
    const name = `field_${extendedName}`;
    library.fieldRegistry.unregister(name);
    // None comes out of a sandbox.
    if (fieldImplementation) library.fieldRegistry.register(name, fieldImplementation as never);
  }
  const fields = fieldTypes.map(({scratchBlocksDefinition}) => scratchBlocksDefinition);
  const items: Array<{json?: any; info?: any}> = [...fields, ...category.menus, ...category.blocks];
  const definitions = items
    .filter(({json, info}) => json && !info?.isDynamic)
    .map(({json}) => injectExtensionBlockTheme(json, theme));
  // The library warns of definitions that replace others, but here that is how texts change.
  for (const {type} of definitions) delete library.Blocks[type!];
  library.defineBlocksWithJsonArray(definitions);
  for (const item of items.filter(({info}) => info?.isDynamic)) {
    const opcode = `${category.id}_${item.info.opcode}`;
    library.Blocks[opcode] = library.defineExtensionDynamicBlock(library, category, item, opcode, theme);
  }
}

/** Blocks that are left of a removed extension no longer look like those of its code. */
export function forgetExtensionBlocks(library: ScratchBlocks, id: string): void {
  for (const type of Object.keys(library.Blocks)) if (getExtensionIdForOpcode(type) === id) delete library.Blocks[type];
}
