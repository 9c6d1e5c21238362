/*
 * Checks the size report against small made-up projects whose sizes can be worked out by hand, and
 * the text form of sizes. The helpers build only the parts of a VM that buildSizeReport reads, so
 * a new read there needs a new part here.
 */
import {expect, it} from 'vitest';
import type {VM} from '../../../vm/virtual-machine';
import {buildSizeReport, LIMITS} from './size-report';
import {formatSize} from '../../../common/size-text';

const asset = (assetId: string, size: number) => ({assetId, dataFormat: 'png', data: new Uint8Array(size)});

interface Given {
  name: string;
  isStage?: boolean;
  isOriginal?: boolean;
  costumes?: object[];
  variables?: object[];
  blocks?: object;
}
const target = ({name, isStage = false, isOriginal = true, costumes = [], variables = [], blocks = {}}: Given) => ({
  id: name,
  isStage,
  isOriginal,
  variables,
  getName: () => name,
  getCostumes: () => costumes,
  getSounds: () => [],
  blocks: {_blocks: blocks}
});
const report = (targets: Given[], fonts: object[] = []) =>
  buildSizeReport({
    runtime: {targets: targets.map(target), assetManager: {assets: []}, fontManager: {fonts}},
    extensionManager: {_loadedExtensions: new Map([['pen', 'x']])}
  } as unknown as VM);
const list = (length: number, item: string) => ({id: 'l', name: 'list', value: Array.from({length}, () => item)});

it('counts what is the same once, and neither clones nor shadow blocks', () => {
  const shared = {name: 'wing', asset: asset('a', 3000)};
  const bird = {name: 'Bird', costumes: [shared, {name: 'lost'}], blocks: {a: {shadow: false}, b: {shadow: true}}};
  const {contents, largest, localEstimate, categories} = report(
    [
      {name: 'Stage', isStage: true, variables: [{id: 'v', name: 'score', value: 12}]},
      bird,
      {...bird, isOriginal: false},
      {name: 'Nest', costumes: [shared]}
    ],
    [
      {family: 'Pixel', asset: asset('f', 993)},
      {family: 'Arial', system: true}
    ]
  );
  // Three costumes: two in Bird, of which one has no asset, and one in Nest. The clone of Bird
  // adds nothing.
  expect(contents).toEqual({sprites: 2, costumes: 3, sounds: 0, blocks: 1, extensions: ['pen']});
  // Nest uses the same asset, so it is listed once, under Bird, its first owner. The variable has
  // 7 characters: 5 of its name and 2 of its value 12.
  expect(largest.map(({label, size}) => [label, size])).toEqual([
    ['Bird: wing', 3000],
    ['Pixel', 993],
    ['Stage: score', 7]
  ]);
  // Of 4000, the font's 993 are 24.8 percent. The variable's 7 would be 0.2 percent but are raised
  // to the least share of 1, so the sum here is 101.
  expect([localEstimate, categories.map(({name, percent}) => [name, Math.round(percent)])]).toEqual([
    4000,
    [
      ['Costumes', 75],
      ['Fonts', 25],
      ['Variables and lists', 1]
    ]
  ]);
});

it('samples long lists, and tells what is over its limit', () => {
  const sizeOf = (value: object) => report([{name: 'S', variables: [value]}]).variableDataSize;
  // The name gives 4. Of 5000 items 1000 are measured, 3000 characters in total, and scaled by 5
  // to 15,000.
  expect([sizeOf(list(0, 'abc')), sizeOf(list(7, 'abc')), sizeOf(list(5000, 'abc'))]).toEqual([4, 25, 15_004]);
  const large = {name: 'S', costumes: [{name: 'c', asset: asset('c', LIMITS.asset + 1)}]};
  expect(report([large])).toMatchObject({overAssetLimit: true, overAssetsLimit: false, overExpandedLimit: false});
  // Nothing has a size here, and the share is 0 instead of the NaN of 0 / 0.
  expect(report([{name: 'S', variables: [{id: 'v', name: '', value: ''}]}]).categories[0].percent).toBe(0);
});

it('writes sizes', () => {
  expect([0, 1023, 1536, 2 ** 20, 2 ** 30].map(formatSize)).toEqual(['0 B', '1023 B', '1.50 KB', '1.00 MB', '1.00 GB']);
});
