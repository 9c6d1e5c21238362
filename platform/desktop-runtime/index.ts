export type * from './api';
export {fromWebUrl, toWebUrl} from './addresses';
export {claimInstance} from './claim-instance';
export {findBrowser} from './find-browser';
export {startRuntime} from './start-runtime';
export {hasDisplay, showPlainMessage} from './system';
