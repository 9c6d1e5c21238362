/*
 * Maps the id of each built-in extension to a function that gives its class, so that an extension
 * can be found by id alone. The modules are imported here when the table is loaded; calling an
 * entry only hands out the class and creates nothing.
 */
import type {Runtime} from '../engine/runtime';
import {VantelleData} from './account-blocks/data';
import {VantelleInventory} from './account-blocks/inventory';
import {VantelleMarketplace} from './account-blocks/marketplace';
import {VantelleMultiplayer} from './account-blocks/multiplayer';
import {VantellePlayers} from './account-blocks/players';
import {BoostExtension} from './builtin/boost';
import {CoreExampleExtension} from './builtin/core-example';
import {Ev3Extension} from './builtin/ev3';
import {GdxForExtension} from './builtin/gdxfor';
import {MakeyMakeyExtension} from './builtin/makeymakey';
import {MicroBitExtension} from './builtin/microbit';
import {MusicExtension} from './builtin/music';
import {PenExtension} from './builtin/pen';
import {Text2SpeechExtension} from './builtin/text2speech';
import {TranslateExtension} from './builtin/translate';
import {VideoSensingExtension} from './builtin/video-sensing';
import {WeDo2Extension} from './builtin/wedo2';
import {InputExtension} from './builtin/zp';
import {PatchingExtension} from './patching';

/**
 * What the table's classes have in common: they take the runtime and describe their blocks.
 * `dispose` is optional, so a caller has to check for it.
 */
export type ExtensionClass = new (runtime: Runtime) => {getInfo(): object; dispose?(): void};

/** The extensions that need no address, by id. */
export const builtinExtensionLoaders: Readonly<Record<string, () => ExtensionClass>> = {
  coreExample: () => CoreExampleExtension,
  pen: () => PenExtension,
  wedo2: () => WeDo2Extension,
  music: () => MusicExtension,
  microbit: () => MicroBitExtension,
  text2speech: () => Text2SpeechExtension,
  translate: () => TranslateExtension,
  videoSensing: () => VideoSensingExtension,
  ev3: () => Ev3Extension,
  makeymakey: () => MakeyMakeyExtension,
  boost: () => BoostExtension,
  gdxfor: () => GdxForExtension,
  patching: () => PatchingExtension,
  // The keys of these account extensions equal the ids that their `getInfo` gives to `category`.
  // Event names are built from the same id, as in `vantelleInventory_whenLoaded`, so a key cannot
  // be changed alone.
  vantellePlayers: () => VantellePlayers,
  vantelleMultiplayer: () => VantelleMultiplayer,
  vantelleData: () => VantelleData,
  vantelleMarketplace: () => VantelleMarketplace,
  vantelleInventory: () => VantelleInventory,
  zp: () => InputExtension
};
