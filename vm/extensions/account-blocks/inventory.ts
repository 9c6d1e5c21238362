/*
 * Lets a project load, show and hand out items that a host keeps. Requests go through one private
 * call that puts `inventory.` before the method name. The answers to loading and awarding replace
 * the item list in the shared games state, and the reporters read that list at once, without
 * asking the host. The blocks that create items or set what is accepted from outside only send a
 * request and leave the list as it is.
 */
import type {DrawableTarget} from '../../../project/drawable-target';
import type {BlockArguments} from '../../blocks/block-package';
import type {BlockUtility} from '../../engine/block-utility';
import type {Runtime} from '../../engine/runtime';
import {ArgumentType} from '../constants';
import {getHost, getState, requestId, type GamesState} from '../games-host';
import {boolean, category, command, event, label, number, reporter, text} from './describe';

export class VantelleInventory {
  constructor(private readonly runtime: Runtime) {}

  /**
   * Apart from the event, the first argument of each block is the name of a member below, so the
   * two must be renamed together. The event has no member: `#replace` starts its scripts by the
   * category's id and the event's name, joined by an underscore.
   */
  getInfo() {
    // Placeholders for two kinds of id: blocks that look up or accept an item show one with a
    // project part, blocks that give or create one show the item's part alone.
    const owned = {ITEM: 'project:item ID'};
    const own = {ITEM: 'item ID'};
    return category(
      'vantelleInventory',
      'Player Items',
      ['#247e8b', '#1d6873', '#18555e'],
      [
        command('load', 'load my items'),
        event('whenLoaded', 'when my items load'),
        boolean('owns', 'owns item [ITEM]?', owned),
        reporter('quantity', 'quantity of item [ITEM]', owned),
        command('showItem', 'use item [ITEM] on this sprite', owned),
        reporter('status', 'item load status'),
        '---',
        label('Project items'),
        command('award', 'give player item [ITEM]', own),
        command('defineItem', 'create item [ITEM] named [NAME] image [IMAGE]', {
          ...own,
          NAME: 'Collectible',
          IMAGE: 'image URL'
        }),
        command('defineCostumeItem', 'create item [ITEM] named [NAME] from this costume', {
          ...own,
          NAME: 'Collectible'
        }),
        '---',
        label('Outside items'),
        command('setPolicy', 'use outside items [MODE]', {
          MODE: {type: ArgumentType.STRING, menu: 'policyMode', defaultValue: 'none'}
        }),
        command('allowItem', 'accept item [ITEM]', owned),
        command('allowProject', 'accept items from project [PROJECT]', {PROJECT: 'project ID'}),
        '---',
        label('Advanced'),
        reporter('itemImage', 'image URL for item [ITEM]', owned),
        reporter('itemJSON', 'item [ITEM] as JSON', owned),
        reporter('all', 'all loaded items as JSON')
      ],
      {
        policyMode: {
          acceptReporters: true,
          items: [
            {text: 'never', value: 'none'},
            {text: 'when approved', value: 'allowlist'},
            {text: 'from any project', value: 'all'}
          ]
        }
      }
    );
  }

