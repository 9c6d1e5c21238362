/*
 * Lets the user search for a hardware device and connect to it, in two variants that share
 * useScan. ScanningStep searches as soon as it appears and lists what is found, while
 * AutoScanningStep waits for a click and then connects the first find by itself. In both, the vm
 * is asked to search and answers through events; useScan passes these to the step's handlers,
 * which set the state that the step is drawn from. The handlers must stay the same functions
 * across renders, or useScan would drop and renew its listeners.
 */
import {Bluetooth, BluetoothSearching, RefreshCw, SearchX} from 'lucide-react';
import {useEffect, useState} from 'react';
import {FormattedMessage} from 'react-intl';
import {useVm} from '../../base/reducers/app-state';
import {CancelButton} from './connection-steps';
import type {Device} from './connection-modal';
import {Radar, StepFrame} from './step-frame';
import styles from './connection-modal.module.css';

interface Peripheral {
  peripheralId: string | number;
  name?: string;
  /**
   * Signal strength in dBm. Without it the tile lights no bar.
   */
  rssi?: number;
}

interface ScanningProps {
  extensionId: string;
  device: Device;
  onConnect: (peripheralId: string | number) => void;
  /** Where the device can be updated. */
  onUpdate?: () => void;
}

/** Hears of the devices that a search finds, and of its end without any. */
function useScan(onFound: (found: Peripheral[]) => void, onTimeout: () => void, isOn = true): void {
  const vm = useVm();
  useEffect(() => {
    // Switched off, the effect adds no listeners, and those of an earlier run have already been
    // removed by its cleanup.
    if (!isOn) return undefined;
    const ends = [
      vm.listen('PERIPHERAL_LIST_UPDATE', found => onFound(Object.values(found))),
      vm.listen('PERIPHERAL_SCAN_TIMEOUT', onTimeout)
    ];
    // Each listen returned a function that ends it. Running them when the step goes or a
    // dependency changes keeps events from reaching a step that is no longer shown.
    return () => {
      for (const end of ends) end();
    };
  }, [vm, onFound, onTimeout, isOn]);
}

/**
 * Shows one of three pictures: the list once something is found, the turning radar while the
 * search runs, and the sign for nothing found after a timeout.
 */
export function ScanningStep({extensionId, device, onConnect, onUpdate}: ScanningProps) {
  const vm = useVm();
  // Both values sit in one state because a timeout and a refresh change them together.
  const [state, setState] = useState<{isScanning: boolean; found: Peripheral[]}>({isScanning: true, found: []});
  const {isScanning, found} = state;
  // Made once through the state initializer, so that useScan keeps its listeners while the step
  // renders again. They need nothing from later renders, as they work through setState alone.
  const [handlers] = useState(() => ({
    // Replaces the whole list, so a device missing from the newest update disappears. Whether the
    // search still runs is left as it was.
    found: (list: Peripheral[]) => setState(now => ({...now, found: list})),
    timeout: () => setState({isScanning: false, found: []})
  }));
  useScan(handlers.found, handlers.timeout);
  // Stands after useScan because effects run in the order they are written: the listeners are in
  // place before the search begins. Another extension id starts a new search.
  useEffect(() => vm.scanForPeripheral(extensionId), [vm, extensionId]);
  // Usable during a search too. It starts the search again and empties the list, so that devices
  // from the earlier one do not linger.
  const refresh = (): void => {
    vm.scanForPeripheral(extensionId);
    setState({isScanning: true, found: []});
  };
  return (
    <StepFrame
      dots={{counter: 0}}
      buttons={
        <>
          <button type="button" className={`button ${isScanning ? '' : 'button-primary'}`} onClick={refresh}>
            <RefreshCw size={16} />
            <FormattedMessage id="gui.connection.search" defaultMessage="Refresh" />
          </button>
          {!isScanning && onUpdate && (
            <button type="button" className="button" onClick={onUpdate}>
              <FormattedMessage id="gui.connection.scanning.updatePeripheralButton" defaultMessage="Update my Device" />
            </button>
          )}
        </>
      }
    >
      {found.length > 0 && (
        <ul className={styles.peripherals}>
          {found.map(one => (
            <PeripheralTile
              key={one.peripheralId}
              peripheral={one}
              icon={device.connectionSmallIconURL}
              onConnect={onConnect}
            />
          ))}
        </ul>
      )}
      {!found.length &&
        (isScanning ? (
          <>
            <Radar turning>
              <BluetoothSearching aria-hidden />
            </Radar>
            <b>
              <FormattedMessage
                id="gui.connection.scanning.lookingforperipherals"
                defaultMessage="Looking for devices"
              />
            </b>
          </>
        ) : (
          <>
            <Radar>
              <SearchX aria-hidden />
            </Radar>
            <b>
              <FormattedMessage id="gui.connection.scanning.noPeripheralsFound" defaultMessage="No devices found" />
            </b>
          </>
        ))}
      {(isScanning || found.length > 0) && (
        <p>
          <FormattedMessage
            id="gui.connection.scanning.instructions"
            defaultMessage="Select your device in the list above."
          />
        </p>
      )}
      {!isScanning && onUpdate && (
        <p>
          <FormattedMessage
            id="gui.connection.scanning.updatePeripheralPrompt"
            defaultMessage="If you don't see your device, you may need to update it to work with Scratch."
          />
        </p>
      )}
    </StepFrame>
  );
}

