import {createNameGiver, unusedName} from '../common/names';
import type {SoundBank} from '../platform/audio';
import {BlockContainer} from './block-container';
import {DrawableTarget} from './drawable-target';
import {assignFreshBlockIds} from './fresh-block-ids';
import {SPRITE_LAYER, type BlockRecord, type CostumeRecord, type SoundRecord} from './records';
import type {RuntimeInterface} from './runtime-interface';

/** What all instances of one sprite share. The stage has one too. */
export class Sprite {
  blocks: BlockContainer;
  name = '';
  sounds: SoundRecord[] = [];
  /** Every live instance, the original first. */
  clones: DrawableTarget[] = [];
  soundBank: SoundBank | null;
  /** What scripts that run since before a renaming still call these. Forgotten when the project starts or stops. */
  readonly formerCostumes = new Map<string, CostumeRecord>();
  readonly formerSounds = new Map<string, SoundRecord>();
  #costumes: CostumeRecord[] = [];
  #costumeIndex: Map<string, number> | null = null;
  #touchingCandidates: number[] | null = null;

  constructor(
    blocks: BlockContainer | null | undefined,
    public runtime: RuntimeInterface
  ) {
    this.blocks = blocks ?? new BlockContainer(runtime);
    this.soundBank = runtime.audioEngine?.createBank() ?? null;
  }

  get costumes(): CostumeRecord[] {
    return this.#costumes;
  }

  set costumes(costumes: readonly CostumeRecord[]) {
    const giveName = createNameGiver([]);
    for (const costume of costumes) costume.name = giveName(costume.name || '');
    this.#costumes = [...costumes];
    this.invalidateCostumeIndexByName();
  }

  /** Costume names are unique within a sprite; a taken one gets a number. */
  addCostumeAt(costume: CostumeRecord, index: number): void {
    costume.name = unusedName(
      costume.name || '',
      this.#costumes.map(other => other.name)
    );
    this.#costumes.splice(index, 0, costume);
    this.invalidateCostumeIndexByName();
  }

  deleteCostumeAt(index: number): CostumeRecord | undefined {
    this.invalidateCostumeIndexByName();
    return this.#costumes.splice(index, 1)[0];
  }

  getCostumeIndexByName(name: string): number {
    if (!this.#costumeIndex) {
      this.#costumeIndex = new Map();
      for (let i = this.#costumes.length - 1; i >= 0; i--) this.#costumeIndex.set(this.#costumes[i].name, i);
    }
    return this.#costumeIndex.get(name) ?? this.#costumes.indexOf(this.formerCostumes.get(name)!);
  }

  invalidateCostumeIndexByName(): void {
    this.#costumeIndex = null;
  }

  /** The drawables that others can touch: all but those being dragged. */
  getTouchingCandidates(): number[] {
    return (this.#touchingCandidates ??= this.clones
      .filter(clone => !clone.dragging && clone.drawableID !== null)
      .map(clone => clone.drawableID!));
  }

  invalidateTouchingCandidates(): void {
    this.#touchingCandidates = null;
  }

  /** Makes the sprite's original, or else a clone, whose drawable the caller makes. */
  createClone(layerGroup?: string): DrawableTarget {
    const target = new DrawableTarget(this, this.runtime);
    target.isOriginal = this.clones.length === 0;
    this.clones.push(target);
    this.invalidateTouchingCandidates();
    target.initAudio();
    if (target.isOriginal) {
      target.initDrawable(typeof layerGroup === 'string' ? layerGroup : SPRITE_LAYER);
      this.runtime.fireTargetWasCreated(target);
    } else {
      this.runtime.fireTargetWasCreated(target, this.clones[0]);
    }
    return target;
  }

  removeClone(clone: DrawableTarget): void {
    this.runtime.fireTargetWasRemoved(clone);
    const at = this.clones.indexOf(clone);
    if (at < 0) return;
    this.clones.splice(at, 1);
    this.invalidateTouchingCandidates();
  }

  /** A sprite of its own with the same blocks, costumes and sounds, under a free name. */
  async duplicate(): Promise<Sprite> {
    const {runtime} = this;
    const copy = new Sprite(null, runtime);
    const blocks: BlockRecord[] = structuredClone(Object.values(this.blocks._blocks));
    assignFreshBlockIds(blocks);
    copy.blocks.createBlocks(blocks);
    copy.name = unusedName(
      this.name,
      runtime.targets.map(target => target.sprite.name)
    );
    const {loadCostumeFromAsset, loadSoundFromAsset} = runtime.assetLoaders;
    const [costumes, sounds] = await Promise.all([
      Promise.all(this.#costumes.map(costume => loadCostumeFromAsset({...costume}, runtime))),
      Promise.all(this.sounds.map(sound => loadSoundFromAsset({...sound}, sound.asset!, runtime, copy.soundBank)))
    ]);
    copy.costumes = costumes;
    copy.sounds = sounds;
    return copy;
  }

  dispose(): void {
    this.soundBank?.dispose();
  }
}
