/*
 * Plays bridge program and device for the built-in hardware extensions and checks both the bytes
 * they write and what their blocks report. connect builds an extension on a fake socket and
 * runtime, then goes through scan, open and connect as the runtime would. From there a test feeds
 * device bytes in with tell, calls block methods directly and collects the written bytes with
 * sent. Time is faked, so nothing the socket answers arrives until a test advances the clock.
 */
import {afterEach, beforeEach, expect, it, vi} from 'vitest';
import {base64ToUint8Array, uint8ArrayToBase64} from '../../../common/base64';
import {EventEmitter} from '../../../common/event-emitter';
import {builtinExtensionLoaders} from '../builtin-table';

beforeEach(() => {
  // Lets tests pass seconds of silence or motor running at once, and fixes the order in which
  // replies come.
  vi.useFakeTimers();
});
afterEach(() => {
  vi.useRealTimers();
});

/** An extension whose bridge program and device are played by the test. `answer` gets what the device is written. */
async function connect(id: string, answer: (bytes: number[], tell: (bytes: number[]) => void) => void = () => {}) {
  // Filled by the session through the setters of the socket, so open and message can be called
  // only after the scan.
  const handlers: Record<string, (data?: any) => void> = {};
  const written: number[][] = [];
  const events: string[] = [];
  let isOpen = false;
  const deliver = (message: object): void => handlers.message({jsonrpc: '2.0', ...message});
  const encode = (bytes: number[]): string => uint8ArrayToBase64(Uint8Array.from(bytes));
  // The EV3 gets its bytes in another kind of message than the other devices, whose values come as
  // changes of a characteristic.
  const tell = (bytes: number[]): void =>
    deliver(
      id === 'ev3'
        ? {method: 'didReceiveMessage', params: {message: encode(bytes), encoding: 'base64'}}
        : {method: 'characteristicDidChange', params: {message: encode(bytes)}}
    );
  const socket = {
    setOnOpen: (f: any) => {
      handlers.open = f;
    },
    setOnClose: (f: any) => {
      handlers.close = f;
    },
    setOnError: () => {},
    setHandleMessage: (f: any) => {
      handlers.message = f;
    },
    open: () => {
      isOpen = true;
    },
    isOpen: () => isOpen,
    close: () => {
      isOpen = false;
      handlers.close();
    },
    sendMessage({id: request, method, params}: any) {
      // Answers only after sendMessage has returned, as a real socket would.
      setTimeout(() => {
        // Each request is confirmed, otherwise an awaited write would never end.
        deliver({id: request, result: null});
        if (method !== 'write' && method !== 'send') return;
        const bytes = [...base64ToUint8Array(params.message)];
        written.push(bytes);
        // Called after the bytes are noted, so a reply can set off further writes without mixing
        // up their order.
        answer(bytes, tell);
      });
    }
  };
  let peripheral: any;
  const runtime: any = Object.assign(new EventEmitter(), {
    getScratchLinkSocket: () => socket,
    registerPeripheralExtension: (_: string, device: any) => {
      peripheral = device;
    }
  });
  runtime.on('PERIPHERAL_CONNECTION_LOST_ERROR', () => events.push('lost'));
  // The constructor registers the device with the runtime, which sets peripheral for the next
  // line.
  const extension: any = new (builtinExtensionLoaders[id]())(runtime);
  peripheral.scan();
  handlers.open();
  peripheral.connect(1);
  // Enough for the replies to the connection requests and for the first writes that follow them.
  await vi.advanceTimersByTimeAsync(10);
  expect(peripheral.isConnected()).toBe(true);
  /** What the device was written since the last time. */
  const sent = async (): Promise<number[][]> => {
    await vi.advanceTimersByTimeAsync(1);
    // Empties the list, so each message is seen by one check only.
    return written.splice(0);
  };
  return {extension, tell, sent, events, runtime, peripheral};
}

it('micro:bit: buttons, tilt, gestures, pins and lights', async () => {
  const {extension, tell, sent, events, peripheral} = await connect('microbit');
  // The first two pairs are signed numbers, high byte first, in tenths of a degree: 0xff38 is -200
  // and 0x00c8 is 200, hence the 20 degrees below.
  tell([0xff, 0x38, 0x00, 0xc8, 0, 1, 0, 0, 1, 0b100]);
  expect([
    extension.isButtonPressed({BTN: 'A'}),
    extension.isButtonPressed({BTN: 'B'}),
    extension.isButtonPressed({BTN: 'any'})
  ]).toEqual([false, true, true]);
  expect(['front', 'back', 'left', 'right'].map(DIRECTION => extension.getTiltAngle({DIRECTION}))).toEqual([
    -20, 20, 20, -20
  ]);
  expect([extension.isTilted({DIRECTION: 'any'}), extension.isTilted({DIRECTION: 'front'})]).toEqual([true, false]);
  expect([
    extension.whenGesture({GESTURE: 'moved'}),
    extension.whenGesture({GESTURE: 'shaken'}),
    extension.whenPinConnected({PIN: '2'})
  ]).toEqual([true, false, true]);
  // Five rows of five lights, the leftmost being the lowest bit: the last row, 00011, gives 8 + 16
  // = 24.
  void extension.displaySymbol({MATRIX: '1000001000001000001000011'});
  expect(await sent()).toEqual([[0x82, 1, 2, 4, 8, 24]]);
  void extension.displayText({TEXT: 'Hi'});
  expect(await sent()).toEqual([[0x81, 72, 105]]);
  // The device stays silent all this time, which counts as a lost connection and also resets the
  // buttons.
  await vi.advanceTimersByTimeAsync(4500);
  expect([events, peripheral.isConnected(), extension.isButtonPressed({BTN: 'B'})]).toEqual([['lost'], false, false]);
});

