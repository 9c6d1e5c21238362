/*
 * Holds the extensions that the editor knows by itself, the card that leads to the gallery, and
 * the labels of the sources. The list is built once, when the module loads: texts stay message
 * descriptors to be formatted later, while addresses are read at that moment, so help links and
 * the wording of the translate card are settled then. Entries for hardware pass through `device`,
 * which fills in what they share, including the flag by which connectable-extensions.ts picks them
 * for its map. That map and `findBuiltinItem` hand out the very objects of the list, so a change
 * to one shows everywhere.
 */
import type {MessageDescriptor} from 'react-intl';
import {addresses} from '../../../ui/desktop/brand';
import boostButton from './pictures/boost-button.svg';
import boostDevice from './pictures/boost-device.svg';
import boostSmall from './pictures/boost-small.svg';
import boost from './pictures/boost.svg';
import customExtension from './pictures/custom-extension.svg';
import customGallery from './pictures/custom-gallery.svg';
import ev3Device from './pictures/ev3-device.svg';
import ev3Small from './pictures/ev3-small.svg';
import ev3 from './pictures/ev3.svg';
import faceSensingSmall from './pictures/face-sensing-small.svg';
import faceSensing from './pictures/face-sensing.svg';
import gallery from './pictures/gallery.svg';
import gdxforDevice from './pictures/gdxfor-device.svg';
import gdxforSmall from './pictures/gdxfor-small.svg';
import gdxfor from './pictures/gdxfor.svg';
import makeyMakeySmall from './pictures/makey-makey-small.svg';
import makeyMakey from './pictures/makey-makey.svg';
import microbitDevice from './pictures/microbit-device.svg';
import microbitSmall from './pictures/microbit-small.svg';
import microbit from './pictures/microbit.svg';
import musicSmall from './pictures/music-small.svg';
import music from './pictures/music.svg';
import patching from './pictures/patching.svg';
import penSmall from './pictures/pen-small.svg';
import pen from './pictures/pen.svg';
import textToSpeechSmall from './pictures/text-to-speech-small.svg';
import textToSpeech from './pictures/text-to-speech.svg';
import translateSmall from './pictures/translate-small.svg';
import translate from './pictures/translate.svg';
import videoSensingSmall from './pictures/video-sensing-small.svg';
import videoSensing from './pictures/video-sensing.svg';
import wedo2Button from './pictures/wedo2-button.svg';
import wedo2Device from './pictures/wedo2-device.svg';
import wedo2Small from './pictures/wedo2-small.svg';
import wedo2 from './pictures/wedo2.svg';
import zp from './pictures/zp.svg';

export {default as unknownPicture} from './pictures/unknown.svg';

/**
 * A plain string reads the same in every language, as 'micro:bit' does; a descriptor has to be
 * formatted first. Some default messages contain {APP_NAME}, so the formatter needs a value for
 * it.
 */
export type Text = string | MessageDescriptor;
export interface Credit {
  name: string;
  /**
   * Without it the credit is a name alone, so a reader has to handle both forms.
   */
  link?: string;
}

/**
 * Only the name, id, icon and tags are certain; readers must expect all else to be absent.
 * `galleryItem` has this type too, although it is a link and no extension.
 */
export interface ExtensionLibraryItem {
  name: Text;
  /**
   * Absent on `galleryItem`, so a card must do without it.
   */
  description?: Text;
  /** By locale; in place of the texts above. */
  nameTranslations?: Record<string, string>;
  /**
   * Independent of `nameTranslations`: an item may have one without the other.
   */
  descriptionTranslations?: Record<string, string>;
  /**
   * Has to be unique in the list. Of two items with the same id `findBuiltinItem` would give the
   * first, but the map in connectable-extensions.ts would keep the last.
   */
  extensionId: string;
  /** Absent for an extension that comes with the editor. */
  extensionURL?: string;
  iconURL: string;
  /**
   * Optional here but required by `Device`, since `device` uses it a second time as the small
   * connection icon.
   */
  insetIconURL?: string;
  /**
   * Source keys as in `sourceLabels`. Each built-in extension has one; `galleryItem` has all of
   * them but 'scratch', so it belongs to five sources at once.
   */
  tags: readonly string[];
  /** The gallery that it comes from. */
  source?: string;
  credits?: readonly Credit[];
  docsURI?: string;
  /**
   * Both members are required, so a sample without a text of its own does not pass the type check.
   */
  samples?: ReadonlyArray<{href: string; text: string}>;
  /** The card is a link to this address. */
  href?: string;
  /**
   * A plain string, unlike the name and description: it is not translated.
   */
  collaborator?: string;
  bluetoothRequired?: boolean;
  /**
   * Fixed for text2speech and the devices. The translate entry gets it, together with its
   * collaborator, only if `addresses.translation` is set; otherwise the spread adds neither.
   */
  internetConnectionRequired?: boolean;

