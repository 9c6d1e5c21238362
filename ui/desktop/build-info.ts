const env = import.meta.env ?? {};

export const buildInfo = {commit: env.VITE_COMMIT ?? '0000000'};

/** Saving to and publishing on the maker's platform. */
export const VN_COMMUNITY = env.VN_COMMUNITY === 'true';
