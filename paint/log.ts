/*
 * Makes the one logger that the paint editor writes its messages to.
 */
import {createLogger} from '../common/logger';

export const paintLog = createLogger('paint');
