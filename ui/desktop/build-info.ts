/**
 * Holds the build's commit, or seven zeros where `VITE_COMMIT` is not set.
 */
const env = import.meta.env ?? {};

export const buildInfo = {commit: env.VITE_COMMIT ?? '0000000'};
