import type {Applier} from '../sessions/session';

/** For tests of a session alone: takes every edit, and has no project. */
export const idleApplier: Applier = {
  validate: () => undefined,
  findFreeName: () => '',
  isStage: () => false,
  firstWaiting: null,
  tellOwnEdits() {},
  addOwn() {},
  run: async work => work(),
  joinPictures: (_, next) => next,
  apply: () => Promise.resolve()
};
