import {BACKDROP_ID} from './default-assets';

export interface MessageDescriptor { id: string; defaultMessage: string; description?: string }
export type Translator = (message: MessageDescriptor, values?: Record<string, unknown>) => string;

const backdropName: MessageDescriptor = {
  id: 'gui.defaultProject.backdrop',
  defaultMessage: 'backdrop{index}',
  description: 'Name of a new project\'s backdrop'
};

/** The project of a new window: an empty stage with one backdrop. */
export function defaultProject(translate?: Translator): object {
  const name = translate?.(backdropName, {index: 1}) ?? backdropName.defaultMessage.replace('{index}', '1');
  return {
    targets: [{
      isStage: true, name: 'Stage', variables: {}, lists: {}, broadcasts: {}, blocks: {}, currentCostume: 0,
      costumes: [{assetId: BACKDROP_ID, name, md5ext: `${BACKDROP_ID}.svg`, dataFormat: 'svg', rotationCenterX: 240,
        rotationCenterY: 180}],
      sounds: [],
      volume: 100
    }],
    meta: {semver: '3.0.0', vm: '0.1.0', agent: ''}
  };
}