  /** Whoever chooses its blocks is asked to connect the device. */
  launchPeripheralConnectionFlow?: boolean;
  /** The device is found by a press on its button, not in a list. */
  useAutoScan?: boolean;
  connectionIconURL?: string;
  /**
   * `device` copies `insetIconURL` into it, unless the entry passes a picture of its own.
   */
  connectionSmallIconURL?: string;
  /**
   * Among the built-in devices just boost and wedo2 give one, the same two that set `useAutoScan`:
   * it shows the button to press.
   */
  connectionTipIconURL?: string;
  /**
   * Takes a descriptor only, so a plain string is refused here though `name` accepts one.
   */
  connectingMessage?: MessageDescriptor;
  /**
   * The website's address with the page behind it. If no website is set, the value is that empty
   * setting and not a bare path such as '/ev3', which would lead into the editor's own address.
   */
  helpLink?: string;
}

/**
 * What an entry hands to `device`. It is partial because the id, name and main icon are added by
 * the entry itself, after the spread.
 */
interface Device extends Partial<ExtensionLibraryItem> {
  insetIconURL: string;
  /**
   * Begins with a slash, for it is joined to the website's address with nothing between. It is
   * taken out before the rest is spread, so it does not end up in the item.
   */
  helpPage: string;
}

/**
 * The order matters: the given facts come after the defaults and replace them. For boost,
 * `useAutoScan: true` wins over the false here, while ev3 passes none and keeps false; its small
 * connection icon becomes `ev3Small`. A fact passed as an explicit undefined would also wipe out
 * its default. What the entry writes after the spread wins over both.
 */
const device = ({helpPage, ...facts}: Device) => ({
  tags: ['scratch'],
  bluetoothRequired: true,
  internetConnectionRequired: true,
  launchPeripheralConnectionFlow: true,
  useAutoScan: false,
  connectionSmallIconURL: facts.insetIconURL,
  helpLink: addresses.scratchWebsite && addresses.scratchWebsite + helpPage,
  ...facts
});

