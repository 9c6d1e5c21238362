import {NamedPoint} from '../../common/named-point';
import type {DrawableTarget} from '../../project/drawable-target';
import type {Runtime} from './runtime';
import {startProject, takeStep} from './runtime-run';
import {startHats} from './runtime-threads';
import type {Thread} from './thread';

/** Where others may add to the running project: see `NamedPoint`. */
export interface RuntimePoints {
  readonly step: NamedPoint<() => void>;
  readonly greenFlag: NamedPoint<() => void>;
  readonly startHats: NamedPoint<
    (opcode: string, matchFields?: Record<string, any> | null, target?: DrawableTarget | null) => Thread[]
  >;
  /** Null when the project has all the clones that it may have. */
  readonly makeClone: NamedPoint<(source: DrawableTarget) => DrawableTarget | null>;
}

export function createRuntimePoints(runtime: Runtime): RuntimePoints {
  return {
    step: new NamedPoint(() => takeStep(runtime)),
    greenFlag: new NamedPoint(() => startProject(runtime)),
    startHats: new NamedPoint((opcode, matchFields, target) => startHats(runtime, opcode, matchFields, target)),
    makeClone: new NamedPoint(source => source.makeClone())
  };
}
