export type * from './api';
export {fromWebUrl, toWebUrl} from './addresses';
export {claimInstance} from './claim-instance';
export {FileBytes} from './file-bytes';
export {findBrowser} from './find-browser';
export {inTime} from './in-time';
export {startRuntime} from './start-runtime';
export {hasDisplay, showPlainMessage} from './system';
