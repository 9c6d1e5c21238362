import type {Userscript} from '../../api';

/** Once; whoever switches the compiler on again keeps it. */
const run: Userscript = ({addon}) => addon.tab.traps.vm.setCompilerOptions({enabled: false});

export const resources = {'userscript.js': run};