  get #state(): GamesState {
    return getState(this.runtime);
  }

  #call(method: string, ...args: unknown[]): Promise<any> {
    return getHost(this.runtime).call(`inventory.${method}`, args);
  }

  /**
   * Ids must match exactly. Undefined means that the item is not in the list as last received, and
   * `item?.` steps over empty entries in that list.
   */
  #find(id: unknown): any {
    return this.#state.inventory.find(item => item?.id === text(id));
  }

  async load(): Promise<void> {
    const state = this.#state;
    // Set before the wait, so that the status block can show it while the request is under way.
    state.inventoryStatus = 'loading';
    try {
      this.#replace(await this.#call('load'));
    } catch (error) {
      // The items loaded earlier stay. The message is kept for the status block, and the error
      // still goes on to whoever ran the block.
      state.inventoryStatus = `error: ${(error as Error).message}`;
      throw error;
    }
  }

  /**
   * Takes an answer as the complete list: one without an `items` array empties it. The scripts are
   * started last, so that they find the new items and the status already in place.
   */
  #replace(answer: any): void {
    this.#state.inventory = Array.isArray(answer?.items) ? answer.items : [];
    this.#state.inventoryStatus = 'loaded';
    this.runtime.startHats('vantelleInventory_whenLoaded');
  }

  async award({ITEM}: BlockArguments): Promise<void> {
    // The answer has to hold all of the player's items, not just the one given. Going through
    // `#replace`, an award also starts the "when my items load" scripts; if it fails, list and
    // status stay untouched.
    this.#replace(await this.#call('grant', {item: text(ITEM), requestId: requestId()}));
  }

  status = (): string => this.#state.inventoryStatus;
  owns = ({ITEM}: BlockArguments): boolean => this.#find(ITEM) !== undefined;
  quantity = ({ITEM}: BlockArguments): number => number(this.#find(ITEM)?.quantity);
  itemImage = ({ITEM}: BlockArguments): string => this.#find(ITEM)?.visual?.url ?? '';
  /**
   * Of an item that is not found JSON.stringify makes undefined, not a text, hence the fallback.
   */
  itemJSON = ({ITEM}: BlockArguments): string => JSON.stringify(this.#find(ITEM)) ?? '';
  all = (): string => JSON.stringify(this.#state.inventory);

  /** As a costume, which is made only once. */
  async showItem({ITEM}: BlockArguments, {target}: BlockUtility): Promise<void> {
    const url = this.#find(ITEM)?.visual?.url;
    if (!url) throw new Error('Load the inventory and choose an owned item first');
    const name = `Vantelle item ${text(ITEM)}`;
    // The name holds the item's id, so a second use finds the costume and fetches nothing. The
    // index is looked up again afterwards, as it was -1 before the costume was added.
    if (target.getCostumeIndexByName(name) === -1) await this.#addCostume(target, name, url);
    target.setCostume(target.getCostumeIndexByName(name));
  }

  async #addCostume(target: DrawableTarget, name: string, url: string): Promise<void> {
    const response = await this.runtime.extensionManager.fetch(url);
    if (!response.ok) throw new Error('Could not load item image');
    const type = response.headers.get('content-type') ?? '';
    // "image/svg+xml" gives svg and "image/jpeg" gives jpg; everything else, a missing header too,
    // is taken for png.
    const dataFormat = type.includes('svg') ? 'svg' : type.includes('jpeg') ? 'jpg' : 'png';
    const {storage, assetLoaders} = this.runtime;
    const assetType = storage!.AssetType[dataFormat === 'svg' ? 'ImageVector' : 'ImageBitmap'];
    const asset = storage!.createAsset(assetType, dataFormat, new Uint8Array(await response.arrayBuffer()), null, true);
    const costume = {
      name,
      asset,
      assetId: asset.assetId,
      md5: `${asset.assetId}.${dataFormat}`,
      dataFormat,
      bitmapResolution: 1
    };
    target.addCostume(await assetLoaders.loadCostumeFromAsset(costume, this.runtime));
  }

  defineItem({ITEM, NAME, IMAGE}: BlockArguments): Promise<void> {
    return this.#define(ITEM, NAME, {type: 'image', url: text(IMAGE)});
  }

  defineCostumeItem({ITEM, NAME}: BlockArguments, {target}: BlockUtility): Promise<void> {
    // The empty object lets a sprite without a costume reach the message below instead of failing
    // here.
    const {assetId, dataFormat} = target.getCurrentCostume() ?? {};
    if (!assetId || !dataFormat) throw new Error('This sprite has no current costume');
    return this.#define(ITEM, NAME, {type: 'costume', assetId, dataFormat});
  }

  #define(id: unknown, name: unknown, visual: object): Promise<void> {
    return this.#call('configureItem', {id: text(id), name: text(name), visual, gameAwardable: true});
  }

  /**
   * An empty mode is sent as "none", the menu's "never".
   */
  setPolicy = ({MODE}: BlockArguments): Promise<void> => this.#call('setPolicy', text(MODE) || 'none');
  allowItem = ({ITEM}: BlockArguments): Promise<void> => this.#call('allowItem', text(ITEM));
  allowProject = ({PROJECT}: BlockArguments): Promise<void> => this.#call('allowProject', text(PROJECT));
}
