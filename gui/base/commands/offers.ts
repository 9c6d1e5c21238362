import {Listeners} from '../../../common/listeners';

const listeners = new Listeners();

/** To be called when other commands apply than before, and the store does not know why. */
export function announceOffers(): void {
  listeners.tell();
}

export const onOffersChange = listeners.subscribe;
