/*
 * Turns loading events into the next state of the progress display. Both functions take the old
 * progress and return a new object, or the same one when the event changes nothing; after
 * `isLoaded` is set they ignore further events.
 */
import type {IntlShape, MessageDescriptor} from 'react-intl';
import {LOAD_PHASES, loaderStatusMessages, type LoadPhase} from './loader-phases';
import {formatLoadSize} from '../../../common/size-text';

export interface Progress {
  /** In percent; never falls. */
  value: number;
  phase: LoadPhase | null;
  status: string;
  detail: string;
  isLoaded: boolean;
}

export interface PhaseReport {
  stage: string;
  loaded?: number;
  total?: number;
}

export const noProgress: Progress = {value: 0, phase: null, status: '', detail: '', isLoaded: false};

/**
 * Late or repeated reports cannot move the bar back: at 85, a report of 20 leaves 85.
 */
const grown = (progress: Progress, value: number): number => Math.max(progress.value, Math.min(value, 100));

export function afterPhase(progress: Progress, {stage, loaded = 0, total = 0}: PhaseReport, intl: IntlShape): Progress {
  // `hasOwn` keeps names such as `toString`, which objects inherit, from passing as phases.
  const phase: LoadPhase | null = Object.hasOwn(LOAD_PHASES, stage) ? LOAD_PHASES[stage as 'parsing'] : null;
  if (progress.isLoaded || !phase?.message) return progress;
  // Without a known total the bar waits at the start of the phase.
  const share = loaded && total ? Math.min(loaded / total, 1) : 0;
  const size = total ? formatLoadSize(total) : '';
  return {
    ...progress,
    phase,
    value: grown(progress, phase.from + (phase.to - phase.from) * share),
    status: intl.formatMessage(phase.message),
    detail:
      stage === 'unzipping' && total
        ? intl.formatMessage(
            {id: 'vn.loader.bytes', defaultMessage: '{loaded} of {total}'},
            {loaded: formatLoadSize(loaded), total: size}
          )
        : size
  };
}

export function afterAssets(
  progress: Progress,
  finished: number,
  total: number,
  isRemote: boolean,
  intl: IntlShape
): Progress {
  if (progress.isLoaded) return progress;
  const {projectData, preparingProject, downloadingAssets, loadingAssets} = loaderStatusMessages;
  if (total === 0) {
    // No assets are counted yet. The first text is set only if no phase has moved the bar.
    return progress.value > 0 ? progress : {...progress, status: intl.formatMessage(projectData), detail: ''};
  }
  const {from, to} = LOAD_PHASES.assets;
  if (finished >= total) {
    return {...progress, value: grown(progress, to), status: intl.formatMessage(preparingProject), detail: ''};
  }
  const message: MessageDescriptor = isRemote ? downloadingAssets : loadingAssets;
  // With 3 of 12 assets the value is 85 + 12 × 3 / 12 = 88.
  return {
    ...progress,
    phase: LOAD_PHASES.assets,
    value: grown(progress, from + ((to - from) * finished) / total),
    status: intl.formatMessage(message, {complete: finished, total}),
    detail: ''
  };
}