it('WeDo 2.0: motors, light, distance and tilt', async () => {
  const {extension, tell, sent, runtime} = await connect('wedo2');
  // Drops what was written while connecting.
  await sent();
  tell([1, 1, 0, 1, 0, 0, 0, 0, 0, 0, 0, 0]);
  extension.setMotorDirection({MOTOR_ID: 'motor', MOTOR_DIRECTION: 'that way'});
  // Only one motor is attached, so the command for motor B writes nothing. The other direction
  // makes the power -50, which is 206 as a byte.
  extension.startMotorPower({MOTOR_ID: 'motor A', POWER: 50});
  extension.startMotorPower({MOTOR_ID: 'motor B', POWER: 50});
  expect(await sent()).toEqual([[1, 1, 1, 256 - 50]]);
  const running = extension.motorOnFor({MOTOR_ID: 'all motors', DURATION: 1});
  await vi.advanceTimersByTimeAsync(1000);
  await running;
  expect(await sent()).toEqual([
    [1, 1, 1, 206],
    [1, 1, 1, 0]
  ]);
  // Attaches a distance sensor to the second port; its reading of 4 is reported as 40.
  tell([2, 1, 0, 35, 0, 0, 0, 0, 0, 0, 0, 0]);
  tell([1, 2, 4]);
  expect([
    extension.getDistance(),
    extension.whenDistance({OP: '<', REFERENCE: 50}),
    extension.whenDistance({OP: '&gt;', REFERENCE: 50})
  ]).toEqual([40, true, false]);
  // The port is emptied first, then a tilt sensor takes the place of the distance sensor. 246 is
  // -10 as a signed byte, and up is the opposite of that, 10.
  tell([2, 0]);
  tell([2, 1, 0, 34, 0, 0, 0, 0, 0, 0, 0, 0]);
  tell([1, 2, 20, 246]);
  expect([extension.getTiltAngle({TILT_DIRECTION: 'right'}), extension.getTiltAngle({TILT_DIRECTION: 'up'})]).toEqual([
    20, 10
  ]);
  await sent();
  extension.setLightHue({HUE: 0});
  // Only the second message carries the colour: hue 0 is full red.
  expect((await sent())[1]).toEqual([6, 4, 3, 255, 0, 0]);
  runtime.emit('PROJECT_STOP_ALL');
  expect(await sent()).toEqual([[1, 1, 1, 0]]);
});

it('BOOST: motors that turn so far, colours and tilt', async () => {
  const {extension, tell, sent} = await connect('boost');
  // An inside motor on port 0, which must be answered with the request for its position.
  tell([15, 0, 4, 0, 1, 0x27, 0, 0, 0, 0, 0, 0, 0, 0, 0]);
  expect(await sent()).toEqual([[10, 0, 0x41, 0, 2, 1, 0, 0, 0, 1]]);
  extension.setMotorPower({MOTOR_ID: 'ABCD', POWER: 40});
  const turned = vi.fn();
  extension.motorOnForRotation({MOTOR_ID: 'AB', ROTATION: -2}).then(turned);
  // Two turns are 720 degrees, 0x2d0, with the low byte first; turning backwards shows only in the
  // speed, -40.
  expect(await sent()).toEqual([[14, 0, 0x81, 0, 0x11, 0x0b, 0xd0, 2, 0, 0, 256 - 40, 100, 127, 3]]);
  expect(turned).not.toHaveBeenCalled();
  // 0x0a contains the bit 0x08, which tells that the port is done.
  tell([5, 0, 0x82, 0, 0x0a]);
  // Lets the promise callbacks run without coming near the time limit of 7 seconds, so it is the
  // feedback that ended the wait.
  await vi.advanceTimersByTimeAsync(0);
  expect(turned).toHaveBeenCalled();
  // Four bytes, low byte first, make -90 degrees, which is reported as 270.
  tell([8, 0, 0x45, 0, 256 - 90, 255, 255, 255]);
  tell([15, 0, 4, 1, 1, 0x25, 0, 0, 0, 0, 0, 0, 0, 0, 0]);
  tell([5, 0, 0x45, 1, 9]);
  expect([
    extension.getMotorPosition({MOTOR_REPORTER_ID: 'A'}),
    extension.seeingColor({COLOR: 'red'}),
    extension.seeingColor({COLOR: 'blue'}),
    extension.whenColor({COLOR: 'any'})
  ]).toEqual([270, true, false, true]);
});

