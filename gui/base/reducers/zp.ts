/*
 * Keeps run-time settings and project details in one flat slice. The `setters` table drives both
 * ends of the simple actions: the reducer builds a handler from each entry, and `setter` builds
 * the matching action creator, so the two agree on type and field. Compile errors and the platform
 * mismatch have handlers of their own, since they do more than replace one field with one value.
 */
import type {RuntimeOptions} from '../../../project/runtime-interface';
import type {CompilerOptions} from '../../../vm/engine/runtime';
import type {PlatformRecord} from '../../../project/records';
import {detectPerformanceTier} from '../../../ui/desktop/performance-tier';
import type {ProjectFile} from '../project-file';
import {reducerTable} from './reducer-table';

/** `id` is unique within the page. */
export interface CompileError {
  sprite: string;
  error: string;
  id: number;
}

/** The virtual machine's run-time settings as it reports them, and what the page's parts share about its project. */
export interface ZpState {
  framerate: number;
  interpolation: boolean;
  /** The user allows cloud variables. */
  cloud: boolean;
  username: string;
  highQualityPen: boolean;
  /**
   * Partial, and replaced as a whole when set, so a key may be absent and readers must allow for
   * undefined.
   */
  compilerOptions: Partial<CompilerOptions>;
  runtimeOptions: Partial<RuntimeOptions>;
  isWindowFullScreen: boolean;
  /** Of the window, while the stage fills it. */
  dimensions: [number, number];
  author: {username: string; thumbnail: string};
  description: {instructions: string; credits: string};
  /** Newest first, at most eight. */
  compileErrors: CompileError[];
  /** The file that the shown project came from. Who loads a project sets or clears it once the load has succeeded. */
  fileHandle: ProjectFile | null;
  usernameInvalid: boolean;
  hasCloudVariables: boolean;
  cloudHost: string;
  /**
   * Both are null when there is nothing to report. The callback is a function, so this slice
   * cannot be turned into JSON and back unharmed.
   */
  platformMismatchDetails: {platform: PlatformRecord | null; callback: (() => void) | null};
  projectError: unknown;
}

export const STANDARD_FRAMERATE = 30;
export const FAST_FRAMERATE = 60;

/**
 * The pen's quality is decided once, on import, from the performance tier; later changes come only
 * through `SET_HIGH_QUALITY_PEN`.
 */
export const initialState: ZpState = {
  framerate: STANDARD_FRAMERATE,
  interpolation: false,
  cloud: true,
  username: '',
  highQualityPen: detectPerformanceTier() !== 'low',
  compilerOptions: {enabled: true, warpTimer: false},
  runtimeOptions: {maxClones: 300, miscLimits: true, fencing: true},
  isWindowFullScreen: false,
  dimensions: [0, 0],
  author: {username: '', thumbnail: ''},
  description: {instructions: '', credits: ''},
  compileErrors: [],
  fileHandle: null,
  usernameInvalid: false,
  hasCloudVariables: false,
  cloudHost: '',
  platformMismatchDetails: {platform: null, callback: null},
  projectError: null
};

/**
 * A new error goes in front of the first seven old ones, so a ninth pushes out the oldest.
 */
const MAX_COMPILE_ERRORS = 8;

/** Actions that replace the one field that they carry. */
const setters = {
  SET_FRAMERATE: 'framerate',
  SET_INTERPOLATION: 'interpolation',
  SET_COMPILER_OPTIONS: 'compilerOptions',
  SET_RUNTIME_OPTIONS: 'runtimeOptions',
  SET_USERNAME: 'username',
  SET_CLOUD: 'cloud',
  SET_HIGH_QUALITY_PEN: 'highQualityPen',
  SET_WINDOW_FULLSCREEN: 'isWindowFullScreen',
  SET_DIMENSIONS: 'dimensions',
  SET_AUTHOR: 'author',
  SET_DESCRIPTION: 'description',
  SET_FILE_HANDLE: 'fileHandle',
  SET_USERNAME_INVALID: 'usernameInvalid',
  SET_HAS_CLOUD_VARIABLES: 'hasCloudVariables',
  SET_CLOUD_HOST: 'cloudHost',
  SET_PROJECT_ERROR: 'projectError'
} as const satisfies Record<string, keyof ZpState>;

/**
 * For `SET_FRAMERATE` the generated handler answers to 'zp/SET_FRAMERATE' and copies
 * `action.framerate` into the state. An action that lacks its field would set it to undefined, so
 * build these with the creators below.
 */
export default reducerTable(initialState, {
  ...Object.fromEntries(
    Object.entries(setters).map(([name, field]) => [
      `zp/${name}`,
      (state: ZpState, action: any): ZpState => ({...state, [field]: action[field]})
    ])
  ),
  'zp/ADD_COMPILE_ERROR': (state, {error}) => ({
    ...state,
    compileErrors: [error, ...state.compileErrors.slice(0, MAX_COMPILE_ERRORS - 1)]
  }),
  'zp/CLEAR_COMPILE_ERRORS': state => ({...state, compileErrors: []}),
  'zp/SET_PLATFORM_MISMATCH_DETAILS': (state, {platform, callback}) => ({
    ...state,
    platformMismatchDetails: {platform, callback}
  })
});

/**
 * `setter('SET_FRAMERATE')(60)` gives `{type: 'zp/SET_FRAMERATE', framerate: 60}`. The type
 * parameter ties the value to its field, so a text is refused here at compile time, though the
 * handler itself takes any action.
 */
function setter<N extends keyof typeof setters>(name: N) {
  return (value: ZpState[(typeof setters)[N]]) => ({type: `zp/${name}`, [setters[name]]: value});
}
export const setFramerate = setter('SET_FRAMERATE');
export const setInterpolation = setter('SET_INTERPOLATION');
export const setCompilerOptions = setter('SET_COMPILER_OPTIONS');
/**
 * Nothing is merged: passing `{maxClones: 500}` alone drops `miscLimits` and `fencing` from the
 * state. Spread the present options first to change one of them; the same goes for
 * `setCompilerOptions`.
 */
export const setRuntimeOptions = setter('SET_RUNTIME_OPTIONS');
export const setUsername = setter('SET_USERNAME');
export const setCloud = setter('SET_CLOUD');
export const setHighQualityPen = setter('SET_HIGH_QUALITY_PEN');
export const setDimensions = setter('SET_DIMENSIONS');
export const setAuthor = setter('SET_AUTHOR');
export const setDescription = setter('SET_DESCRIPTION');
export const setFileHandle = setter('SET_FILE_HANDLE');
export const setUsernameInvalid = setter('SET_USERNAME_INVALID');
export const setHasCloudVariables = setter('SET_HAS_CLOUD_VARIABLES');
export const setCloudHost = setter('SET_CLOUD_HOST');
export const setProjectError = setter('SET_PROJECT_ERROR');
/**
 * The caller supplies the unique `id`; equal errors are not joined, and each takes one of the
 * eight places.
 */
export const addCompileError = (error: CompileError) => ({type: 'zp/ADD_COMPILE_ERROR', error});
export const clearCompileErrors = () => ({type: 'zp/CLEAR_COMPILE_ERRORS'});
/**
 * Passing null for both returns the field to its initial value.
 */
export const setPlatformMismatchDetails = (platform: PlatformRecord | null, callback: (() => void) | null) => ({
  type: 'zp/SET_PLATFORM_MISMATCH_DETAILS',
  platform,
  callback
});
