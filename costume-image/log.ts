/*
 * Gives the code of this folder one logger to share.
 */
import {createLogger} from '../common/logger';

export const log = createLogger('scratch-svg-render');