/** Signal strengths in dBm above which a bar lights up. */
const BARS = [-80, -60, -40, -20];

/**
 * The bars compare strictly: -50 exceeds -80 and -60 and lights two of four, while exactly -60
 * lights one. A missing strength counts as -Infinity, which is above no threshold.
 */
const PeripheralTile = ({
  peripheral: {peripheralId, name, rssi = -Infinity},
  icon,
  onConnect
}: {
  peripheral: Peripheral;
  icon?: string;
  onConnect: ScanningProps['onConnect'];
}) => (
  <li className={styles['peripheral-tile']}>
    {icon ? <img src={icon} alt="" draggable={false} /> : <Bluetooth size={24} aria-hidden />}
    <div>
      <small>
        <FormattedMessage id="gui.connection.peripheral-name-label" defaultMessage="Device name" />
      </small>
      <b title={name}>{name}</b>
    </div>
    <span className={styles.signal} aria-hidden>
      {BARS.map(least => (
        <i key={least} className={rssi > least ? styles['is-on'] : undefined} />
      ))}
    </span>
    <button type="button" className="button" onClick={() => onConnect(peripheralId)}>
      <FormattedMessage id="gui.connection.connect" defaultMessage="Connect" />
    </button>
  </li>
);

/** For devices that make themselves known by a press on their button: the first one that does is connected. */
export function AutoScanningStep({extensionId, device, onConnect, onUpdate}: ScanningProps) {
  const vm = useVm();
  // Goes from prescan to pressbutton by a click, and on to notfound by a timeout. Cancelling or
  // trying again leads back to prescan, from where the user has to start the search anew.
  const [phase, setPhase] = useState<'prescan' | 'pressbutton' | 'notfound'>('prescan');
  const [handlers] = useState(() => {
    // A plain variable and not state, because it must hold at once: a second update may arrive
    // before React renders again. It is not reset, so one mounted step connects at most once.
    let isConnecting = false;
    return {
      // Takes the first device of the list. An empty list leaves first undefined and is ignored,
      // so the wait goes on.
      found([first]: Peripheral[]): void {
        // Another one may be announced before this step is gone.
        if (!first || isConnecting) return;
        isConnecting = true;
        // The handlers are created in the first render and therefore call the onConnect that was
        // passed then.
        onConnect(first.peripheralId);
      },
      timeout: () => setPhase('notfound')
    };
  });
  // Listens in one phase only. After a cancel or a timeout the listeners are gone, so a device
  // that shows up late is not connected behind the user's back.
  useScan(handlers.found, handlers.timeout, phase === 'pressbutton');
  const tip = device.connectionTipIconURL;
  // All three phases are described on each render and one is picked by name below. A new phase
  // needs an entry here as well as in the state's type.
  const steps = {
    prescan: {
      picture: (
        <Radar>
          <Bluetooth aria-hidden />
        </Radar>
      ),
      text: (
        <FormattedMessage
          id="gui.connection.auto-scanning.prescan"
          defaultMessage="Have your device nearby, then begin searching."
        />
      ),
      buttons: (
        <button
          type="button"
          className="button button-primary"
          onClick={() => {
            // The new phase turns on the listeners of useScan once it has been rendered.
            setPhase('pressbutton');
            vm.scanForPeripheral(extensionId);
          }}
        >
          <FormattedMessage id="gui.connection.auto-scanning.start-search" defaultMessage="Start Searching" />
        </button>
      )
    },
    pressbutton: {
      picture: (
        <Radar turning>{tip ? <img src={tip} alt="" draggable={false} /> : <BluetoothSearching aria-hidden />}</Radar>
      ),
      text: (
        <FormattedMessage
          id="gui.connection.auto-scanning.pressbutton"
          defaultMessage="Press the button on your device."
        />
      ),
      buttons: (
        <>
          <CancelButton onClick={() => setPhase('prescan')} />
          <button type="button" className="button button-primary" disabled>
            <FormattedMessage id="gui.connection.connecting-searchbutton" defaultMessage="Searching..." />
          </button>
        </>
      )
    },
    notfound: {
      picture: (
        <Radar>
          <SearchX aria-hidden />
        </Radar>
      ),
      text: <FormattedMessage id="gui.connection.auto-scanning.noPeripheralsFound" defaultMessage="No devices found" />,
      buttons: (
        <button type="button" className="button button-primary" onClick={() => setPhase('prescan')}>
          <FormattedMessage id="gui.connection.auto-scanning.try-again" defaultMessage="Try again" />
        </button>
      )
    }
  };
  const {picture, text, buttons} = steps[phase];
  // Holds the callback itself or something falsy, and is used just as a condition. Unlike in
  // ScanningStep, the update is on offer during the search too, not only after it has ended.
  const offersUpdate = phase !== 'prescan' && onUpdate;
  return (
    <StepFrame
      dots={{counter: 0}}
      buttons={
        <>
          {buttons}
          {offersUpdate && (
            <button type="button" className="button" onClick={onUpdate}>
              <FormattedMessage
                id="gui.connection.auto-scanning.updatePeripheralButton"
                defaultMessage="Update my Device"
              />
            </button>
          )}
        </>
      }
    >
      {picture}
      <b>{text}</b>
      {offersUpdate && (
        <p>
          <FormattedMessage
            id="gui.connection.auto-scanning.updatePeripheralPrompt"
            defaultMessage="If you don't see your device, you may need to update it to work with Scratch."
          />
        </p>
      )}
    </StepFrame>
  );
}
