/*
 * Pairs the virtual machine with the store; the pair stays the same object until one of them
 * changes.
 */
import {useMemo} from 'react';
import {useStore} from 'react-redux';
import {useVm, type AppState} from '../reducers/app-state';
import type {Editor} from './command';

export function useEditor(): Editor {
  const vm = useVm();
  const store = useStore<AppState>();
  return useMemo(() => ({vm, store}), [vm, store]);
}