it('EV3: motors, a tone and sensors', async () => {
  const answer = new Uint8Array(45);
  const view = new DataView(answer.buffer);
  // The length, 43, leaves out its own two bytes of the 45.
  answer.set([43, 0, 1, 0, 2]);
  answer.set([16, 0, 30, 0], 5);
  view.setFloat32(13, 1, true);
  view.setFloat32(17, 42.4, true);
  // 725 degrees for the second motor are two full turns and 5, the position expected below.
  view.setInt32(33, 725, true);
  const {extension, sent} = await connect('ev3', (bytes, tell) => {
    // Commands with 0x80 in this place, like the two checked below, want no reply.
    if (bytes[4] === 0) tell([...answer]);
  });
  await vi.advanceTimersByTimeAsync(200);
  expect([
    extension.buttonPressed({PORT: '0'}),
    extension.buttonPressed({PORT: '1'}),
    extension.getDistance(),
    extension.getBrightness(),
    extension.getMotorPosition({PORT: 'B'})
  ]).toEqual([true, false, 42, 0, 5]);
  await sent();
  extension.motorSetPower({PORT: '1', POWER: 30});
  void extension.motorTurnCounterClockwise({PORT: '1', TIME: 2});
  void extension.beep({NOTE: 69, TIME: 0.5});
  const [turn, beep] = await sent();
  // The first four bytes are skipped. Counterclockwise makes the power -30, and 2 seconds are 2000
  // milliseconds, 0x7d0, sent as 0xd0, 7.
  expect(turn.slice(4)).toEqual([
    0x80,
    0,
    0,
    0xaf,
    0,
    2,
    0x81,
    256 - 30,
    0x83,
    0,
    0,
    0,
    0,
    0x83,
    0xd0,
    7,
    0,
    0,
    0x83,
    0,
    0,
    0,
    0,
    1
  ]);
  // Note 69 is 440 Hz, 0x1b8, and half a second is 500 milliseconds, 0x1f4, both low byte first.
  expect(beep.slice(4)).toEqual([0x80, 0, 0, 0x94, 1, 2, 0x82, 0xb8, 1, 0x82, 0xf4, 1]);
});

it('Go Direct: force, acceleration and spin', async () => {
  const commands: number[][] = [];
  let received: number[] = [];
  const {extension, tell} = await connect('gdxfor', (bytes, say) => {
    received.push(...bytes);
    // A command may come in several writes, so they are gathered until the length in its second
    // byte is reached.
    if (received.length < received[1]) return;
    const [, , counter, checksum, name] = received;
    // The checksum is the sum of all other bytes, cut to eight bits. It is subtracted once to take
    // it out of the total and once to compare.
    if ((received.reduce((sum, byte) => sum + byte, 0) - checksum - checksum) & 0xff) throw new Error('wrong sum');
    commands.push(received);
    received = [];
    const reply = [0x98, 40, 0, 0, name, counter, ...Array(34).fill(0)];
    // Sent in two halves of 20 bytes, so the extension has to put a reply together before it can
    // go on.
    say(reply.slice(0, 20));
    say(reply.slice(20));
  });
  await vi.advanceTimersByTimeAsync(100);
  expect(commands.map(command => command[4])).toEqual([0x1a, 0x1b, 0x18]);
  expect(commands[2].slice(7, 11)).toEqual([0b11111110, 0, 0, 0]);
  // One value for each of the seven bits set in the mask, from the lowest up: force, three
  // accelerations and three spins.
  const values = [-7, 0, 9.81 / Math.SQRT2, 9.81 / Math.SQRT2, 0, 0, Math.PI];
  const measurement = new Uint8Array(9 + 4 * values.length);
  measurement.set([0x20, measurement.length, 0, 0, 6, 0b11111110, 0, 1, 0]);
  values.forEach((value, i) => new DataView(measurement.buffer).setFloat32(9 + 4 * i, value, true));
  tell([...measurement]);
  // Equal pulls along y and z mean a tilt of 45 degrees, pi radians a second are 180 degrees, and
  // the force changes its sign so that pushing counts as positive.
  expect([
    extension.getForce(),
    extension.whenForcePushedOrPulled({PUSH_PULL: 'pushed'}),
    extension.getTilt({TILT: 'front'}),
    extension.isTilted({TILT: 'left'}),
    extension.getSpinSpeed({DIRECTION: 'z'}),
    extension.isFreeFalling(),
    extension.getAcceleration({DIRECTION: 'y'})
  ]).toEqual([7, true, 45, false, 180, false, 6.94]);
});
