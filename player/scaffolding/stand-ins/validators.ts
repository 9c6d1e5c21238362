import {mendMembers} from '../../../serialization/mend-members';

const accept = (isVersion: (project: any) => boolean) => Object.assign(isVersion, {errors: null});

/**
 * The editor looks at every member of a project, for which it needs a tenth of a megabyte of rules. Players mend what
 * can be mended, and begin.
 */
const validators = {
  sb3: accept(project => {
    if (!Array.isArray(project.targets)) return false;
    mendMembers(project);
    return true;
  }),
  sb2: accept(project => 'objName' in project)
};

export const readingValidators = () => ({project: validators, sprite: validators});
