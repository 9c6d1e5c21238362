import {AssetBlocks} from './assets';
import type {BlockPackageClass} from './block-package';
import {ControlBlocks} from './control';
import {DataBlocks} from './data';
import {EventBlocks} from './event';
import {LooksBlocks} from './looks';
import {MotionBlocks} from './motion';
import {OperatorBlocks} from './operators';
import {ProcedureBlocks} from './procedures';
import {SensingBlocks} from './sensing';
import {SoundBlocks} from './sound';

/** The core categories by package key, in the order in which a runtime makes them. */
export const blockPackages: Record<string, BlockPackageClass> = {
  scratch3_control: ControlBlocks,
  scratch3_event: EventBlocks,
  scratch3_looks: LooksBlocks,
  scratch3_motion: MotionBlocks,
  scratch3_operators: OperatorBlocks,
  scratch3_sound: SoundBlocks,
  scratch3_sensing: SensingBlocks,
  scratch3_data: DataBlocks,
  scratch3_procedures: ProcedureBlocks,
  scratch3_assets: AssetBlocks
};
