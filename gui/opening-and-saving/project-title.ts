import {defineMessages} from 'react-intl';

export const {defaultTitle} = defineMessages({
  defaultTitle: {id: 'zp.gui.defaultProjectTitle', defaultMessage: 'Project', description: 'Default title for project'}
});

/** In UTF-16 units. What people see as one character, such as an emoji, stays whole or goes. */
export const shortTitle = (title: string, longest = 100): string =>
  title.slice(0, new Intl.Segmenter().segment(title).containing(longest)?.index);

/** A file's name without its folder and without the ending of a project or of a packaged one. */
export const titleFromFileName = (name: string): string =>
  shortTitle(name.replace(/^.*[/\\]/, '').replace(/\.(sb[23]?|html|zip)$/i, ''));
