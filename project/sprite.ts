import type {SoundBank} from '../platform/audio';
import type {BlockContainer} from './block-container';
import type {DrawableTarget} from './drawable-target';
import type {CostumeRecord, SoundRecord} from './records';
import type {RuntimeInterface} from './runtime-interface';

/** What all instances of one sprite share. */
export declare class Sprite {
  constructor(blocks: BlockContainer | null | undefined, runtime: RuntimeInterface);
  runtime: RuntimeInterface;
  blocks: BlockContainer;
  name: string;
  get costumes(): CostumeRecord[];
  set costumes(costumes: CostumeRecord[]);
  sounds: SoundRecord[];
  /** Every live instance, the original first. */
  clones: DrawableTarget[];
  soundBank: SoundBank | null;
  addCostumeAt(costume: CostumeRecord, index: number): void;
  deleteCostumeAt(index: number): CostumeRecord | undefined;
  getCostumeIndexByName(name: string): number;
  invalidateCostumeIndexByName(): void;
  getTouchingCandidates(): number[];
  invalidateTouchingCandidates(): void;
  createClone(layerGroup?: string): DrawableTarget;
  removeClone(clone: DrawableTarget): void;
  duplicate(): Promise<Sprite>;
  dispose(): void;
}
