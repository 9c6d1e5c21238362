import {Point} from '../../common/point';
import type {DrawableTarget} from '../../project/drawable-target';
import type {Runtime} from './runtime';
import {startProject, takeStep} from './runtime-run';
import {startHats} from './runtime-threads';
import type {Thread} from './thread';

/** Where others may add to the running project: see `Point`. */
export interface RuntimePoints {
  readonly step: Point<() => void>;
  readonly greenFlag: Point<() => void>;
  readonly startHats: Point<
    (opcode: string, matchFields?: Record<string, any> | null, target?: DrawableTarget | null) => Thread[]
  >;
  /** Null when the project has all the clones that it may have. */
  readonly makeClone: Point<(source: DrawableTarget) => DrawableTarget | null>;
}

export function createRuntimePoints(runtime: Runtime): RuntimePoints {
  return {
    step: new Point(() => takeStep(runtime)),
    greenFlag: new Point(() => startProject(runtime)),
    startHats: new Point((opcode, matchFields, target) => startHats(runtime, opcode, matchFields, target)),
    makeClone: new Point(source => source.makeClone())
  };
}
