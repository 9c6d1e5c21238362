import {extensionLibraryItems, type ExtensionLibraryItem, type Text} from './catalogue';

/** Extensions with a peripheral, by id. */
export const connectableExtensions = new Map<string, Partial<ExtensionLibraryItem> & {name: Text}>(
  extensionLibraryItems.filter(item => item.launchPeripheralConnectionFlow).map(item => [item.extensionId, item])
);
