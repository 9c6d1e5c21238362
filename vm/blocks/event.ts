/*
 * Starts scripts on key presses and broadcasts, and works out the conditions of the hats that
 * watch for a touch or a threshold. Key presses arrive as a runtime event, broadcasts as blocks.
 * Both kinds of broadcast share one function that finds the message and starts its receivers; they
 * differ in what becomes of the started threads.
 */
import {Cast} from '../../common/cast';
import type {BlockUtility} from '../engine/block-utility';
import type {Runtime} from '../engine/runtime';
import type {Thread} from '../engine/thread';
import type {BlockArguments, BlockFunction, BlockPackage, HatInfo} from './block-package';
import {startAndWait} from './started-scripts';

/**
 * One object shared by several hats, so a change to it would reach all of them.
 */
const restarts: HatInfo = {restartExistingThreads: true};

export class EventBlocks implements BlockPackage {
  constructor(private readonly runtime: Runtime) {
    runtime.on('KEY_PRESSED', (key: string) => {
      // Scripts waiting for this key and those waiting for any key are started separately, since a
      // hat is matched by its field value.
      runtime.startHats('event_whenkeypressed', {KEY_OPTION: key});
      runtime.startHats('event_whenkeypressed', {KEY_OPTION: 'any'});
    });
  }

  getPrimitives(): Record<string, BlockFunction> {
    return {
      event_whentouchingobject: this.touchingObject,
      event_whengreaterthan: this.greaterThan,
      event_broadcast: this.broadcast,
      event_broadcastandwait: this.broadcastAndWait
    };
  }

  /**
   * The two edge-activated hats also have a primitive above, which answers whether their condition
   * holds now.
   */
  getHats(): Record<string, HatInfo> {
    return {
      event_whenflagclicked: restarts,
      event_whenkeypressed: {restartExistingThreads: false},
      event_whenthisspriteclicked: restarts,
      event_whenstageclicked: restarts,
      event_whentouchingobject: {restartExistingThreads: false, edgeActivated: true},
      event_whenbackdropswitchesto: restarts,
      event_whengreaterthan: {restartExistingThreads: false, edgeActivated: true},
      event_whenbroadcastreceived: restarts
    };
  }

  touchingObject(args: BlockArguments, util: BlockUtility): boolean {
    return util.target.isTouchingObject(args.TOUCHINGOBJECTMENU);
  }

  greaterThan(args: BlockArguments, util: BlockUtility): boolean {
    const value = Cast.toNumber(args.VALUE);
    switch (Cast.toString(args.WHENGREATERTHANMENU).toLowerCase()) {
      case 'timer':
        return util.ioQuery('clock', 'projectTimer') > value;
      case 'loudness':
        // Loudness comes from another package's primitive, which must be registered by the time
        // this runs. Equal values don't count as greater.
        return this.runtime.getOpcodeFunction('sensing_loudness')!({}, util) > value;
      default:
        return false;
    }
  }

  broadcast(args: BlockArguments, util: BlockUtility): void {
    startReceivers(args, util);
  }

  broadcastAndWait(args: BlockArguments, util: BlockUtility): void {
    // The starting is passed as a function, so `startAndWait` decides when it happens and receives
    // the threads to wait for.
    startAndWait(util, () => startReceivers(args, util));
  }
}

function startReceivers({BROADCAST_OPTION: {id, name}}: BlockArguments, util: BlockUtility): Thread[] {
  // A name without an id was computed by a reporter. With an id it may be older than the message's last renaming.
  const message = id ? (util.target.lookupBroadcastMsg(id, name)?.name ?? '') : name;
  return util.startHats('event_whenbroadcastreceived', {BROADCAST_OPTION: message});
}
