import type {ComponentType} from 'react';
import type {VM} from '../../../vm/virtual-machine';

/** Between the green flag and the stop sign. Features enter theirs here, before the editor is shown. */
export const furtherControls: Array<ComponentType<{vm: VM}>> = [];
