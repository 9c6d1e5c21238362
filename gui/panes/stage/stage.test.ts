/*
 * Checks the arithmetic behind the stage display with plain values, without rendering a component.
 * It covers the size of the stage in a given room or window, the scale of overlays, and the texts
 * and percentages of the loading screen. The progress checks build on one another: each step takes
 * the state that an earlier one returned.
 */
import {afterEach, expect, it, vi} from 'vitest';
import type {IntlShape, MessageDescriptor} from 'react-intl';
import {fillText} from '../../../ui/locales/page-text';
import type {StageDisplaySize} from '../../base/screen-sizes';
import {formatLoadSize} from '../../../common/size-text';
import {afterAssets, afterPhase, noProgress} from './loader-progress';
import {computeStageDimensions, stageScaleTransform} from './stage-dimensions';

// Otherwise the stubbed window size would leak into the tests that follow.
afterEach(() => vi.unstubAllGlobals());
const standard = {width: 480, height: 360};

// Two pixels of the room go to the border: 500 leaves 498, and 498 × 0.75 = 373.5 rounds to 374.
// With 642 the width would allow 640 by 480, but the height limit of 300 brings it down to 400 by
// 300. A room of 1 still yields one pixel, not a negative size.
it.each<[StageDisplaySize, number | undefined, number | undefined, [number, number]]>([
  ['full', undefined, undefined, [480, 360]],
  ['small', undefined, undefined, [240, 180]],
  ['constrained', undefined, undefined, [408, 306]],
  ['full', 500, undefined, [498, 374]],
  ['full', 482.4, undefined, [480, 360]],
  ['full', 642, 300, [400, 300]],
  ['small', 1, undefined, [1, 1]]
])('a %s stage in a room of %s by %s', (size, width, height, shown) => {
  const dimensions = computeStageDimensions(size, standard, false, width, height);
  expect([dimensions.width, dimensions.height]).toEqual(shown);
});

it('fills the window below the menu bar and its own header', () => {
  // stubGlobal returns vi, which is truthy, so the chain runs all three stubs.
  const innerSize = (innerWidth: number, innerHeight: number) =>
    vi.stubGlobal('window', {}) && vi.stubGlobal('innerWidth', innerWidth) && vi.stubGlobal('innerHeight', innerHeight);
  vi.stubGlobal('document', {querySelector: () => null});
  innerSize(1600, 1000);
  // The asked size 'small' has no effect in full screen. Of the 1000 pixels of height 900 remain,
  // which gives 900 × 4 / 3 = 1200 in width and a scale of 1200 / 480 = 2.5.
  expect(computeStageDimensions('small', standard, true)).toMatchObject({width: 1200, height: 900, scale: 2.5});
  innerSize(960, 1000);
  expect(computeStageDimensions('full', standard, true)).toMatchObject({width: 960, height: 720});
});

it('overlays are scaled only where the stage is', () => {
  const native = {widthDefault: 480, heightDefault: 360};
  expect(stageScaleTransform({...native, width: 480, height: 360})).toBeUndefined();
  expect(stageScaleTransform({...native, width: 240, height: 180})).toEqual({transform: 'scale(0.5,0.5)'});
});

it('the progress of a load only grows', () => {
  const intl = {
    formatMessage: ({defaultMessage}: MessageDescriptor, values?: Record<string, unknown>) =>
      fillText(String(defaultMessage), values)
  } as IntlShape;
  const unzipping = afterPhase(noProgress, {stage: 'unzipping', loaded: 1536, total: 3 * 1048576}, intl);
  expect(unzipping.detail).toBe('2 KB of 3.0 MB');
  const assets = afterAssets(unzipping, 3, 10, false, intl);
  expect([assets.value, assets.status]).toEqual([88.6, 'Loading assets (3/10) …']);
  expect(afterAssets(unzipping, 3, 10, true, intl).status).toBe('Downloading assets (3/10) …');
  // Half of the parsing phase must not pull the value back below what the assets had reached.
  expect(afterPhase(assets, {stage: 'parsing', loaded: 5, total: 10}, intl).value).toBe(88.6);
  expect(afterPhase(assets, {stage: 'assets', loaded: 5, total: 10}, intl)).toBe(assets);
  expect(afterAssets(assets, 10, 10, false, intl)).toMatchObject({value: 97, detail: ''});
  expect([1023, 1536, 5242880].map(formatLoadSize)).toEqual(['1023 B', '2 KB', '5.0 MB']);
});
