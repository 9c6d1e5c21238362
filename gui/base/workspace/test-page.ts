/*
 * Sets up a bare code area in the browser and exports what the tests call there. The library must
 * have loaded before `blocks` is first used, so the module waits for it at its top level and only
 * then injects the one workspace that all the helpers share.
 */
import type {CodeWorkspace, ScratchBlocks} from '../../../platform/block-editor';
import {ScratchBlocksLoader} from './scratch-blocks-loader';
import type {VM} from '../../../vm/virtual-machine';
import {WorkspaceNavigator} from './workspace-navigator';

/** What the tests of this folder do inside the page: a workspace without an editor around it. */
export {exportBlockImage} from './block-image';
export {applyThemeFonts} from '../../../ui/themes/theme-fonts';
export {makeThumbnailPng} from './thumbnails';
export {neededExtensions, readBlocks, writeBlocks} from './clipboard-text';

await ScratchBlocksLoader.load();
export const blocks = (): ScratchBlocks => ScratchBlocksLoader.get();

const area = document.body.appendChild(document.createElement('div'));
area.style.cssText = 'position:absolute;inset:0';
/**
 * The tests work out pixel positions from this scale.
 */
const main = blocks().inject(area, {media: '/static/blocks-media/default/', zoom: {startScale: 0.675}, sounds: false});
export const workspace = (): CodeWorkspace => main;

export function showScripts(xml: string): void {
  const {Xml} = blocks();
  Xml.clearWorkspaceAndLoadFromXml(Xml.textToDom(`<xml>${xml}</xml>`), main);
}

export const makeNavigator = (): WorkspaceNavigator =>
  new WorkspaceNavigator({runtime: {getEditingTarget: () => null}} as unknown as VM, blocks());
