/*
 * Times `_step` on two generated projects, one full of moving clones and one whose scripts have
 * nothing to do. `create` builds the project on a real renderer, the flag is clicked, and some
 * steps run unmeasured before `measure` averages the ones that count.
 */
import {StageRenderer} from '../../platform/renderer';
import {b, createSmallProject, type SmallTarget} from './small-project';
import {Runtime} from './runtime';

const costume =
  '<svg xmlns="http://www.w3.org/2000/svg" width="40" height="30"><ellipse cx="20" cy="15" rx="20" ry="15" fill="#c40"/></svg>';

async function create(targets: SmallTarget[], runtime = new Runtime()): Promise<Runtime> {
  const renderer = new StageRenderer(document.createElement('canvas'), -240, 240, -180, 180);
  runtime.attachRenderer(renderer);
  createSmallProject(targets, runtime);
  // Each target, the stage included, gets a skin of its own. The costume list is replaced
  // directly, so the drawable has to be updated afterwards, once the skin is ready.
  for (const target of runtime.targets) {
    // The middle of the 40 by 30 ellipse, so sprites turn about their centre.
    const skinId = renderer.createSVGSkin(costume, [20, 15]);
    await renderer.whenSkinReady(skinId);
    target.sprite.costumes = [{name: 'c', assetId: 'c', dataFormat: 'svg', md5: 'c.svg', skinId}];
    target.updateAllDrawableProperties();
  }
  return runtime;
}

/** Over many steps: pages see the time in coarse ticks. */
function measure(runtime: Runtime, count: number): number {
  const start = performance.now();
  for (let i = 0; i < count; i++) runtime._step();
  return (performance.now() - start) / count;
}

/** 300 clones that move, turn, bounce and test whether they touch the player. */
export async function startBusyClones(on?: Runtime): Promise<Runtime> {
  // Since 37 and 360 share no factor, the turn before each cloning gives all 300 clones different
  // headings.
  const runtime = await create(
    [
      {name: 'Player'},
      {
        name: 'Bee',
        variables: {hits: 0},
        scripts: [
          [
            b('event_whenflagclicked'),
            b('control_repeat', {
              TIMES: 300,
              SUBSTACK: [b('motion_turnright', {DEGREES: 37}), b('control_create_clone_of', {CLONE_OPTION: '_myself_'})]
            })
          ],
          [
            b('control_start_as_clone'),
            b('control_forever', {
              SUBSTACK: [
                b('motion_movesteps', {STEPS: 4}),
                b('motion_turnright', {DEGREES: 3}),
                b('motion_ifonedgebounce'),
                b('control_if', {
                  CONDITION: b('sensing_touchingobject', {TOUCHINGOBJECTMENU: 'Player'}),
                  SUBSTACK: [b('data_changevariableby', {VALUE: 1}, {VARIABLE: ['hits', 'hits']})]
                })
              ]
            })
          ]
        ]
      }
    ],
    on
  );
  runtime.greenFlag();
  // Stage, Player, Bee and 300 clones make 303. A runtime passed in must allow that many clones,
  // or this loop doesn't end.
  while (runtime.targets.length < 303) runtime._step();
  // The result is dropped: these steps only let the project settle before anyone measures.
  measure(runtime, 60);
  return runtime;
}

/** Milliseconds a step. */
export const busyClones = async (): Promise<number> => measure(await startBusyClones(), 200);

/** Milliseconds a step of 200 sprites whose scripts wait to be started. */
export async function idleSprites(): Promise<number> {
  const names = Array.from({length: 200}, (_, i) => `Sprite${i}`);
  const runtime = await create(
    names.map(name => ({
      name,
      scripts: [
        [b('event_whenflagclicked'), b('motion_movesteps', {STEPS: 1})],
        [b('event_whenkeypressed', {}, {KEY_OPTION: 'space'}), b('looks_nextcostume')]
      ]
    }))
  );
  runtime.greenFlag();
  // The flag scripts move once and end during these steps, so the 2000 measured ones find only
  // scripts that wait for a key.
  measure(runtime, 500);
  return measure(runtime, 2000);
}
