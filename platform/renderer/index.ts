export * from './types';
export {StageRenderer} from './stage-renderer';
