/*
 * Creates a virtual machine on import and keeps it as the state until `SET_VM` replaces it.
 */
import {createPageVm} from '../page-vm';
import type {VM} from '../../../vm/virtual-machine';
import {reducerTable} from './reducer-table';

export const initialState = createPageVm();
const SET_VM = 'scratch-gui/vm/SET_VM';

export default reducerTable<VM>(initialState, {[SET_VM]: (state, {vm}) => vm});
