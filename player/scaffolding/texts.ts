import type {MessageDescriptor} from 'react-intl';
import chinese from 'player-texts';

/** Nobody chooses a language in a player: it speaks the browser's, where we have it. */
const isChinese = globalThis.navigator?.language.toLowerCase().startsWith('zh') ?? false;

export const translate = ({id, defaultMessage}: MessageDescriptor): string =>
  (isChinese && chinese[id!]) || String(defaultMessage);
