/*
 * Creates one logger named `gui`, shared by the modules that import it.
 */
import {createLogger} from '../../common/logger';

export const guiLog = createLogger('gui');
