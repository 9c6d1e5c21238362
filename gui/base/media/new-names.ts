import {defineMessages, type MessageDescriptor} from 'react-intl';

/** Names of what begins empty. */
export const newNames: Record<'sprite' | 'costume' | 'backdrop', MessageDescriptor> = defineMessages({
  sprite: {id: 'gui.sharedMessages.sprite', defaultMessage: 'Sprite{index}'},
  costume: {id: 'gui.sharedMessages.costume', defaultMessage: 'costume{index}'},
  backdrop: {id: 'gui.sharedMessages.backdrop', defaultMessage: 'backdrop{index}'}
});
