/*
 * Lets a project open a shop, sell products and ask whether one is owned. Each of these blocks
 * sends a `marketplace.` request to the host and hands on its promise or waits for it. Only the
 * outcome of the last purchase is kept, in the shared games state, where the status block reads it
 * without asking.
 */
import type {BlockArguments} from '../../blocks/block-package';
import type {Runtime} from '../../engine/runtime';
import {getHost, getState} from '../games-host';
import {boolean, category, command, label, number, reporter, text} from './describe';

export class VantelleMarketplace {
  constructor(private readonly runtime: Runtime) {}

  getInfo() {
    const PRODUCT = 'product ID';
    return category(
      'vantelleMarketplace',
      'Game Shop',
      ['#b85c18', '#984b14', '#7b3d11'],
      [
        command('open', 'open shop'),
        command('purchase', 'buy [PRODUCT]', {PRODUCT}),
        boolean('owns', 'owns product [PRODUCT]?', {PRODUCT}),
        reporter('status', 'last purchase status'),
        '---',
        label('Project setup'),
        command('defineProduct', 'create product [PRODUCT] named [NAME] price [PRICE] item [ITEM]', {
          PRODUCT,
          NAME: 'VIP pass',
          PRICE: 10,
          ITEM: 'item ID or blank'
        })
      ]
    );
  }

  #call(method: string, ...args: unknown[]): Promise<any> {
    return getHost(this.runtime).call(`marketplace.${method}`, args);
  }

  open(): Promise<void> {
    return this.#call('open');
  }

  async purchase({PRODUCT}: BlockArguments): Promise<void> {
    const state = getState(this.runtime);
    try {
      const answer = await this.#call('purchase', PRODUCT);
      // An answer that names no status counts as "complete". While the purchase is under way the
      // status is still that of the one before.
      state.purchaseStatus = answer?.status ?? 'complete';
    } catch (error) {
      // Kept for the status block, then thrown on, so that the failure also reaches whoever ran
      // the block.
      state.purchaseStatus = `error: ${(error as Error).message}`;
      throw error;
    }
  }

  /** Whoever cannot be asked has sold nothing: a failed block would count as true. */
  owns({PRODUCT}: BlockArguments): Promise<unknown> {
    return this.#call('owns', PRODUCT).catch(() => false);
  }

  status(): string {
    return getState(this.runtime).purchaseStatus;
  }

  defineProduct({PRODUCT, NAME, PRICE, ITEM}: BlockArguments): Promise<void> {
    // The item's id is sent even if the block leaves it blank, so the request has the same fields
    // every time.
    return this.#call('configure', {
      id: text(PRODUCT),
      name: text(NAME),
      description: '',
      price: number(PRICE),
      grantsItem: text(ITEM)
    });
  }
}
