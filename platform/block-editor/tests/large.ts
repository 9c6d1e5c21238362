/*
 * Fills a workspace with generated scripts and times what a user would wait for: the first frame,
 * a press, the frames of a drag and a change of shape. The scripts have to be opened before
 * anything is dragged or reshaped, because these work on the workspace that is then in place.
 */
import {library, open, settle, workspace} from './page';

/** Scripts of 20 blocks each, shadows included, spread over a wide workspace. */
function manyScripts(count: number): {blocks: Record<string, any>; scripts: string[]} {
  // A script has ten command blocks, each with a number shadow, which makes the 20. Script 41 of a
  // run (i = 41) stands in column 1 of row 1, at x 400 and y 700. Its first block "41-0" has no
  // parent and its last, "41-9", no next one.
  const blocks: Record<string, any> = {};
  const scripts = Array.from({length: count}, (_, i) => {
    for (let j = 0; j < 10; j++) {
      const id = `${i}-${j}`;
      blocks[id] = {
        id,
        opcode: 'motion_movesteps',
        fields: {},
        shadow: false,
        topLevel: !j,
        x: (i % 40) * 400,
        y: Math.floor(i / 40) * 700,
        parent: j ? `${i}-${j - 1}` : null,
        next: j < 9 ? `${i}-${j + 1}` : null,
        inputs: {STEPS: {name: 'STEPS', block: `${id}s`, shadow: `${id}s`}}
      };
      blocks[`${id}s`] = {
        id: `${id}s`,
        opcode: 'math_number',
        fields: {NUM: {name: 'NUM', value: '10'}},
        shadow: true,
        topLevel: false,
        parent: id,
        next: null,
        inputs: {}
      };
    }
    return `${i}-0`;
  });
  return {blocks, scripts};
}

/**
 * A frame callback runs before the page is painted. The timer set inside it comes after that, so
 * the time taken includes the drawing work of the frame.
 */
const frameDone = (): Promise<void> =>
  new Promise(resolve => {
    requestAnimationFrame(() => {
      setTimeout(resolve);
    });
  });

/** Opens scripts of 20 blocks. Gives the milliseconds until the first frame, and until everything is drawn. */
export async function openLarge(scripts = 1000): Promise<{first: number; all: number}> {
  await open();
  const records = manyScripts(scripts);
  const start = performance.now();
  // The loader takes a plain callback, so the promise's resolve function is handed out through
  // this variable.
  let finish = (): void => {};
  const done = new Promise<void>(resolve => {
    finish = resolve;
  });
  library.Xml.clearWorkspaceAndLoadFromXmlDeferred(
    library.Xml.textToDom('<xml/>'),
    workspace,
    {onDone: finish},
    records
  );
  // The first frame is awaited while loading may still go on, and only then the end of it. The
  // order matters: waiting for the end first would make both numbers the same.
  await frameDone();
  const first = performance.now() - start;
  await done;
  await settle();
  return {first, all: performance.now() - start};
}

/**
 * Events are sent from inside the page, so no travel between the test process and the browser gets
 * into the times.
 */
const send = (type: string, x: number, y: number, target: EventTarget = document): void => {
  target.dispatchEvent(
    new PointerEvent(type, {
      clientX: x,
      clientY: y,
      pointerId: 1,
      pointerType: 'mouse',
      buttons: 1,
      isPrimary: true,
      bubbles: true,
      cancelable: true
    })
  );
};

/**
 * Presses and drags the first script. Gives the milliseconds of the press and the typical length of a frame of the
 * drag.
 */
export async function dragOne(): Promise<{press: number; frame: number}> {
  const path = workspace.getBlockById('0-0')!.pathObject.svgPath;
  const {x, y} = path.getBoundingClientRect();
  const start = performance.now();
  // The press goes to the block's own path, so that it bubbles up from there. The moves and the
  // release go to the document.
  send('pointerdown', x + 5, y + 10, path);
  await frameDone();
  const press = performance.now() - start;
  send('pointermove', x + 20, y + 10);
  const frames: number[] = [];
  for (let i = 0; i < 60; i++) {
    const before = performance.now();
    send('pointermove', x + 30 + i * 5, y + 20 + i * 4);
    await new Promise(resolve => {
      requestAnimationFrame(resolve);
    });
    // Each of the 60 frames is timed from just before the move is sent to the next frame callback.
    frames.push(performance.now() - before);
  }
  send('pointerup', x + 330, y + 260);
  await settle();
  // Element 30 of the 60 sorted lengths is the upper of the two middle ones, so a few slow frames
  // do not decide the result.
  return {press, frame: frames.toSorted((a, b) => a - b)[30]};
}

/** The milliseconds until blocks are seen in other sizes. */
export async function reshape(padding: number): Promise<number> {
  const start = performance.now();
  // The same number serves as padding and as text size, so 1.5 enlarges both.
  library.changeShape(workspace, {padding, text: padding});
  await frameDone();
  return performance.now() - start;
}
