/** The names of cloud variables begin with it. */
export const CLOUD_SIGN = '☁ ';