/** What the library always knows; `isOffered` in library-items.ts says what of it can be used here. */
export const extensionLibraryItems: readonly ExtensionLibraryItem[] = [
  {
    extensionId: 'zp',
    tags: ['zp'],
    iconURL: zp,
    name: {id: 'zp.zpExtension.name', defaultMessage: '{APP_NAME} Blocks'},
    description: {id: 'zp.zpExtension.description', defaultMessage: 'Weird new blocks.'}
  },
  {
    extensionId: 'patching',
    tags: ['pelmora'],
    iconURL: patching,
    name: {id: 'zp.extension.patching.name', defaultMessage: 'Patching'},
    description: {id: 'zp.extension.patching.description', defaultMessage: 'Inject JavaScript into compiled projects.'}
  },
  {
    extensionId: 'custom_extension',
    tags: ['zp'],
    iconURL: customExtension,
    name: {id: 'zp.customExtension.name', defaultMessage: 'Custom Extension'},
    description: {
      id: 'zp.customExtension.description',
      defaultMessage: 'Load custom extensions from URLs, files, or JavaScript source code.'
    }
  },
  {
    extensionId: 'custom_extension_gallery',
    tags: ['zp'],
    iconURL: customGallery,
    name: {id: 'zp.customExtensionGallery.name', defaultMessage: 'Custom Extension Gallery'},
    description: {
      id: 'zp.customExtensionGallery.description',
      defaultMessage: 'Load extensions from a custom extension gallery URL.'
    }
  },
  {
    extensionId: 'music',
    tags: ['scratch'],
    iconURL: music,
    insetIconURL: musicSmall,
    name: {id: 'gui.extension.music.name', defaultMessage: 'Music'},
    description: {id: 'gui.extension.music.description', defaultMessage: 'Play instruments and drums.'}
  },
  {
    extensionId: 'pen',
    tags: ['scratch'],
    iconURL: pen,
    insetIconURL: penSmall,
    name: {id: 'gui.extension.pen.name', defaultMessage: 'Pen'},
    description: {id: 'gui.extension.pen.description', defaultMessage: 'Draw with your sprites.'}
  },
  {
    extensionId: 'videoSensing',
    tags: ['scratch'],
    iconURL: videoSensing,
    insetIconURL: videoSensingSmall,
    name: {id: 'gui.extension.videosensing.name', defaultMessage: 'Video Sensing'},
    description: {id: 'gui.extension.videosensing.description', defaultMessage: 'Sense motion with the camera.'}
  },
  {
    extensionId: 'faceSensing',
    tags: ['scratch'],
    iconURL: faceSensing,
    insetIconURL: faceSensingSmall,
    extensionURL: `${addresses.zepharionGallery}/lab/face-sensing.js`,
    name: {id: 'zp.extension.faceSensing.name', defaultMessage: 'Face Sensing'},
    description: {id: 'zp.extension.faceSensing.description', defaultMessage: 'Sense faces with the camera.'}
  },
  {
    extensionId: 'text2speech',
    tags: ['scratch'],
    iconURL: textToSpeech,
    insetIconURL: textToSpeechSmall,
    collaborator: 'Amazon Web Services',
    internetConnectionRequired: true,
    name: {id: 'gui.extension.text2speech.name', defaultMessage: 'Text to Speech'},
    description: {id: 'gui.extension.text2speech.description', defaultMessage: 'Make your projects talk.'}
  },
  {
    extensionId: 'translate',
    tags: ['scratch'],
    iconURL: translate,
    insetIconURL: translateSmall,
    ...(addresses.translation && {collaborator: 'Google', internetConnectionRequired: true}),
    name: {id: 'gui.extension.translate.name', defaultMessage: 'Translate'},
    description: addresses.translation
      ? {id: 'gui.extension.translate.description', defaultMessage: 'Translate text into many languages.'}
      : {
          id: 'zp.extension.translate.noService',
          defaultMessage: 'Translates nothing yet: no translation service is set up. Texts stay as they are.'
        }
  },
  {
    extensionId: 'makeymakey',
    tags: ['scratch'],
    iconURL: makeyMakey,
    insetIconURL: makeyMakeySmall,
    collaborator: 'JoyLabz',
    name: 'Makey Makey',
    description: {id: 'gui.extension.makeymakey.description', defaultMessage: 'Make anything into a key.'}
  },
  {
    ...device({insetIconURL: microbitSmall, connectionIconURL: microbitDevice, helpPage: '/microbit'}),
    extensionId: 'microbit',
    name: 'micro:bit',
    iconURL: microbit,
    collaborator: 'micro:bit',
    description: {id: 'gui.extension.microbit.description', defaultMessage: 'Connect your projects with the world.'},
    connectingMessage: {id: 'gui.extension.microbit.connectingMessage', defaultMessage: 'Connecting'}
  },
  {
    ...device({insetIconURL: ev3Small, connectionIconURL: ev3Device, helpPage: '/ev3'}),
    extensionId: 'ev3',
    name: 'LEGO MINDSTORMS EV3',
    iconURL: ev3,
    collaborator: 'LEGO',
    description: {id: 'gui.extension.ev3.description', defaultMessage: 'Build interactive robots and more.'},
    connectingMessage: {
      id: 'gui.extension.ev3.connectingMessage',
      defaultMessage: 'Connecting. Make sure the pin on your EV3 is set to 1234.'
    }
  },
  {
    ...device({
      insetIconURL: boostSmall,
      connectionIconURL: boostDevice,
      connectionTipIconURL: boostButton,
      useAutoScan: true,
      helpPage: '/boost'
    }),
    extensionId: 'boost',
    name: 'LEGO BOOST',
    iconURL: boost,
    collaborator: 'LEGO',
    description: {id: 'gui.extension.boost.description', defaultMessage: 'Bring robotic creations to life.'},
    connectingMessage: {id: 'gui.extension.boost.connectingMessage', defaultMessage: 'Connecting'}
  },
  {
    ...device({
      insetIconURL: wedo2Small,
      connectionIconURL: wedo2Device,
      connectionTipIconURL: wedo2Button,
      useAutoScan: true,
      helpPage: '/wedo'
    }),
    extensionId: 'wedo2',
    name: 'LEGO Education WeDo 2.0',
    iconURL: wedo2,
    collaborator: 'LEGO',
    description: {id: 'gui.extension.wedo2.description', defaultMessage: 'Build with motors and sensors.'},
    connectingMessage: {id: 'gui.extension.wedo2.connectingMessage', defaultMessage: 'Connecting'}
  },
  {
    ...device({insetIconURL: gdxforSmall, connectionIconURL: gdxforDevice, helpPage: '/vernier'}),
    extensionId: 'gdxfor',
    name: 'Go Direct Force & Acceleration',
    iconURL: gdxfor,
    collaborator: 'Vernier',
    description: {id: 'gui.extension.gdxfor.description', defaultMessage: 'Sense push, pull, motion, and spin.'},
    connectingMessage: {id: 'gui.extension.gdxfor.connectingMessage', defaultMessage: 'Connecting'}
  }
];

/** Leads to the website of the galleries. */
export const galleryItem: ExtensionLibraryItem = {
  extensionId: 'gallery',
  tags: ['zp', 'ovelt', 'wexmoor', 'pelmora', 'xq'],
  iconURL: gallery,
  href: `${addresses.oveltGallery}/`,
  name: {id: 'zp.extensionGallery.name', defaultMessage: '{APP_NAME} Extension Gallery'}
};

/** In the order of the library. */
export const sourceLabels: Readonly<Record<string, string>> = {
  scratch: 'Scratch',
  zp: 'Zepharion',
  pelmora: 'Pelmora',
  wexmoor: 'Wexmoor',
  xq: 'QuenbyEditor',
  ovelt: 'Ovelt'
};

/**
 * Compares ids exactly, including case: 'videoSensing' is found, 'videosensing' is not. The answer
 * is undefined for an unknown id and also for 'gallery', because `galleryItem` stands outside the
 * list.
 */
export const findBuiltinItem = (id: string): ExtensionLibraryItem | undefined =>
  extensionLibraryItems.find(({extensionId}) => extensionId === id);
