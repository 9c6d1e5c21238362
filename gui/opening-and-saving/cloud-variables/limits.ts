/** A project may have any number of cloud variables here. */
export const CLOUD_VARIABLE_LIMIT = Infinity;
/** The Scratch website's limit, of which the new-variable prompt warns. */
export const SCRATCH_CLOUD_VARIABLE_LIMIT = 10;
