/*
 * Builds the JSON of new projects as plain objects: an empty stage, or that stage with a bird
 * sprite added. Pictures and sounds appear only by id, so a store must hold the files behind those
 * ids before the project is loaded. Names pass through a translator that the caller may supply;
 * without one they are the English defaults.
 */
import {defaultAssets} from './default-assets';
import {BACKDROP_ID, defaultIds} from './default-ids';

export interface MessageDescriptor {
  id: string;
  defaultMessage: string;
  description?: string;
}
/**
 * Gets the message and the values for its placeholders, and returns the finished text.
 */
export type Translator = (message: MessageDescriptor, values?: Record<string, unknown>) => string;

/**
 * A translation has to keep `{index}` where the default has it, since the number reaches the name
 * only through that placeholder.
 */
const names = {
  backdrop: {
    id: 'gui.defaultProject.backdrop',
    defaultMessage: 'backdrop{index}',
    description: "Name of a new project's backdrop"
  },
  sprite: {
    id: 'gui.defaultProject.sprite',
    defaultMessage: 'Sprite{index}',
    description: "Name of a new project's sprite"
  },
  costume: {
    id: 'gui.defaultProject.costume',
    defaultMessage: 'costume{index}',
    description: "Names of that sprite's costumes"
  },
  sound: {
    id: 'gui.defaultProject.sound',
    defaultMessage: 'pop',
    description: "Name of that sprite's sound, a short pop"
  }
} satisfies Record<string, MessageDescriptor>;

/**
 * Fills in the one placeholder used here: 'costume{index}' with index 2 gives 'costume2'. The name
 * of the sound has no placeholder, so the empty values passed for it do no harm.
 */
const withoutTranslator: Translator = ({defaultMessage}, values) =>
  defaultMessage.replace('{index}', String(values?.index));

/** An empty stage with one backdrop. */
export function defaultProject(translate = withoutTranslator): {targets: any[]; meta: object} {
  // Made anew on each call, which `firstProject` relies on when it adds a target to the result.
  return {
    targets: [
      {
        isStage: true,
        name: 'Stage',
        variables: {},
        lists: {},
        broadcasts: {},
        blocks: {},
        currentCostume: 0,
        costumes: [
          {
            assetId: BACKDROP_ID,
            name: translate(names.backdrop, {index: 1}),
            md5ext: `${BACKDROP_ID}.svg`,
            dataFormat: 'svg',
            rotationCenterX: 240,
            rotationCenterY: 180
          }
        ],
        sounds: [],
        volume: 100
      }
    ],
    meta: {semver: '3.0.0', vm: '0.1.0', agent: ''}
  };
}

/** The project of a new window: the empty stage, and a bird to begin with. */
export function firstProject(translate = withoutTranslator): {targets: any[]; meta: object} {
  // The bytes serve only to work out `sampleCount`: 44 bytes of header are taken off and the rest
  // is halved, so 3572 bytes mean 1764 samples. This holds for 16-bit mono with a plain header,
  // and a replaced pop file must keep to that.
  const {pop} = defaultAssets();
  const project = defaultProject(translate);
  // Comes after the stage, which stays the first target. The costume names count from 1 while
  // `currentCostume` counts from 0, so the sprite starts with 'costume1'.
  project.targets.push({
    isStage: false,
    name: translate(names.sprite, {index: 1}),
    variables: {},
    lists: {},
    broadcasts: {},
    blocks: {},
    currentCostume: 0,
    costumes: defaultIds.birds.map((assetId, i) => ({
      assetId,
      name: translate(names.costume, {index: i + 1}),
      md5ext: `${assetId}.svg`,
      dataFormat: 'svg',
      rotationCenterX: 48,
      rotationCenterY: 48
    })),
    sounds: [
      {
        assetId: defaultIds.pop,
        name: translate(names.sound, {}),
        md5ext: `${defaultIds.pop}.wav`,
        dataFormat: 'wav',
        format: '',
        rate: 22050,
        sampleCount: (pop.length - 44) / 2
      }
    ],
    volume: 100,
    visible: true,
    x: 0,
    y: 0,
    size: 100,
    direction: 90,
    draggable: false,
    rotationStyle: 'all around',
    layerOrder: 1
  });
  return project;
}
