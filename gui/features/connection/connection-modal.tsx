/*
 * Shows the connection of one extension's device as a dialog that moves through phases. The phase
 * starts from what the VM reports, then follows two sources: callbacks given to the steps, and VM
 * events for success, failed requests and lost connections. The current phase picks the step to
 * draw. Leaving keeps a live connection and otherwise disconnects before closing.
 */
import {useCallback, useEffect, useState} from 'react';
import {useIntl} from 'react-intl';
import {WindowedModal} from '../../../ui/windows/windowed-modal';
import {connectableExtensions} from '../../base/extension-catalogue/connectable-extensions';
import {closeExtensionAlerts} from '../../base/reducers/alerts';
import {useAppDispatch, useAppSelector, useVm} from '../../base/reducers/app-state';
import {closeModal} from '../../base/reducers/modals';
import {ConnectedStep, ConnectingStep, ErrorStep, UnavailableStep} from './connection-steps';
import {AutoScanningStep, ScanningStep} from './scanning-steps';
import {canUpdateMicrobit} from './firmware-address';
import {UpdateStep} from './update-step';

/** What the extension library tells of a device. */
export type Device = NonNullable<ReturnType<typeof connectableExtensions.get>>;

type Phase = 'scanning' | 'connecting' | 'connected' | 'error' | 'unavailable' | 'updatePeripheral';

/** Guides the user to his device: finds it, connects it, and brings its firmware up to date. */
export default function ConnectionModal() {
  const extensionId = useAppSelector(state => state.scratchGui.connectionModal.extensionId);
  // The key makes React mount a new Connection for another extension. The phase is initialised
  // only on mounting and would otherwise carry over.
  return extensionId && <Connection key={extensionId} extensionId={extensionId} />;
}

function Connection({extensionId}: {extensionId: string}) {
  const vm = useVm();
  const dispatch = useAppDispatch();
  const intl = useIntl();
  const [phase, setPhase] = useState<Phase>(() =>
    vm.getPeripheralIsConnected(extensionId) ? 'connected' : 'scanning'
  );
  // An extension missing from the catalogue still gets a dialog, with its id as the name.
  const device: Device = connectableExtensions.get(extensionId) ?? {name: extensionId};
  const name = typeof device.name === 'string' ? device.name : intl.formatMessage(device.name);

  useEffect(() => {
    // A failure that names no extension counts as ours. With 'boost' open, one for 'microbit' is
    // passed over.
    const isOurs = (failure?: {extensionId?: string}): boolean => (failure?.extensionId ?? extensionId) === extensionId;
    const ends = [
      vm.listen('PERIPHERAL_CONNECTED', () => {
        // The event is not tied to an extension here, so the VM is asked whether this one is
        // connected.
        if (!vm.getPeripheralIsConnected(extensionId)) return;
        setPhase('connected');
        dispatch(closeExtensionAlerts(extensionId));
      }),
      // While no device has been chosen, it is the way to all of them that fails.
      vm.listen('PERIPHERAL_REQUEST_ERROR', failure => {
        // The updater form gets the current phase; the effect does not run again when the phase
        // changes, so a captured one would be stale. A failure while 'connecting' gives 'error',
        // one while 'scanning' gives 'unavailable'.
        if (isOurs(failure)) setPhase(now => (now === 'scanning' || now === 'unavailable' ? 'unavailable' : 'error'));
      }),
      vm.listen('PERIPHERAL_CONNECTION_LOST_ERROR', failure => {
        if (isOurs(failure)) setPhase('error');
      })
    ];
    return () => {
      for (const end of ends) end();
    };
  }, [vm, dispatch, extensionId]);

  const close = (): void => void dispatch(closeModal('connectionModal'));
  const disconnect = (): void => {
    // The dialog closes even when disconnecting throws; the error still goes on.
    try {
      vm.disconnectPeripheral(extensionId);
    } finally {
      close();
    }
  };
  const leave = (): void => (vm.getPeripheralIsConnected(extensionId) ? close() : disconnect());
  const scan = (): void => setPhase('scanning');
  const connect = useCallback(
    (peripheralId: string | number): void => {
      vm.connectPeripheral(extensionId, peripheralId as string);
      setPhase('connecting');
    },
    [vm, extensionId]
  );
  const {helpLink} = device;
  // Undefined without a link, by which the failure steps know to leave out their help button.
  const help = helpLink ? () => void window.open(helpLink, '_blank', 'noopener') : undefined;
  const update = extensionId === 'microbit' && canUpdateMicrobit() ? () => setPhase('updatePeripheral') : undefined;

  // Functions, so that only the current phase's element is created. The Record type demands an
  // entry for each phase.
  const steps: Record<Phase, () => React.ReactNode> = {
    scanning: () => {
      const Step = device.useAutoScan ? AutoScanningStep : ScanningStep;
      return <Step extensionId={extensionId} device={device} onConnect={connect} onUpdate={update} />;
    },
    connecting: () => <ConnectingStep device={device} onCancel={disconnect} />,
    connected: () => <ConnectedStep device={device} onDisconnect={disconnect} onClose={leave} />,
    error: () => <ErrorStep device={device} onRetry={scan} onHelp={help} />,
    unavailable: () => <UnavailableStep onRetry={scan} onHelp={help} />,
    updatePeripheral: () => <UpdateStep device={device} name={name} onBack={scan} />
  };
  return (
    <WindowedModal
      id="connectionModal"
      contentLabel={name}
      width={500}
      height={400}
      centered
      showHeader
      headerImage={device.connectionSmallIconURL}
      onHelp={help}
      onRequestClose={leave}
    >
      {steps[phase]()}
    </WindowedModal>
  );
}
