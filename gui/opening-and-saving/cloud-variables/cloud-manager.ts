/*
 * Keeps the cloud connection in step with the state of the editor. Props, store and the virtual
 * machine's report of cloud data are combined into one condition; an effect connects when it
 * becomes true and disconnects when it ceases. A change of host, user name or project also
 * replaces the connection.
 */
import {useCallback, useEffect, useState} from 'react';
import {CloudProvider} from '../../../player/cloud-provider';
import {useLatest} from '../../../ui/hooks/use-latest';
import {showTimedAlert} from '../../base/reducers/alerts';
import {useAppDispatch, useAppSelector, useVm} from '../../base/reducers/app-state';
import {openUsernameModal} from '../../base/reducers/modals';
import {setCloudHost, setUsernameInvalid} from '../../base/reducers/zp';
import type {EditorProps} from '../../base/editor-props';

/**
 * Connects the open project to a cloud server while everything that this takes is there: a host, a user name, the
 * permission, the user's consent and a cloud variable. Answers whether the user may make such variables.
 */
export function useCloudServer(props: EditorProps): boolean {
  const {cloudHost = '', username = '', hasCloudPermission = false, canModifyCloudData} = props;
  const vm = useVm();
  const dispatch = useAppDispatch();
  const host = useAppSelector(state => state.scratchGui.zp.cloudHost);
  const isAllowedByUser = useAppSelector(state => state.scratchGui.zp.cloud);
  const projectId = useAppSelector(state => state.scratchGui.projectState.projectId);
  const isShowingWithId = useAppSelector(state => state.scratchGui.projectState.loadingState === 'SHOWING_WITH_ID');
  const hasEnteredEditor = useAppSelector(state => state.scratchGui.mode.hasEverEnteredEditor);
  // Unless the caller decides, a project that was only played may change its data, while one
  // opened in the editor needs the right to save.
  const canModify = canModifyCloudData ?? (!hasEnteredEditor || Boolean(props.canSave));
  const canUseCloud = Boolean(host && username && hasCloudPermission && isAllowedByUser);
  const [hasCloudData, setHasCloudData] = useState(() => Boolean(vm.runtime.hasCloudData?.()));
  const isWanted = canUseCloud && canModify && isShowingWithId && hasCloudData;
  // Leaves out the cloud data, because the listener below learns of it before the state has
  // changed.
  const latest = useLatest({isWanted: canUseCloud && canModify && isShowingWithId});

  useEffect(() => {
    dispatch(setCloudHost(cloudHost));
  }, [cloudHost, dispatch]);

  // Kept stable, as a new function at each render would reconnect each time.
  const onInvalidUsername = useCallback(() => {
    dispatch(setUsernameInvalid(true));
    dispatch(openUsernameModal());
  }, [dispatch]);

  useEffect(() => {
    const update = (has: boolean): void => {
      // Shown when a cloud variable is reported and everything else for a connection is already
      // there.
      if (has && latest.current.isWanted) showTimedAlert(dispatch, 'cloudInfo');
      setHasCloudData(has);
    };
    return vm.listen('HAS_CLOUD_DATA_UPDATE', update);
  }, [vm, dispatch, latest]);

  useEffect(() => {
    if (!isWanted) return undefined;
    const connected = new CloudProvider(host, vm, username, projectId!);
    connected.onInvalidUsername = onInvalidUsername;
    vm.setCloudProvider(connected);
    // Runs before the next connection is made, so two never stay open side by side.
    return () => {
      connected.requestCloseConnection();
      vm.setCloudProvider(null);
    };
  }, [isWanted, host, vm, username, projectId, onInvalidUsername]);

  // Does not wait for cloud data: otherwise the first cloud variable could never be made.
  return canUseCloud;
}
