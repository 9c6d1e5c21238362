/** `ArrayProjectFormat`: a whole project as one flat array, without keys. */
export * from './codes';
export * from './elements';
export * from './flags';
export * from './formatter';
export * from './reader';
export * from './writer';
