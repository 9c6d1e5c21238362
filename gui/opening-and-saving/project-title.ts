import {defineMessages} from 'react-intl';

export const {defaultTitle} = defineMessages({
  defaultTitle: {id: 'zp.gui.defaultProjectTitle', defaultMessage: 'Project', description: 'Default title for project'}
});

/** A file's name without its folder and without the ending of a project or of a packaged one. */
export const titleFromFileName = (name: string): string =>
  name
    .replace(/^.*[/\\]/, '')
    .replace(/\.(sb[23]?|html)$/i, '')
    .slice(0, 100);
